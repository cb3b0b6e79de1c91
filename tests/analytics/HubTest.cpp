#include <gtest/gtest.h>

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "analytics/records/GameRecords.h"
#include "core/Logger.h"
#include "tests/kit/Complaints.h"

namespace Quorvel {
namespace {

std::shared_ptr<AnalyticsLevelData> LevelAt(int index) {
  auto data = std::make_shared<AnalyticsLevelData>();
  data->SetIndex(index);
  return data;
}

// One that may be started, though no scene has woken it.
struct AwakeDispatcher : AnalyticsDataDispatcher {
  AwakeDispatcher() { OnWake(); }
};

// Writes down which level events it got.
struct Adapter : AnalyticsDataDispatcherBase {
  explicit Adapter(AnalyticsEvents& events) : AnalyticsDataDispatcherBase(events) {
    events.LevelStarted.Subscribe(this, "OnLevelStarted", [this](AnalyticsLevelData& data, const auto&) {
      Got.push_back(data.Index().value());
    });
    InvokeMissingEvents();
  }
  std::vector<int> Got;
};

TEST(AnalyticsHub, GivesLateAdaptersTheLastHundredEventsOnce) {
  AnalyticsEvents events;
  for (int i = 0; i <= 100; ++i) events.FireLevelStarted(LevelAt(i));
  Adapter first(events);
  ASSERT_EQ(first.Got.size(), 100u);
  EXPECT_EQ(first.Got.front(), 1);  // the oldest made room

  Adapter second(events);
  EXPECT_EQ(second.Got, first.Got);
  events.FireLevelStarted(LevelAt(7));
  EXPECT_EQ(first.Got.size(), 101u);
  EXPECT_EQ(second.Got.back(), 7);
}

TEST(AnalyticsHub, KeepsCachedEventsUntilTheyAreReleased) {
  AnalyticsEvents events;
  Adapter adapter(events);
  for (int i = 0; i <= 30; ++i) events.FireLevelStarted(LevelAt(i), AnalyticsFireMode::GeneralCache);
  events.FireLevelStarted(LevelAt(50), AnalyticsFireMode::LevelCache);
  EXPECT_TRUE(adapter.Got.empty());
  events.FireCachedLevelEvents();
  EXPECT_EQ(adapter.Got, std::vector{50});
  events.FireCachedGeneralEvents();
  ASSERT_EQ(adapter.Got.size(), 31u);
  EXPECT_EQ(adapter.Got[1], 1);  // thirty fit
}

TEST(AnalyticsHub, ErrorsReleaseCachedEventsButThoseOfTheAdNetworkDont) {
  AnalyticsDataDispatcher events;
  Adapter adapter(events);
  const auto log = [&](const char* position) {
    auto data = std::make_shared<AnalyticsLogData>();
    data->SetType("Error");
    data->SetPosition(position);
    events.FireLogEvent(data, AnalyticsFireMode::Instant);
    return adapter.Got.size();
  };
  events.FireLevelStarted(LevelAt(3), AnalyticsFireMode::LevelCache);
  EXPECT_EQ(log("Quorvel.Ads.AdMob.AdMobProvider:ShowRewarded"), 0u);
  EXPECT_EQ(log("Quorvel.ShopView:Buy"), 1u);
}

TEST(AnalyticsHub, GoesOnAfterAHandlerThatThrowsAndSkipsRepeatedOnes) {
  Complaints complaints;
  AnalyticsEvents events;
  Adapter adapter(events);
  int calls = 0;
  const auto count = [&](const AnalyticsEventArgs&) { ++calls; };
  events.LastLevelWon.Subscribe(&adapter, "Throws", [](const auto&) { throw std::runtime_error("broken"); });
  events.LastLevelWon.Subscribe(&adapter, "Counts", count);
  events.FireLastLevelWon();
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(complaints.Take(), "Failed to fire event for [LastLevelWon] and invocation Throws.");

  events.LastLevelWon.Unsubscribe(&adapter, "Throws");
  events.LastLevelWon.Subscribe(&adapter, "Counts", count);
  events.FireLastLevelWon();
  EXPECT_EQ(calls, 2);
  EXPECT_NE(complaints.Take(), "");
}

TEST(AnalyticsHub, EndsWhenHandlersOfLogEventsWriteToTheLog) {
  Complaints complaints;
  Logger::Start();
  AwakeDispatcher analytics;
  Adapter adapter(analytics);
  int calls = 0;
  analytics.Log.Subscribe(&adapter, "OnLog", [&](AnalyticsLogData&, const auto&) {
    ++calls;
    throw std::runtime_error("the log is broken, too");
  });
  bool hasEnded = false;
  analytics.Start().Advance(hasEnded);  // from here on it listens to the log
  calls = 0;
  Logger::Log(LogCode::HttpError, "a line");
  EXPECT_GE(calls, 1);
  EXPECT_LT(calls, 10);
  analytics.Log.Unsubscribe(&adapter, "OnLog");
  complaints.Take();
}

TEST(AnalyticsHub, TroubleOfAnalyticsMakesNoEvents) {
  Complaints complaints;
  Logger::Start();
  AwakeDispatcher analytics;
  Adapter adapter(analytics);
  bool hasEnded = false;
  analytics.Start().Advance(hasEnded);  // from here on it listens to the log
  complaints.Take();
  std::vector<std::string> told;
  analytics.Log.Subscribe(&adapter, "OnLog", [&](const AnalyticsLogData& data, const auto&) {
    told.push_back(data.Code().value_or(""));
  });
  analytics.LastLevelWon.Subscribe(&adapter, "Throws",
                                   [](const auto&) { throw std::runtime_error("broken"); });
  analytics.FireLastLevelWon();
  EXPECT_EQ(complaints.Take(), "Failed to fire event for [LastLevelWon] and invocation Throws.");
  Logger::Log(LogCode::HttpError, "a line of the game");
  EXPECT_EQ(told, std::vector<std::string>{"HttpError"});
  complaints.Take();
}

TEST(AnalyticsData, FlattensDocumentsAndForgetsPrefixes) {
  AnalyticsData data;
  const Json json = Json::Parse(R"({"a": {"b": [1, "x", null, true, 0.5]}, "none": {}})").value();
  data.AddAnalyticsData(&json, "p");
  std::string all;
  for (const auto& [key, value] : data.DataDict) all += key + "=" + TextOf(value) + ";";
  EXPECT_EQ(all, "p.a.b.[0]=1;p.a.b.[1]=x;p.a.b.[2]=;p.a.b.[3]=True;p.a.b.[4]=0.5;");

  data.AddAnalyticsData(nullptr, "p.a");
  data.RemoveAnalyticsData("p.a");
  ASSERT_EQ(data.DataDict.size(), 1u);
  EXPECT_FALSE(HasValue(*data.DataDict.Find("p.a")));
}

TEST(AnalyticsData, PropertiesKeepTheirTypes) {
  AnalyticsInitializationStateData data;
  EXPECT_EQ(data.State(), std::nullopt);
  data.SetState(InitializationState::Started);
  EXPECT_EQ(data.State(), InitializationState::Started);
  EXPECT_EQ(TextOf(*data.DataDict.Find("initialization.state")), "Started");

  AnalyticsItemReceivedData item;
  item.SetTransactionUUID(Kelvora::UUID());
  item.SetSenderId(std::nullopt);
  EXPECT_EQ(item.Get<std::string>("transactionUUID"), std::string(32, '0'));
  EXPECT_TRUE(item.DataDict.Contains("itemReceived.senderId"));
}

}  // namespace
}  // namespace Quorvel
