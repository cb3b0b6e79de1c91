#include <gtest/gtest.h>

#include "core/AppVersion.h"
#include "core/extension/DateTimeExtension.h"
#include "core/Logger.h"
#include "player/configuration/ConfigurableSetting.h"
#include "player/configuration/ConfiguredItems.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/StoppedClock.h"

using namespace Quorvel;

namespace {

struct ReachedLevel {
  std::optional<int> reachedLevelNumber;
};
struct Fair : QuorvelConfigurable<ReachedLevel> {
  int stalls = 1;
};
RECORD_OF(Fair, ConfigurableItem, stalls)

std::int64_t At(const char* date) { return Extension::ToUnixMS(Extension::FromAnalyticsDateString(date)); }

struct Configurable : testing::Test, StoppedClock {
  Complaints Log;
  QuorvelConfigurable<ReachedLevel> Item;
  Configurable() : StoppedClock(At("2024-03-05 12:00:00")) {  // a Tuesday
    Logger::Start();
    Item.id = "fest";
  }
};

}  // namespace

TEST_F(Configurable, RunBetweenTheirSchedules) {
  EXPECT_TRUE(Item.IsInsideDateRange());  // without any times, always
  Item.start = {.startCron = "0 0 * * MON"};
  Item.end = {.endCron = "0 0 * * THU"};
  EXPECT_EQ(Item.GetStartTimestamp(), At("2024-03-04 00:00:00"));
  EXPECT_EQ(Item.GetEndTimestamp(), At("2024-03-07 00:00:00"));
  EXPECT_TRUE(Item.IsInsideDateRange());
  EXPECT_EQ(Item.GetSubId(), "fest_2024030400");
  Now = At("2024-03-08 12:00:00");  // Friday: between two runs
  EXPECT_EQ(Item.GetStartTimestamp(), At("2024-03-11 00:00:00"));
  EXPECT_FALSE(Item.IsInsideDateRange());
  EXPECT_EQ(Item.GetSubId(), "fest_2024031100");

  Item.end->endCron = "every day";
  EXPECT_FALSE(Item.IsInsideDateRange());
  EXPECT_NE(Log.Take(), "");
  EXPECT_FALSE(Item.IsInsideDateRange());
  EXPECT_EQ(Log.Take(), "");  // told once
}

TEST_F(Configurable, LastFromWhenThePlayerGotThem) {
  Item.end = {.endTimestamp = Now + 1000, .durationInMs = 3'600'000};
  ConfigurableSetting player;
  player.Assign(Item);
  player.Activate(Item, Placements::Foreground, "");
  EXPECT_EQ(player.GetEndTimestamp(Item, false), Now + 3'600'000);
  Item.clampByEndDate = true;
  EXPECT_EQ(player.GetEndTimestamp(Item, false), Now + 1000);
  Now += 1001;
  EXPECT_FALSE(player.CanShowConfigurable(Item));
}

TEST_F(Configurable, StayWhenTheClockIsPutRightUnlessItWasFarAhead) {
  constexpr std::int64_t day = 86'400'000;
  Now = AppBuildDate() + 9 * day;
  ConfigurableSetting player;
  player.Assign(Item);
  player.Activate(Item, Placements::Foreground, "");
  for (const auto& [days, stays] : {std::pair(1, true), {2, false}, {10, true}}) {
    Now = player.StartedTimestamp.Value() - days * day;
    EXPECT_EQ(player.IsInsideDateRange(Item), stays) << days;
  }
}

TEST_F(Configurable, RestBetweenTheirPopups) {
  ConfigurableSetting player;
  Item.cooldown = {.seconds = {60, 300}, .startCooldownSeconds = 10};
  EXPECT_FALSE(player.CanShowConfigurable(Item));
  Now += 10'000;
  for (const int seconds : {60, 300, 300}) {
    EXPECT_TRUE(player.CanShowConfigurable(Item));
    player.UpdateConfigurable(Item);
    Now += seconds * 1000 - 1;
    EXPECT_FALSE(player.CanShowConfigurable(Item));
    Now += 1;
  }
  Item.subId = "first";
  player.UpdateConfigurable(Item);
  Now += 300'000;
  Item.cooldown->onlyOncePerSubId = true;
  EXPECT_FALSE(player.CanShowConfigurable(Item));
  Item.subId = "second";
  EXPECT_TRUE(player.CanShowConfigurable(Item));
}

TEST_F(Configurable, AreReadOnceWithoutThoseThatCannotBe) {
  GameConfigurationWrapper configuration;
  configuration.events = *Json::Parse(R"([ { "id": "first", "stalls": 2 },
    { "id": "second", "end": { "durationInMs": "a day" } }, 7, { "id": "third", "isNew": true } ])");
  const auto read = [&] { return ConfiguredItems<Fair>(configuration, &GameConfigData::events); };
  const auto fairs = read();
  ASSERT_EQ(fairs.size(), 2u);
  EXPECT_EQ(fairs[0]->stalls, 2);
  EXPECT_EQ(fairs[1]->id, "third");
  EXPECT_NE(Log.Take().find("\"second\""), std::string::npos) << "without its end it would never end";
  EXPECT_EQ(read(), fairs);
  configuration.events = Json();
  configuration.PrepareData();
  EXPECT_TRUE(read().empty());
  EXPECT_EQ(fairs[0]->id, "first") << "who holds one keeps it";
}
