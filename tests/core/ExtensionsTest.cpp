/*
 * Exercises the smaller helpers: rich text for amounts and names, reward rounding, curve and
 * colour arithmetic, reading of JSON answers, type questions, and the picture-loading routine.
 * Most cases are pure calls with tables of inputs and results. Where a helper reports a problem
 * through the log, the test starts the Logger and collects the lines with Complaints. The picture
 * test also stands in for the download service and finishes the download between two ticks.
 */
#include <gtest/gtest.h>

#include "base/Log.h"
#include "core/extension/Extensions.h"
#include "core/extension/JsonExtension.h"
#include "core/Logger.h"
#include "core/more/CustomDoubleConverter.h"
#include "core/more/TypeQuestions.h"
#include "core/services/PictureDownloads.h"
#include "tests/kit/Complaints.h"

namespace Quorvel {

// Stands in Quorvel itself, because a Sprite in the unnamed namespace would be a different type.
struct Sprite {};

namespace {

TEST(RichText, KeepsAmountsAndIconsTogether) {
  // A no-break space keeps the digit groups on one line, and the size tag narrows it.
  const std::string gap = "<size=80%>\u00A0</size>";
  EXPECT_EQ(Extension::AsGoldString(0), "0");
  EXPECT_EQ(Extension::AsGoldString(999), "999");
  EXPECT_EQ(Extension::AsGoldString(1234567), "1" + gap + "234" + gap + "567");
  EXPECT_EQ(Extension::AsGoldCoinString(5), "5\u00A0<sprite=\"GoldCoin\" index=0>");
  EXPECT_EQ(Extension::AsDiamondString(5, true), "<sprite=\"Diamond\" index=0>\u00A05");
  EXPECT_EQ(Extension::AsHighlightedName("Bo"), "<color=#F1E571><B>Bo</B></color>");
}

TEST(RichText, ReplacesHighlightsOnlyWhenTheyPair) {
  EXPECT_EQ(Extension::AsTextWithHighlights("a <h>b</h> <h>c</h>", "M"),
            "a <material=\"M\">b</material> <material=\"M\">c</material>");
  EXPECT_EQ(Extension::AsTextWithHighlights("plain"), "plain");
  Logger::Start();
  Complaints heard;
  EXPECT_EQ(Extension::AsTextWithHighlights("a <h>b"), "a b");
  // There is one tag of each kind here, but the closing one comes first, so equal counts are not
  // enough to make a pair. The tags are dropped and the text stays.
  EXPECT_EQ(Extension::AsTextWithHighlights("a </h>b<h>"), "a b");
  const std::vector<std::string> lines = heard.TakeAll();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_TRUE(lines[0].starts_with("[logCode:FTUEFormattingError]"));
}

TEST(Rounding, GivesRewardsRoundNumbers) {
  // The step grows with the amount unless one is given: 1234 goes to the nearest 5, 12345 to a 10,
  // 1234567 to a 100. Halves go to the even multiple, so 12345 (1234.5 tens) falls to 12340 while
  // 12355 (1235.5 tens) rises to 12360. With a step of 25, 130 is 5.2 steps and gives 125.
  const std::tuple<int, std::optional<int>, int> amounts[] = {
      {100, {}, 100},     {101, {}, 100}, {1234, {}, 1235},       {12345, {}, 12340},
      {12355, {}, 12360}, {130, 25, 125}, {123'456, {}, 123'450}, {1'234'567, {}, 1'234'600},
      {-150, {}, -150},
  };
  for (const auto& [amount, rounder, expected] : amounts)
    EXPECT_EQ(Extension::RoundToFinalAmount(amount, rounder), expected) << amount;
  EXPECT_EQ(Extension::RoundToFinalAmount(1234.9f), 1235);
  // 156 and 157 lie on the two sides of a limit: one falls to 150, the other rises to 160.
  const std::pair<double, int> percentages[] = {{47, 45},   {48.5, 50}, {49, 50},   {156, 150},
                                                {157, 160}, {242, 250}, {230, 225}, {100, 100}};
  for (const auto& [percentage, expected] : percentages)
    EXPECT_EQ(Extension::RoundPercentage(percentage), expected) << percentage;
}

TEST(Points, FollowCurvesAndTurns) {
  const glm::vec3 start(1, 2, 3), end(4, 5, 6), control(9);
  EXPECT_EQ(Extension::Bezier4(start, control, control, end, 0), start);
  EXPECT_LT(glm::distance(Extension::Bezier4(start, control, control, end, 1), end), 1e-5f);
  const auto turned = [](Extension::RotationDirection direction) {
    // The point lies one unit to the right of the pivot. Left takes it to y = 0 and Right to y =
    // 2, so with y pointing up, Left turns clockwise.
    return Extension::RotateAroundPivot({2, 1, 0}, {1, 1, 0}, 90, direction);
  };
  EXPECT_LT(glm::distance(turned(Extension::RotationDirection::Left), glm::vec3(1, 0, 0)), 1e-5f);
  EXPECT_LT(glm::distance(turned(Extension::RotationDirection::Right), glm::vec3(1, 2, 0)), 1e-5f);
}

TEST(Colours, ConvertAndCompare) {
  // The bytes run red, green, blue, alpha: 0x80 at the end is an alpha of 128 / 255.
  EXPECT_EQ(Extension::HexToColor(0xFF000080), (Color{1, 0, 0, 128 / 255.0f}));
  EXPECT_EQ(Extension::ToHSV({0, 0.5f, 0, 0.25f}), glm::vec4(1 / 3.0f, 1, 0.5f, 0.25f));
  // Red with half blue has a raw hue of -0.5 / 6 = -1/12, which must wrap round to 11/12. The grey
  // below has no spread between its channels, so hue and saturation must come out as 0 without a
  // division by zero.
  EXPECT_NEAR(Extension::ToHSV({1, 0, 0.5f, 1}).x, 11 / 12.0f, 1e-6f);
  EXPECT_EQ(Extension::ToHSV({0.5f, 0.5f, 0.5f, 1}), glm::vec4(0, 0, 0.5f, 1));
  EXPECT_TRUE(Extension::Approximately(Color{0, 1, 1, 1}, Color{0, 0.9999995f, 1, 1}));
  EXPECT_FALSE(Extension::Approximately(Color{0, 1, 1, 1}, Color{0.00001f, 1, 1, 1}));
}

TEST(Answers, ReadAsAbsentWhereTheyDoNotFit) {
  const auto code = [](const char* text) { return Extension::GetErrorCode(*Json::Parse(text)); };
  EXPECT_EQ(code(R"({"identifier":1001})"), ErrorCodes::invalidCachingParams);
  EXPECT_EQ(code(R"({"identifier":77})"), static_cast<ErrorCodes>(77));
  // The number is 2 to the power of 32; cut to 32 bits it would pass for code 0. Text, null and
  // lists carry no code either, whereas an unnamed number such as 77 is kept.
  for (const char* text : {R"({"identifier":"1001"})", R"({"identifier":4294967296})", "null", "[]"})
    EXPECT_FALSE(code(text)) << text;

  const Json json = *Json::Parse(R"({"data":{"a":1},"text":"t","on":true,"none":null,"n":2.0})");
  // The extra parentheses keep the macro from splitting its arguments at the comma inside the
  // template list.
  EXPECT_EQ((Extension::GetData<std::map<std::string, int>>(json)), (std::map<std::string, int>{{"a", 1}}));
  // An empty list reads as a default value, not as a failure; data of the wrong type below gives
  // no value.
  EXPECT_EQ(Extension::GetData<int>(Json::MakeList()), 0);
  EXPECT_FALSE((Extension::GetData<std::map<std::string, int>>(*Json::Parse(R"({"data":{"a":"many"}})"))));
  EXPECT_EQ(Extension::GetValueObject(json["n"])->Double(), 2);
  EXPECT_EQ(Extension::GetValueObject(json["none"]).error(), "JsonData does not have a value: Null");
  EXPECT_EQ(Extension::GetStringValue(json, "text"), "t");
  EXPECT_EQ(Extension::GetStringValue(json, "on"), "True");
  EXPECT_EQ(Extension::GetStringValue(json, "n"), "2");
  EXPECT_EQ(Extension::GetStringValue(json, "missing"), std::nullopt);
}

struct Downloads : IPictureDownloads {
  // Start hands out this same object, so the test can complete the download while the routine is
  // waiting on it.
  std::shared_ptr<PictureDownload> Running = std::make_shared<PictureDownload>();
  std::shared_ptr<const PictureDownload> Start(const std::string&) override { return Running; }
  Service<IPictureDownloads> Provided{*this};
};

struct Share {
  std::optional<double> part;
  float rough = 0.5F;
};
struct LargerShare : Share {};
struct LargestShare : LargerShare {};
RECORD(Share, part, rough)
RECORD_OF(LargerShare, Share)
RECORD_OF(LargestShare, LargerShare)

TEST(Documents, HaveDoublesForPeopleWhereThatIsAskedFor) {
  // Only the optional double goes through the converter and becomes text with four decimals and
  // grouped thousands; the float stays a number. In the last case the rounding carries into a new
  // group.
  for (const auto& [value, text] : {std::pair{1234.5, "1,234.5000"},
                                    {-0.25, "-0.2500"},
                                    {-123456, "-123,456.0000"},
                                    {999999.99999, "1,000,000.0000"}}) {
    EXPECT_EQ(Quorvel::ToJson(Share{value}, {.DoubleConverter = CustomDoubleConverter}).Write(),
              fmt::format(R"({{"part":"{}","rough":0.5}})", text));
  }
}

TEST(Types, AreAskedForNumbersAndDirectHeirs) {
  using Extension::IsNumericType;
  EXPECT_TRUE(IsNumericType<std::uint8_t>() && IsNumericType(LogCode::None) &&
              IsNumericType(std::optional(Decimal(1))));
  // A char is not a number although std::uint8_t is, and an optional counts only when it holds a
  // value.
  EXPECT_FALSE(IsNumericType('7') || IsNumericType(true) || IsNumericType(std::optional<int>()));
  // LargestShare derives from Share too, but only through LargerShare, so it is left out.
  EXPECT_EQ(Extension::GetTypesBasedOn(typeid(Share)), std::vector{Types::FindClass(typeid(LargerShare))});
}

TEST(LoadPicture, WaitsForTheAnswer) {
  Logger::Start();
  for (const char* error : {"", "404"}) {
    Downloads downloads;
    int calls = 0;
    // A call without a picture would add 100, so the final count shows how often the callback ran
    // and also what it was given. On an error it must not run at all.
    Routine loading =
        Extension::LoadPicture("http://x", [&](const auto& picture) { calls += picture ? 1 : 100; });
    double time = 0.1;
    EXPECT_FALSE(loading.Tick(time = 0.1));
    *downloads.Running = {true, error, std::make_shared<Sprite>()};
    Complaints heard;
    EXPECT_TRUE(loading.Tick(time = 0.1));
    EXPECT_EQ(heard.TakeAll().size(), *error ? 1u : 0u);
    EXPECT_EQ(calls, *error ? 0 : 1);
  }
}

}  // namespace
}  // namespace Quorvel
