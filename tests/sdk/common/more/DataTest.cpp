/*
 * Exercises the access layer over Value trees: typed reads, writes, deletes, copies and merges
 * along paths, plus the JSON reader and writer and the error types. Most trees start as lax JSON
 * text, and results are compared as strict JSON text, which also fixes the order of keys. A place
 * is named by a text path such as a.b[0], split by SplitObjPath, or by Keys with one element per
 * step.
 */
#include <gtest/gtest.h>

#include "base/Errors.h"
#include "sdk/common/more/Data.h"
#include "sdk/common/more/DataJson.h"

using namespace Kelvora::Data;

namespace {

std::string Text(const Value& value) { return JSON::Stringify(value); }

// Returns the message of the exception, or "no failure", so a call that wrongly succeeds shows up
// as a text mismatch. What isn't derived from std::exception passes through.
template <class F>
std::string FailureOf(F&& call) {
  try {
    call();
  } catch (const std::exception& error) {
    return error.what();
  }
  return "no failure";
}

}  // namespace

TEST(Data, ReadsAsTheTypeThatIsAskedFor) {
  const Value tree = JSON::LaxParse(
      "{n: 7, f: 2.5, s: '12', word: 'abc', no: "
      "null, 'a[0]': 1, a: {b: [5, {c: true}]}}");
  const DictionaryRef dictionary = As(tree);
  EXPECT_EQ(Get<std::int32_t>(tree, "n"), 7);
  EXPECT_EQ(Get<std::int32_t>(tree, "f"), 2);
  EXPECT_EQ(Get<double>(tree, "s"), 12);
  EXPECT_EQ(Get<std::string>(tree, "n"), "7");
  // The tree has a key spelled "a[0]", and it is found although no backslash marks it as one key.
  EXPECT_EQ(Get<std::int32_t>(tree, "a[0]"), 1);
  EXPECT_EQ(Get<std::int32_t>(tree, "a.b[0]"), 5);
  EXPECT_TRUE(Get<bool>(tree, Keys{"a", "b", 1, "c"}));
  EXPECT_EQ(Get<std::uint8_t>(tree, "n"), 7);
  // 128 is one above the largest int8, and a value out of range throws instead of wrapping.
  EXPECT_THROW(Get<std::int8_t>(Obj("n", 128), "n"), DataError);
  EXPECT_EQ(FailureOf([&] { Get<std::int32_t>(Obj("w", "abc"), "w"); }),
            "Property type mismatch. Expected=Int32 Found=String "
            "Data={\"w\":\"abc\"} at path w");

  // What is there, but none.
  EXPECT_EQ(Get<std::int32_t>(tree, "no"), 0);
  // With a text path a null counts as present and reads as 0, so the default 3 isn't used. With
  // Keys the same null counts as missing: OptPath gives its default and Get throws.
  EXPECT_EQ(Opt<std::int32_t>(tree, "no", 3), 0);
  EXPECT_EQ(OptPath<std::int32_t>(tree, 3, Keys{"no"}), 3);
  EXPECT_EQ(FailureOf([] { Get<bool>(Obj("x", nullptr), Keys{"x"}); }),
            "Missing property: j={\"x\":null} at path x");

  EXPECT_EQ(Opt<std::string>(tree, "a.x.y", "none"), "none");
  EXPECT_EQ(OptPath<std::int32_t>(Obj("a", Obj("b", Obj("c", 4))), 0, "a", "b", "c"), 4);
  // The path leads through n, a number, which gives the default and no exception.
  EXPECT_EQ(OptPath<std::int32_t>(dictionary, 9, "n", "b"), 9);
  // Has asks whether the value can be read as the type, so the text '12' passes for an integer and
  // 'abc' doesn't.
  EXPECT_TRUE(Has<std::int32_t>(tree, Keys{"s"}));
  EXPECT_FALSE(Has<std::int32_t>(tree, Keys{"word"}));
  EXPECT_FALSE(Has("text", Keys{"a"}));
  EXPECT_EQ(FailureOf([] { Get<bool>(Value("text"), "a"); }), "Non-Dictionary Get access: String at path a");
  EXPECT_EQ(FailureOf([] { Get<bool>(DictionaryRef(), "a"); }), "Null obj attempted to access key: a");
  // The first call finds nothing, stores 6 and creates the containers on the way, padding the list
  // with null. The second finds that 6 and ignores its 8.
  EXPECT_EQ(GetOSD<std::int32_t>(tree, "new.place[1]", [] { return 6; }), 6);
  EXPECT_EQ(GetOSD<std::int32_t>(tree, "new.place[1]", 8), 6);
  EXPECT_EQ(Text(Get<ListRef>(tree, "new.place")), "[null,6]");
}

