/*
 * Checks how C++ types are read from JSON and written back through the descriptions that the ENUM
 * and RECORD macros give. The types here cover the awkward cases: a base with a derived class, an
 * optional enum, maps with number and enum keys, and classes with equal short names. A Reading
 * carries the rules into FromJson and gathers the problems, each with its path in the document.
 */
#include <gtest/gtest.h>

#include "base/Curve.h"
#include "base/Records.h"
#include "base/Vectors.h"

using namespace Quorvel;

namespace {

enum class Metal { Iron, Copper, Gold };
struct Ring {
  virtual ~Ring() = default;
  std::string Name;
  std::optional<Metal> Kind;
};
struct HeavyRing : Ring {
  int Weight = 0;
  std::vector<double> Stones;
};
struct Box {
  std::int8_t Small = 3;
  float Ratio = 0;
  bool Open = false;
  std::vector<std::shared_ptr<Ring>> Rings;
  OrderedMap<double, Ring> ByPrice;
  std::map<Metal, int> Amounts;
};
namespace Music {
struct Ring {
  std::string Melody;
};
struct HeavyRing {};
}  // namespace Music

}  // namespace

// In the description of Ring, As gives the field another key in JSON: Kind is read and written as
// "metal".
ENUM(Metal, Iron, Copper, Gold)
RECORD(Ring, Name, (Kind, As("metal")))
RECORD_OF(HeavyRing, Ring, Weight, Stones)
RECORD(Music::Ring, Melody)
RECORD(Music::HeavyRing)
RECORD(Box, Small, Ratio, Open, Rings, ByPrice, Amounts)

TEST(Records, WriteWhatTheyRead) {
  // The same text has to come back, so it shows the writer's choices: "$type" stands where the
  // object is not of the declared class, an enum is a number as a value but a name as a key, empty
  // fields are left out, and ByPrice keeps 2.5 before 1.
  const std::string text =
      R"({"Small":-5,"Ratio":0.1,"Open":true,)"
      R"("Rings":[{"Name":"plain","metal":0},{"$type":"game.HeavyRing","Name":"big","Weight":7,"Stones":[1.5,2.0]}],)"
      R"("ByPrice":{"2.5":{"Name":"b"},"1":{"Name":"a"}},"Amounts":{"Copper":4}})";
  const JsonRules rules{.OmitDefaults = true, .TypeNames = true, .TypePrefix = "game."};
  Reading reading(rules);
  Box box;
  ASSERT_TRUE(FromJson(*Json::Parse(text), box, reading));
  EXPECT_TRUE(reading.Problems.empty());
  ASSERT_EQ(box.Rings.size(), 2u);
  EXPECT_EQ(dynamic_cast<HeavyRing&>(*box.Rings[1]).Weight, 7);
  EXPECT_EQ(box.Rings[0]->Kind, Metal::Iron);  // a present 0 is not an absent value
  EXPECT_EQ(ToJson(box, rules).Write(), text);
}

TEST(Records, KeepTheirOwnDefaultWhereADocumentSaysTheTypes) {
  const Json json = *Json::Parse(R"({"Small":0,"Open":null,"Rings":null})");
  // With OmitDefaults a 0 is taken as not given and the field keeps its 3; without it the 0 is
  // stored.
  EXPECT_EQ(FromJson<Box>(json, {.OmitDefaults = true}).Small, 3);
  EXPECT_EQ(FromJson<Box>(json).Small, 0);
}

