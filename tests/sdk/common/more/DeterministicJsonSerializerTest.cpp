/*
 * Feeds JSON texts that differ in key order and spacing to the serializer and expects one
 * canonical text and one MD5 digest. The mode given to the constructor decides which of the two is
 * produced, and the parsing happens there too, so malformed text throws at construction. A second
 * test rebuilds the digests of single numbers by hand.
 */
#include <gtest/gtest.h>

#include "base/Crypto.h"
#include "base/Errors.h"
#include "sdk/common/more/DeterministicJsonSerializer.h"

using namespace Kelvora;
using Serializer = DeterministicJsonSerializer;
using ToDo = Serializer::ThingToDo;

TEST(DeterministicJsonSerializer, GivesEqualContentsEqualTextsAndDigests) {
  const Serializer a(R"({"b": 1, "B": 2, "a": [true, "x", null]})", ToDo::Both);
  const Serializer b(R"({"a":[true,"x",null],"B":2,"b":1})", ToDo::Both);
  EXPECT_EQ(a.ToString(), R"({"a":[true,"x",null],"b":1,"B":2})");
  EXPECT_EQ(b.ToString(), a.ToString());
  EXPECT_EQ(b.Md5(), a.Md5());
  // With HashOnly there is no text to return, so ToString gives the digest.
  EXPECT_EQ(Serializer(R"({"B":2,"b":1,"a":[true,"x",null]})", ToDo::HashOnly).ToString(), a.Md5());
  EXPECT_THROW(Serializer("[1]", ToDo::SerializeOnly).Md5(), Quorvel::InvalidOperationError);
  EXPECT_THROW(Serializer("[1", ToDo::Both), Quorvel::ArgumentError);
}

TEST(DeterministicJsonSerializer, DigestsNumbersAsTheirFewestBytes) {
  // Integers are hashed as two's complement, lowest byte first. 128 needs a second, zero byte,
  // since 0x80 alone means -128. Zero and fractions add no bytes. Strings containing \0 carry a
  // length, or they would end there.
  const std::pair<const char*, std::string> cases[] = {{"0", ""},
                                                       {"1.5", ""},
                                                       {"127", "\x7f"},
                                                       {"128", {"\x80\0", 2}},
                                                       {"-1", "\xff"},
                                                       {"-128", "\x80"},
                                                       {"-129", "\x7f\xff"},
                                                       {"256", {"\0\1", 2}},
                                                       {"-256", {"\0\xff", 2}},
                                                       {"65535", {"\xff\xff\0", 3}}};
  for (const auto& [text, bytes] : cases) {
    std::string digest = Quorvel::Crypto::Hex(Quorvel::Crypto::Md5(bytes));
    // The serializer writes its digests in upper case.
    for (char& digit : digest) digit = static_cast<char>(std::toupper(digit));
    EXPECT_EQ(Serializer(text, ToDo::HashOnly).Md5(), digest) << text;
  }
  EXPECT_EQ(Serializer("0.1", ToDo::SerializeOnly).ToString(), "0.1");
}
