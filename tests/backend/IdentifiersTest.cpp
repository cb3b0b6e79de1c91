#include <gtest/gtest.h>

#include "analytics/backends/AnalyticsDataDispatcherFacebook.h"
#include "analytics/backends/AnalyticsDataDispatcherKelvora.h"
#include "analytics/records/GameRecords.h"
#include "backend/logins/FBHandler.h"
#include "backend/Network.h"
#include "backend/privacy/AdvertisingId.h"
#include "base/WebInProcess.h"
#include "sdk/analytics/AnalyticsService.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/GameServices.h"
#include "tests/kit/ScriptedConsent.h"

namespace Quorvel {
namespace {

// A device that tells its identifier for advertisers when the test says so: on a thread of its own, and
// twice.
struct Phone : IAdvertisingIdProvider {
  explicit Phone(AdvertisingIdAnswer now) : Now(std::move(now)) {}
  void RequestAdvertisingId(std::function<void(AdvertisingIdAnswer)> answer) override {
    Asked.push_back(std::move(answer));
  }
  void Answer() {
    const auto asked = std::exchange(Asked, {});
    OnItsThreadTwice([&] {
      for (const auto& answer : asked) answer(Now);
    });
  }
  AdvertisingIdAnswer Now;
  std::vector<std::function<void(AdvertisingIdAnswer)>> Asked;
  Service<IAdvertisingIdProvider> Provided{*this};
};

struct SocialPlatform : SocialNetwork, IFacebookEvents {
  SocialPlatform() {
    Token = FacebookToken{"social-id", "secret"};
    Answer.ResultDictionary = *Json::Parse(R"({"id":"social-id"})");
  }
  void Initialize(const std::string&, const std::string&, std::string_view,
                  std::function<void()> done) override {
    IsReady = true;
    done();
  }
  bool IsInitialized() const override { return IsReady; }
  void LogAppEvent(const std::string& name, std::optional<float>, const FacebookParameters&) override {
    Told.push_back(name);
  }
  void LogPurchase(float, const std::string&, const FacebookParameters&) override {}
  bool IsReady = false;
  std::vector<std::string> Told;
  Service<IFacebookEvents> EventsProvided{*this};
};

AnalyticsDataDispatcher& Dispatcher() { return DataFramework::Instance()->AnalyticsDataDispatcher(); }

}  // namespace

// There they find what he has chosen in another game.
TEST(Identifiers, ReachTheMakersPrivacyServicesHoweverLateTheDeviceAnswers) {
  for (const int framesLate : {0, 1, 5, 300}) {
    for (const bool isTracked : {true, false}) {
      SCOPED_TRACE(fmt::format("{} {}", framesLate, isTracked));
      Phone phone({.Id = "advertiser", .TrackingEnabled = isTracked});
      GameServices game;
      game.World.System<Device>().SetFacts({.Identifier = "device"});
      std::string ccpa, compliance;
      auto& web = static_cast<WebInProcess&>(Network::Current().Web());
      web.Serve("ccpa.local", [&](const WebRequest& request, const auto&, const auto& reply) {
        ccpa += request.Address + "&\n";
        reply({.Status = 200, .Body = R"({"showAds":true})"});
      });
      for (const char* host : {"compliance-main-stg.local", "compliance-main-prd.local"}) {
        web.Serve(host, [&](const WebRequest& request, const auto&, const auto& reply) {
          compliance += request.Body;
          reply({.Status = 200, .Body = R"({"options":{"DataSharing":true}})"});
        });
      }
      DataFramework::Instance();
      for (int frame = 0; frame < framesLate + 300; ++frame) {
        game.Step(1);
        if (frame >= framesLate) phone.Answer();
      }
      EXPECT_EQ(ccpa.contains("id=advertiser&"), isTracked) << ccpa;
      EXPECT_EQ(compliance.contains(R"({"idType":"GoogleAdvertisingId","value":"advertiser"})"), isTracked);
      EXPECT_TRUE(ccpa.contains("id=device&"));
      EXPECT_TRUE(compliance.contains(R"({"idType":"AndroidId","value":"device"})"));
    }
  }
}

TEST(Identifiers, TellWhetherTrackingIsLimitedOnceTheDeviceHasSaidSo) {
  struct Case {
    std::optional<AdvertisingIdAnswer> Device;
    std::optional<bool> IsLimited;
  };
  const Case cases[] = {{{}, {}},
                        {AdvertisingIdAnswer{}, true},
                        {AdvertisingIdAnswer{.Id = "a"}, true},
                        {AdvertisingIdAnswer{.Id = "a", .TrackingEnabled = true}, false}};
  for (const auto& [device, isLimited] : cases) {
    std::optional<Phone> phone;
    if (device) phone.emplace(*device);
    GameServices game;
    game.Start();
    if (phone) phone->Answer();
    game.Step(2);
    EXPECT_EQ(Dispatcher().LimitedAdTracking, isLimited);
  }
}

TEST(Identifiers, ForgetTheAdvertisersOneWhenThePlayerLimitsTrackingInTheMiddleOfTheGame) {
  Phone phone({.Id = "advertiser", .TrackingEnabled = true});
  GameServices game;
  game.Start();
  phone.Answer();
  game.Step(2);
  AnalyticsDataDispatcherKelvora::AppInitialized();
  const auto isInEvents = [] {
    const auto ids = AnalyticsDataDispatcherKelvora::Service()->Identifiers().Identifiers();
    return std::ranges::any_of(ids, [](const auto& one) { return one.value == "advertiser"; });
  };
  EXPECT_TRUE(isInEvents());
  EXPECT_EQ(AnalyticsDataDispatcher::AdId, "advertiser");
  game.World.ReportFocus(false);
  phone.Now = {};
  game.World.ReportFocus(true);
  phone.Answer();
  game.Step(2);
  EXPECT_EQ(Dispatcher().LimitedAdTracking, true);
  EXPECT_EQ(AnalyticsDataDispatcher::AdId, std::nullopt);
  EXPECT_FALSE(isInEvents());
}

TEST(Identifiers, AreMissedOnceInARunHoweverOftenThePlayerComesBack) {
  Complaints complaints;
  Phone phone({.Error = "not on this device"});
  GameServices game;
  game.Start();
  for (int i = 0; i < 3; ++i) {
    phone.Answer();
    game.Step(2);
    game.World.ReportFocus(false);
    game.World.ReportFocus(true);
  }
  EXPECT_EQ(
      complaints.TakeAll(),
      (std::vector<std::string>{"Failed to get advertisingId",
                                "[logCode:AdIdNotFetchable]:[logMessage:not on this device]:[logDetails:]"}));
}

TEST(SocialNetwork, HearsOfThePlayerOnceHeHasBeenAskedAndEventsForgetItWhenHeSignsOut) {
  SocialPlatform network;
  ScriptedConsent consent;
  consent.Agrees.reset();
  GameServices game;
  game.Start();
  game.Analytics().FireLevelStarted(std::make_shared<AnalyticsLevelData>());
  game.Step(60);
  ASSERT_TRUE(consent.Asked);
  EXPECT_TRUE(network.Told.empty());
  consent.Say(true);
  game.Step(10);
  EXPECT_EQ(network.Told, std::vector<std::string>{"LevelStarted"});

  const auto idInEvents = [] { return PlayerSnapshots::Other()->FacebookId(); };
  EXPECT_EQ(idInEvents(), "social-id");
  DataFramework::Instance()->FBHandler().Logout();
  EXPECT_EQ(idInEvents(), std::nullopt);
}

}  // namespace Quorvel
