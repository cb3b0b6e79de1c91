/*
 * Compares two JSON trees with GetDelta, which lists the differences as entries of a path with its
 * new value, or of a path alone for a removal, and replays such lists with ApplyDelta. The table
 * rows are JSON texts, so parsing and writing take part and results are compared as text. Further
 * tests pin which differences yield no entry, how a path ending in << appends, and which shapes
 * isDelta and ApplyDelta turn down.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "base/Errors.h"
#include "base/Log.h"
#include "sdk/common/more/Data.h"
#include "sdk/common/more/DataDelta.h"
#include "sdk/common/more/DataJson.h"
#include "tests/kit/Complaints.h"

using namespace Kelvora::Data;

TEST(DataDelta, TurnsOneTreeIntoAnother) {
  // Two changes beneath x send x whole, while a single one is sent as x.p. A dot or opening
  // bracket inside a key gets a backslash, which JSON then doubles.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {R"({"a":1,"b":2})", R"({"a":1,"b":3})", R"([["b",3]])"},
      {R"({"a":1,"b":2})", R"({"a":1})", R"([["b"]])"},
      {R"({"x":{"p":1,"q":2}})", R"({"x":{"p":5,"q":6}})", R"([["x",{"p":5,"q":6}]])"},
      {R"({"x":{"p":1,"q":2}})", R"({"x":{"p":5,"q":2}})", R"([["x.p",5]])"},
      {R"({"l":[1,2,3]})", R"({"l":[1,9]})", R"([["l[1]",9],["l[2]"]])"},
      {R"({"l":[{"a":1}]})", R"({"l":[{"a":2},null]})", R"([["l[0].a",2],["l[1]",null]])"},
      {R"({"a.b":{"c[0]":1}})", R"({"a.b":{"c[0]":2}})", R"([["a\\.b.c\\[0]",2]])"},
      {R"({"k[0]":1})", R"({"k[0]":2})", R"([["k\\[0]",2]])"},
      {R"({"":{"a":1}})", R"({"":{"a":2}})", R"([[".a",2]])"},
      {R"({"a":1})", R"({"a":"1"})", R"([["a","1"]])"},
      {R"({"a":1.4})", R"({"a":1})", R"([["a",1]])"},
      {R"({"a":1})", R"({"a":true})", R"([["a",true]])"}};
  for (const auto& [before, after, expected] : cases) {
    const Value old = JSON::Parse(before);
    const ListRef delta = GetDelta(As(old), As(JSON::Parse(after)));
    EXPECT_EQ(JSON::Stringify(delta), expected);
    EXPECT_TRUE(isDelta(*delta));
    // The delta passes through text once more before use, so the types it loses or keeps there are
    // tested too.
    EXPECT_EQ(JSON::Stringify(ApplyDelta(old, JSON::Parse<ListRef>(JSON::Stringify(delta)))), after);
    // Applying must work on a copy and leave the old tree as it was.
    EXPECT_EQ(JSON::Stringify(old), before);
  }
}

TEST(DataDelta, LeavesOutWhatIsEqualOrNoNumber) {
  // A null counts the same as an absent key, and 1 the same as 1.0.
  EXPECT_TRUE(GetDelta(Obj("a", 1, "gone", nullptr), Obj("a", 1.0, "new", nullptr))->empty());
  EXPECT_TRUE(GetDelta(Obj("a", 1), Obj("a", std::nan("")))->empty());
  // Must exist before GetDelta runs, so that it hears the complaint about the old NaN.
  Quorvel::Complaints heard;
  EXPECT_EQ(JSON::Stringify(GetDelta(Obj("a", std::nan("")), Obj("a", 1))), R"([["a",1]])");
  EXPECT_TRUE(heard.Take().ends_with("Detected invalid number in delta: a"));
}

TEST(DataDelta, KeysWithoutAPathChangeNoOtherEntry) {
  // An entry for the new key "x<<" would read as an append to x, so none may reach it: x stays 1.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {R"({"o":{"ab":1}})", R"({"o":{"ab":1,"a\\b":2}})", R"({"o":{"ab":1}})"},
      {R"({"x":1})", R"({"x":1,"x<<":2})", R"({"x":1})"},
      {R"({"x":1,"y<<":{"a":1}})", R"({"x":2})", R"({"x":2,"y<<":{"a":1}})"}};
  for (const auto& [before, after, expected] : cases) {
    const ListRef delta = GetDelta(As(JSON::Parse(before)), As(JSON::Parse(after)));
    EXPECT_EQ(JSON::Stringify(ApplyDelta(JSON::Parse(before), delta)), expected);
  }
}

TEST(DataDelta, AppendsToLists) {
  const ListRef delta = Arr(Arr("l<<", 4));
  EXPECT_EQ(JSON::Stringify(ApplyDelta(Obj("l", Arr(1)), delta)), R"({"l":[1,4]})");
  // A list that is absent is created by the append.
  EXPECT_EQ(JSON::Stringify(ApplyDelta(Obj(), delta)), R"({"l":[4]})");
}

TEST(DataDelta, RefusesOtherLists) {
  // An entry is a list of one or two items that starts with text.
  EXPECT_FALSE(isDelta({Arr("a", 1, 2)}));
  EXPECT_FALSE(isDelta({Arr(1)}));
  EXPECT_FALSE(isDelta({"a"}));
  EXPECT_TRUE(GetKeys(Arr(Arr(1))).empty());
  EXPECT_EQ(GetKeys(Arr(Arr("a"), Arr("b", 1))), (List{"a", "b"}));
  EXPECT_EQ(GetKeys(Obj("x", 1, "y", 2)), (List{"x", "y"}));
  EXPECT_THROW(GetKeys(5), DataError);
  EXPECT_THROW(ApplyDelta(Obj(), Arr("a")), Quorvel::ArgumentError);
}