TEST(Data, SplitsPaths) {
  // Shows keys in parentheses and indices bare, so "(a)2" can't be mistaken for a key "a2".
  const auto split = [](std::string_view path) {
    const auto segments = SplitObjPath(path);
    if (!segments) return std::string("invalid");
    std::string text;
    for (const Segment& segment : *segments) {
      const auto* key = std::get_if<std::string>(&segment);
      text += key ? "(" + *key + ")" : std::to_string(std::get<std::int32_t>(segment));
    }
    return text;
  };
  // Empty keys are legal, so "a..b" has three segments and a leading "[0]" follows an empty key.
  // Brackets need a number that fits 32 bits, but a missing closing bracket is accepted.
  const std::pair<const char*, const char*> cases[] = {{"a.b[2].c", "(a)(b)2(c)"},
                                                       {R"(a\.b)", "(a.b)"},
                                                       {R"(a\[0])", "(a[0])"},
                                                       {"", "()"},
                                                       {"[0]", "()0"},
                                                       {"a..b", "(a)()(b)"},
                                                       {"a.", "(a)()"},
                                                       {"a[1][2]", "(a)12"},
                                                       {"a[1]x2]", "(a)12"},
                                                       {"a[]", "invalid"},
                                                       {"a[x]", "invalid"},
                                                       {"a[1]b", "invalid"},
                                                       {R"(a\)", "invalid"},
                                                       {"a[99999999999]", "invalid"},
                                                       {"a[1", "(a)1"},
                                                       {"a[1.b", "(a)1(b)"}};
  for (const auto& [path, expected] : cases) EXPECT_EQ(split(path), expected) << path;
  EXPECT_EQ(buildDottedPath({"a", 0, "b"}), "a[0].b");
  EXPECT_EQ(buildDottedPath({0, "a"}), "[0]a");
  // The fraction 1.7 is rounded to index 2, and the bool adds no segment.
  EXPECT_EQ(SplitObjKeyPath({"a", 1.7, true}), (Segments{"a", 2}));
}

