/*
 * Checks the fingerprint, which takes a stream byte by byte, against plain polynomial division
 * over bits, where addition is XOR. The second test covers that Polynomial arithmetic itself, on
 * which the comparison rests.
 */
#include <gtest/gtest.h>

#include "sdk/common/more/Fingerprint.h"

using namespace Kelvora::Data;

TEST(Fingerprint, IsTheStreamModuloThePolynomial) {
  // Three bytes stay below the degree of the modulus, so they come back unreduced; eight exceed
  // it.
  EXPECT_EQ(Fingerprint("abc").ToLong(), 0x616263u);
  EXPECT_EQ(Fingerprint("abcdefgh").ToLong(), 0xB14386674FA0Au);

  const std::string stream = "A longer stream \xff\x80 with bytes above the letters.";
  Polynomial whole;
  Fingerprint piecewise("what a reset forgets");
  piecewise.Reset();
  for (const char c : stream) {
    // Shifts each byte in unreduced, so the polynomial grows with the stream. The cast keeps bytes
    // like \xff from being sign-extended.
    whole = whole.shiftLeft(8) ^ Polynomial::createFromLong(static_cast<std::uint8_t>(c));
    piecewise.PushByte(static_cast<std::uint8_t>(c));
  }
  const Polynomial modulus = Polynomial::createFromLong(0x25668c2632e6dd);
  EXPECT_EQ(Polynomial::createFromLong(piecewise.ToLong()), whole.mod(modulus));
  EXPECT_EQ(Fingerprint(stream).ToLong(), piecewise.ToLong());

  RabinFingerprintLong wide(Polynomial::createFromLong(0xC96C5795D7870F43));  // uses all 64 bits
  wide.pushBytes(stream);
  EXPECT_EQ(wide.getFingerprint(), whole.mod(Polynomial::createFromLong(0xC96C5795D7870F43)));
}

TEST(Fingerprint, PolynomialsCalculateWithoutCarrying) {
  const auto p = [](std::uint64_t bits) { return Polynomial::createFromLong(bits); };
  EXPECT_EQ(p(0b1011).toPolynomialString(), "x^3 + x^1 + 1");
  // The two middle terms cancel, so (x+1)(x+1) is x^2+1.
  EXPECT_EQ(p(0b11).multiply(p(0b11)), p(0b101));
  EXPECT_EQ(p(0b1011).mod(p(0b10000)), p(0b1011));
  // Both products share only the factor 0b111.
  EXPECT_EQ(p(0b1011).multiply(p(0b111)).gcd(p(0b1101).multiply(p(0b111))), p(0b111));
  EXPECT_EQ(p(0b1011).gcd({}), p(0b1011));
  EXPECT_EQ(p(0x2F).shiftLeft(64).toHexString(), "2F0000000000000000");
  EXPECT_GT(p(0b1100), p(0b1011));
  EXPECT_LT(p(0b1100), p(0b10000));
}
