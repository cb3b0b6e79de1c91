/*
 * Checks packing and unpacking, with a size limit and with a cut end.
 */
#include <gtest/gtest.h>

#include "base/Gzip.h"

using namespace Quorvel;

TEST(Gzip, UnfoldsWhatItPackedUpToALimit) {
  const std::string text = std::string(200'000, 'a') + "b";
  const std::string packed = Gzip::Compress(text);
  EXPECT_LT(packed.size(), 1000u);
  EXPECT_EQ(Gzip::Decompress(packed), text);
  // One less than the 200,001 bytes of the text gives nothing at all, not a shortened text.
  EXPECT_EQ(Gzip::Decompress(packed, text.size() - 1), std::nullopt);
  EXPECT_EQ(Gzip::Decompress(packed.substr(0, packed.size() - 1)), std::nullopt);
  EXPECT_EQ(Gzip::Decompress(Gzip::Compress("")), "");
}