TEST(Data, WritesAndDeletesPlaces) {
  // Set makes room for its path: the number at b gives way to a dictionary, missing containers are
  // created, and a list is filled with null up to the index.
  const std::tuple<const char*, const char*, Value, const char*> cases[] = {
      {"{a: {b: 1}}", "a.b.c", 5, R"({"a":{"b":{"c":5}}})"},
      {"{a: [1]}", "a[3]", 9, R"({"a":[1,null,null,9]})"},
      {"{}", "a[1].b", 2, R"({"a":[null,{"b":2}]})"},
      {"{}", "a\\.b", 3, R"({"a.b":3})"}};
  for (const auto& [before, path, item, after] : cases) {
    const Value tree = JSON::LaxParse(before);
    Set(tree, path, item);
    EXPECT_EQ(Text(tree), after);
  }
  const Value tree = JSON::LaxParse("{a: [1, 2, 3], b: {c: 1}}");
  // Removing a list item also drops those after it, so [1,2,3] becomes [1].
  Del(tree, {"a[1]"});
  // A path that leads nowhere is ignored.
  Del(tree, {"x.y"});
  Del(tree, {"b.c"});
  EXPECT_EQ(Text(tree), R"({"a":[1],"b":{}})");
  EXPECT_THROW(Set(tree, "a[x]", 1), DataError);
  EXPECT_THROW(Set(tree, "b[90000][90000]", 1), DataError) << "a short path must not fill the memory";
  EXPECT_THROW(Set(tree, std::string(100'000, '.'), 1), DataError) << "nor a long one the stack";

  const auto locator = Locator(tree, "a[0]");
  locator->Set(7);
  EXPECT_EQ(locator->Get(), Value(std::int64_t{1}));  // what was there when it was made
  EXPECT_EQ(Get<std::int32_t>(tree, Keys{"a", 0}), 7);
}

TEST(Data, CopiesAndMerges) {
  const Value tree = JSON::LaxParse("{a: {b: [1]}}");
  const Value copy = Clone(tree);
  // The write comes after Clone and goes two levels down, so a shallow copy would show the 2.
  Set(tree, "a.b[0]", 2);
  EXPECT_EQ(Text(copy), R"({"a":{"b":[1]}})");
  const Foreign object = std::make_shared<const std::any>(1.5f);
  try {
    // The error must name the whole way to the item, a.b[1], even though the failure arises inside
    // nested containers.
    Clone(Obj("a", Obj("b", Arr(0, object))));
    ADD_FAILURE();
  } catch (const DataError& error) {
    EXPECT_EQ(error.Path, "a.b[1]");
    EXPECT_EQ(error.OriginalMessage, "Can't clone object with invalid data type 'float'");
    EXPECT_FALSE(error.InnerException);
  }

  // Lists are joined with the items of "into" first, and a single value is appended to a list.
  // Dictionaries merge key by key with "value" winning, so x is 1, and the keys of "into" come
  // first. Text replaces a dictionary.
  const std::tuple<const char*, const char*, const char*> merges[] = {
      {"{l: [3]}", "{l: [1, 2]}", R"({"l":[1,2,3]})"},
      {"{l: 5}", "{l: [1]}", R"({"l":[1,5]})"},
      {"{d: {x: 1, y: 2}}", "{d: {x: 0, z: 3}}", R"({"d":{"x":1,"z":3,"y":2}})"},
      {"{d: 's'}", "{d: {x: 0}}", R"({"d":"s"})"}};
  for (const auto& [value, into, merged] : merges) {
    EXPECT_EQ(Text(MergeData(As(JSON::LaxParse(value)), As(JSON::LaxParse(into)))), merged);
  }

  const DictionaryRef target = Obj("a.b", 1);
  AddAll(target, Obj("a.b", 2, "c.d", 3));
  EXPECT_EQ(Text(target), R"({"a.b":1,"a":{"b":2},"c.d":3})");
  EXPECT_EQ(Text(Value::Of(std::map<std::string, int>{{"x", 1}})), R"({"x":1})");
  EXPECT_THROW(Obj("a", 1, "a", 2), Quorvel::ArgumentError);
}

TEST(Data, ReadsAndWritesJson) {
  // Parse stops after the first complete value and ignores what follows. The date must stay the
  // text it was.
  const Value list = JSON::Parse(R"( [1, 2.5, "2026-01-01T00:00:00Z", true, null] and more)");
  EXPECT_EQ(Text(list), R"([1,2.5,"2026-01-01T00:00:00Z",true,null])");
  EXPECT_TRUE((*list.AsList())[0].As<std::int64_t>());
  // For a repeated key the last value wins here, whereas Obj throws.
  EXPECT_EQ(Text(JSON::Parse(R"({"a":1,"a":2}{)")), R"({"a":2})");
  // Neither the bracket nor the escaped quote inside the text may end the value early.
  EXPECT_EQ(Text(JSON::Parse(R"("]\"" x)")), R"("]\"")");
  EXPECT_EQ(JSON::Parse<std::int64_t>("12,3"), 12);
  EXPECT_EQ(FailureOf([] { JSON::Parse(""); }), "Invalid JSON: Unexpected EOS, json: ''");
  EXPECT_EQ(FailureOf([] { JSON::Parse("[1, {"); }), "Invalid JSON: Unexpected EOS, json: '[1, {'");
  EXPECT_TRUE(FailureOf([] { JSON::Parse("{1: 2}"); }).starts_with("Invalid JSON: Expected PropertyName: "));
  EXPECT_THROW(JSON::Parse<std::string>("1"), Quorvel::ArgumentError);
  // Strict form quotes keys and turns a doubled colon inside text into one.
  EXPECT_EQ(JSON::ToStrict("{a: 1, 'b': 'x::y'}"), R"({"a": 1, "b": "x:y"})");

  // Keys are sorted at both levels. The float must print as 0.1 and not with the digits it gains
  // as a double, and the largest uint64 must not turn negative.
  const Value odd =
      Obj("b", Date(), "a", Arr(Obj("d", 0.1f, "c", std::numeric_limits<std::uint64_t>::max())));
  EXPECT_EQ(JSON::StringifyWithOrder(odd), R"({"a":[{"c":18446744073709551615,"d":0.1}],"b":"???Date???"})");
  EXPECT_EQ(JSON::Stringify(Obj("a", Arr(1), "b", Arr()), true),
            "{\n  \"a\": [\n    1\n  ],\n  \"b\": []\n}");
}

TEST(Data, ErrorsKnowTheirCause) {
  // An exception among the format arguments fills its placeholder with its message and also
  // becomes InnerException.
  const APIError error("{0} of {1}", std::runtime_error("fire"), 3);
  EXPECT_STREQ(error.what(), "fire of 3");
  EXPECT_TRUE(error.InnerException);
  EXPECT_FALSE(APIError("{0}", 3).InnerException);
  const DataError outer(std::make_exception_ptr(std::out_of_range("far")), "a");
  // Wrapping an exception this way shows its type name in the message, not its text "far".
  EXPECT_STREQ(outer.what(), "std::out_of_range at path a");
  EXPECT_TRUE(outer.InnerException);
}
