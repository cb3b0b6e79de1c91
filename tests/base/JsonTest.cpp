/*
 * Checks that JSON survives reading and writing unchanged, and that bad text is refused with its
 * place.
 */
#include <gtest/gtest.h>

#include "base/Json.h"

using namespace Quorvel;

TEST(Json, KeepsNumbersOrderAndText) {
  const std::string text =
      R"({"b":9007199254740993,"a":0.1,"c":[1.0,-0.0,1e+300,true,null],"t":"\"\\\n\u0001é€"})";
  const auto json = Json::Parse(text);
  ASSERT_TRUE(json);
  // This is 2^53 + 1, which a double would round to an even neighbour.
  EXPECT_EQ((*json)["b"].Int(), 9007199254740993);
  EXPECT_EQ(json->Write(), text);
  EXPECT_EQ(*Json::Parse(json->Write(2)), *json);
}

TEST(Json, RefusesBadTextWithItsPlace) {
  const auto bad = Json::Parse("{\n  \"a\": tru\n}");
  ASSERT_FALSE(bad);
  EXPECT_EQ(bad.error().Line, 2);
  EXPECT_FALSE(Json::Parse(R"({"token":"secret)").error().ToText().contains("secret"));
  EXPECT_FALSE(Json::Parse("1 2"));
  EXPECT_FALSE(Json::Parse("// note\n1"));
  EXPECT_TRUE(Json::Parse("// note\n1", Json::Comments::Allow));
  const auto deep = Json::Parse("[\n\"[[\", /* [ */ " + std::string(10000, '['), Json::Comments::Allow);
  ASSERT_FALSE(deep);
  EXPECT_EQ(deep.error().ToText(), "line 2, column 214: nested deeper than 200 levels");
  EXPECT_FALSE(Json::Parse(""));
}

TEST(Json, KeepsTheLastOfEqualKeys) {
  EXPECT_EQ(Json::Parse(R"({"a":1,"b":2,"a":3})")->Write(), R"({"b":2,"a":3})");
}