TEST(Records, ReportWhatDoesNotFitAndKeepTheRest) {
  const JsonRules rules{.TypeNames = true, .TypePrefix = "game.", .UnknownMembersAreProblems = true};
  Reading reading(rules);
  Box box;
  FromJson(*Json::Parse(R"({"small":300,"ratio":2,"Lid":1,"Rings":[{"$type":"game.Box"},{"Name":5}],
                            "ByPrice":{"nan":{}},"Amounts":{"Tin":1,"Gold":2}})"),
           box, reading);
  EXPECT_EQ(box.Small, 3);
  EXPECT_EQ(box.Ratio, 2);  // names may differ in case
  EXPECT_EQ(box.Amounts, (std::map<Metal, int>{{Metal::Gold, 2}}));
  EXPECT_EQ(
      reading.Problems,
      (std::vector<std::string>{"small: expected a smaller number", "Lid: Box has no such field",
                                "Rings[0]: unknown \"$type\" \"game.Box\"", "Rings[1].Name: expected a text",
                                "ByPrice.nan: not a key of this map", "Amounts.Tin: not a key of this map"}));
}

TEST(Records, RefuseNumbersThatWouldBecomeInfinite) {
  Reading reading;
  float number = 3;
  glm::vec2 vector(4);
  glm::quat rotation;
  Curve curve;
  // 1e300 is a finite double but far above the largest float, about 3.4e38.
  EXPECT_FALSE(FromJson(Json(1e300), number, reading));
  EXPECT_FALSE(FromJson(Json(1e300), rotation, reading));
  EXPECT_FALSE(FromJson(Json(1e300), curve, reading));
  // The first part fits and the second does not; the vector must stay whole, not become (1, 4).
  EXPECT_FALSE(FromJson(Json(Json::List{1, -1e300}), vector, reading));
  EXPECT_EQ(number, 3);
  EXPECT_EQ(vector, glm::vec2(4));
}

// As a float 0.1 is a little more than in the document.
TEST(Records, ReadCurvesAndGradientsThatJump) {
  const auto curve = FromJson<Curve>(*Json::Parse("[[0, 1, 0], [0.1, 1, 0], [0.1, 5, 0], [1, 5, 0]]"));
  // Two points share the time 0.1: before it the curve stays at 1, after it at 5.
  EXPECT_FLOAT_EQ(curve.Evaluate(0.05f), 1);
  EXPECT_FLOAT_EQ(curve.Evaluate(0.15f), 5);
  const auto gradient =
      FromJson<Gradient>(*Json::Parse(R"([[0, "#FFFFFF"], [0.1, "#FFFFFF"], [0.1, "#000000"]])"));
  EXPECT_EQ(gradient.Evaluate(0.05f).R, 1);
  EXPECT_EQ(gradient.Evaluate(0.15f).R, 0);
}

TEST(Records, ReadEnumsFromNumbersNamesAndDigits) {
  // 4294967298 is 2^32 + 2, which becomes 2 in 32 bits and so Gold. Of the names, "copper" passes
  // with a small first letter, but "GOLD" does not. What fits nothing gives an empty optional, or
  // Iron, the value 0, for the plain enum.
  const std::tuple<const char*, std::optional<Metal>> cases[] = {{"2", Metal::Gold},
                                                                 {"\"copper\"", Metal::Copper},
                                                                 {"\"2\"", Metal::Gold},
                                                                 {"4294967298", Metal::Gold},
                                                                 {"\"Tin\"", {}},
                                                                 {"\"GOLD\"", {}},
                                                                 {"6", {}},
                                                                 {"null", {}}};
  for (const auto& [text, expected] : cases) {
    EXPECT_EQ(FromJson<std::optional<Metal>>(*Json::Parse(text)), expected) << text;
    EXPECT_EQ(FromJson<Metal>(*Json::Parse(text)), expected.value_or(Metal::Iron)) << text;
  }
}

TEST(Records, OfOneNameAreToldApartByTheirType) {
  EXPECT_EQ(FromJson<Music::Ring>(*Json::Parse(R"({"Melody":"la"})")).Melody, "la");
  EXPECT_EQ(Types::FindClass("Ring", typeid(Ring)), Types::FindClass(typeid(Ring)));  // the base itself
  EXPECT_EQ(Types::FindClass("HeavyRing", typeid(Ring)), Types::FindClass(typeid(HeavyRing)));
  EXPECT_EQ(Types::FindClass("HeavyRing", typeid(Music::Ring)), nullptr);
}
