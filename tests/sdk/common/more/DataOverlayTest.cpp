/*
 * Builds overlays between two trees, sends them through JSON text and applies them to get the
 * second tree back. An overlay nests like the tree it changes, with marked keys for replacing,
 * removing and appending. ListNode and DictionaryNode are also tried directly, and the last test
 * feeds Apply list overlays that don't fit their list.
 */
#include <gtest/gtest.h>

#include "base/Errors.h"
#include "sdk/common/more/Data.h"
#include "sdk/common/more/DataJson.h"
#include "sdk/common/more/DataOverlay.h"

using namespace Kelvora::Data;

TEST(DataOverlay, TurnsOneTreeIntoAnother) {
  // Plain keys merge, "=" replaces the value whole, "-" names what goes and "+" what is appended;
  // real keys starting with such a mark get a backslash. The short list [1,5] is sent whole, but
  // long strings make the list overlay {"2":2} the shorter choice.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {R"({"a":1,"b":"x"})", R"({"a":2,"b":"x"})", R"({"a":2})"},
      {R"({"d":{"p":1,"q":2,"r":3}})", R"({"d":{"p":1,"q":2,"r":4}})", R"({"d":{"r":4}})"},
      {R"({"d":{"p":1}})", R"({"d":{"p":2}})", R"({"=d":{"p":2}})"},
      {R"({"a":1})", R"({"a":{"x":1}})", R"({"=a":{"x":1}})"},
      {R"({"-x":1,"k":1})", R"({"k":1,"=k":2})", R"({"\\=k":2,"-":["\\-x"]})"},
      {R"({"l":[1,2,3]})", R"({"l":[1,5]})", R"({"l":[1,5]})"},
      {R"({"l":["ssssssssss","tttttttttt",1]})", R"({"l":["ssssssssss","tttttttttt",2]})",
       R"({"l":{"2":2}})"},
      {R"({"l":["ssssssssss",{"a":1}]})", R"({"l":["ssssssssss",{"a":2},3]})",
       R"({"l":{"=1":{"a":2},"+":[3]}})"},
      {R"({"l":["ssssssssss",1]})", R"({"l":["ssssssssss"]})", R"({"l":{"-":1}})"},
      {R"({"same":[{"a":[]}],"":1})", R"({"same":[{"a":[]}],"":{}})", R"({"=":{}})"}};
  for (const auto& [from, to, expected] : cases) {
    const Value tree = JSON::Parse(from);
    const DictionaryRef overlay = OverlayUtils::ConstructOverlay(As(tree), As(JSON::Parse(to)));
    EXPECT_EQ(JSON::Stringify(overlay), expected);
    const Value sent = JSON::Parse(JSON::Stringify(overlay));
    EXPECT_EQ(JSON::Stringify(OverlayUtils::Apply(tree, As(sent), true)), to);
    EXPECT_EQ(JSON::Stringify(tree), from);
  }
}

TEST(DataOverlay, WeighsLists) {
  const ListNode shorter(Arr(1, 2, 3), Arr(1, 5));
  EXPECT_EQ(shorter.GetOverlayCost(), 7);
  // For lists, "-" holds the index from which items are dropped, so 2 cuts three items down to
  // two.
  EXPECT_EQ(JSON::Stringify(shorter.AsOverlay()), R"({"1":5,"-":2})");
  EXPECT_EQ(JSON::Stringify(ListNode(Arr(1), Arr(1, 2, 3)).AsOverlay()), R"({"+":[2,3]})");
  EXPECT_THROW(DictionaryNode(nullptr, Obj()), DataError);
}

TEST(DataOverlay, RefusesWhatDoesNotFit) {
  // The target list has two items: index 2 is already outside, as is cutting from 3, and "+" needs
  // a list.
  const auto apply = [](const DictionaryRef& overlay) {
    OverlayUtils::Apply(Obj("l", Arr(1, 2)), Obj("l", overlay), false);
  };
  EXPECT_THROW(apply(Obj("x", 1)), Quorvel::ArgumentError);
  EXPECT_THROW(apply(Obj("2", 1)), Quorvel::ArgumentOutOfRangeError);
  EXPECT_THROW(apply(Obj("-", 3)), Quorvel::ArgumentOutOfRangeError);
  EXPECT_THROW(apply(Obj("+", 3)), std::bad_cast);
}
