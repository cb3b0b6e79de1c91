/*
 * Covers encryption from raw AES up to packed JSON resources, along with MD5 and Base64.
 * AESUtility holds its keys as shared state, so each encryption test sets them before it encrypts.
 * Resource reads go through a fake ITextResources whose content a test can swap or damage between
 * calls.
 */
#include <gtest/gtest.h>

#include "base/Base64.h"
#include "base/Files.h"
#include "core/AESUtility.h"
#include "core/Encryption.h"
#include "core/MD5Utility.h"
#include "core/services/TextResources.h"

namespace Quorvel {
namespace {

TEST(Encryption, RoundTripsAndRefusesWhatDoesNotFit) {
  ASSERT_TRUE(AESUtility::SetKeys(EncryptionKeys::Create()));
  // Sizes around the 16-byte block: 0 and 15 give 16 bytes, 16 gives 32, and 1000 gives 1008.
  for (const std::size_t size : {0, 15, 16, 1000}) {
    const std::string plain(size, 'x');
    const auto encrypted = AESUtility::Encrypt(plain);
    ASSERT_TRUE(encrypted);
    EXPECT_EQ(encrypted->size(), (size / 16 + 1) * 16);  // a whole block of padding at least
    EXPECT_EQ(AESUtility::Decrypt(*encrypted), plain);
    // One byte short, the text is no longer a whole number of blocks.
    EXPECT_FALSE(AESUtility::Decrypt(encrypted->substr(1)));
  }
  EXPECT_FALSE(AESUtility::SetKeys({"c2hvcnQ=", "c2hvcnQ="}));
}

// The first block of "F.2.5 CBC-AES256" in the standard's own examples.
TEST(Encryption, IsTheStandardCipher) {
  // Reads two hex digits per byte, so the text must have an even length.
  const auto bytes = [](std::string_view hex) {
    std::string result;
    for (std::size_t i = 0; i < hex.size(); i += 2)
      result += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return result;
  };
  ASSERT_TRUE(AESUtility::SetKeys(
      {Base64::Encode(bytes("603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4")),
       Base64::Encode(bytes("000102030405060708090a0b0c0d0e0f"))}));
  const auto encrypted = AESUtility::Encrypt(bytes("6bc1bee22e409f96e93d7e117393172a"));
  // Only the first block is compared, because the cipher adds a block of padding after the 16
  // bytes of plain text.
  EXPECT_EQ(encrypted->substr(0, 16), bytes("f58c4c04d6e5f1ba779eabfb5f7bfbd6"));
}

struct Resources : ITextResources {
  std::optional<std::string> LoadText(std::string_view path) override {
    return path == "Data/ads" ? std::optional(Content) : std::nullopt;
  }
  // Declared before Provided, so it is there before the service is offered and outlives it on
  // destruction.
  std::string Content;
  Service<ITextResources> Provided{*this};
};

TEST(Encryption, OpensBuiltInResources) {
  ASSERT_TRUE(AESUtility::SetKeys(EncryptionKeys::Create()));
  Resources resources;
  const Json json = *Json::Parse(R"({"name":"é","list":[1,2.5]})");
  resources.Content = *Encryption::Pack(json);
  EXPECT_EQ(Encryption::GetJsonData("ads"), json);
  // The checked form answers a missing resource with a JSON null and a damaged one with no value,
  // so callers can tell the two apart.
  EXPECT_TRUE(Encryption::GetCheckedJsonData("missing")->IsNull());
  EXPECT_FALSE(Encryption::GetJsonData("missing"));
  // In turn: no text, no Content field, a character outside Base64, and valid Base64 for three
  // bytes, less than one cipher block.
  for (const char* damaged : {"", "{}", R"({"Content":"#"})", R"({"Content":"AAAA"})"}) {
    resources.Content = damaged;
    EXPECT_FALSE(Encryption::GetCheckedJsonData("ads")) << damaged;
  }
  ASSERT_TRUE(AESUtility::SetKeys(EncryptionKeys::Create()));
  resources.Content = *Encryption::Pack(json);
  // The resource was packed under the previous keys, so reading it must now fail.
  ASSERT_TRUE(AESUtility::SetKeys(EncryptionKeys::Create()));
  EXPECT_FALSE(Encryption::GetJsonData("ads"));
}

TEST(MD5, GivesTheDigestsOfTextsAndFiles) {
  EXPECT_EQ(MD5Utility::GetMD5Hash(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(MD5Utility::GetMD5Hash("abc"), "900150983cd24fb0d6963f7d28e17f72");
  const std::filesystem::path path = testing::TempDir() + "md5";
  ASSERT_TRUE(Files::Write(path, "abc"));
  EXPECT_EQ(MD5Utility::GetMD5HashOfFile(path), MD5Utility::GetMD5Hash("abc"));
  std::filesystem::remove(path);
  // A file that cannot be read gives an empty text, which differs from the digest of empty content
  // above.
  EXPECT_EQ(MD5Utility::GetMD5HashOfFile(path), "");
}

TEST(Base64, ReadsWhatItWrites) {
  for (const char* text : {"", "a", "ab", "abc", "\xFF\xFE"})
    EXPECT_EQ(Base64::Decode(Base64::Encode(text)), text);
  EXPECT_EQ(Base64::Encode("Man1"), "TWFuMQ==");
  EXPECT_EQ(Base64::Decode("TWFu\n MQ=="), "Man1");
  // Wrong length, padding in the middle, a foreign character, padding alone and too much padding
  // are all refused, while the line break and space above are skipped.
  for (const char* text : {"TWF", "TW=u", "TWF!", "====", "T==="}) EXPECT_FALSE(Base64::Decode(text)) << text;
}

}  // namespace
}  // namespace Quorvel
