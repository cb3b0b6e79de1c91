/*
 * Runs the AdMob provider through its whole life against a network whose answers the tests script
 * by hand. Each test calls Start to have the first ads requested, fetches a request with Latest or
 * Show, and plays the network by telling it steps. What is told takes effect in later frames, so a
 * Wait stands between a Tell and the check of its outcome. Results gather in Results and analytics
 * in Reports, and std::exchange empties Results where a test goes on to a second ad.
 */
#include <gtest/gtest.h>

#include <thread>

#include "analytics/records/CommerceRecords.h"
#include "backend/privacy/CmpUtils.h"
#include "core/Logger.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/ads/admob/AdMobProvider.h"
#include "meta/ads/AdTimeOutHelper.h"
#include "player/configuration/AdsConfiguration.h"
#include "player/UserSettings.h"
#include "tests/kit/game/TestPlayer.h"
#include "tests/kit/PopupScene.h"
#include "tests/kit/ScriptedAdNetwork.h"
#include "tests/kit/StoppedClock.h"
#include "tests/kit/TestTools.h"

using namespace Quorvel;

namespace {

using Step = ScriptedAdNetwork::Step;
using Rewarded = RewardedResult;
using Interstitial = InterstitialResult;

// Ads is built from Configuration and Network, so both are declared before it and outlive it. The
// constructor's body runs after all members exist, which means Configuration is filled when Ads
// already holds it; the ids requested later show that they are read after that.
struct AdNetworkTest : testing::Test, PopupScene {
  AdNetworkTest() {
    Logger::Start();
    World.CreateObject("dispatcher").Add<MainThreadDispatcher>();
    Configuration.LoadFromJson(std::string_view(R"({ "AdMob": {
      "Banner": { "adUnitIds": [ "b" ] }, "Interstitial": { "adUnitIds": [ "i" ] },
      "RewardedVideo": { "adUnitIds": [ "one", "two", "three" ] } } })"));
    for (auto* event : {&Player.Events.AdLoaded, &Player.Events.AdFailedToLoad, &Player.Events.AdShowAttempt,
                        &Player.Events.AdOpening, &Player.Events.AdOpeningTimedOut, &Player.Events.AdClosed,
                        &Player.Events.AdClosedTimedOut, &Player.Events.AdRewarded,
                        &Player.Events.AdFailedToShow, &Player.Events.AdPaid}) {
      // The event pointer is captured by value because the loop variable is gone when the handler
      // runs. An event without a placement leaves the space at the end, as in "AdLoaded ".
      event->Subscribe(nullptr, "Test", [this, event](const AnalyticsAdData& data, const auto&) {
        Reports.push_back(fmt::format("{} {}", event->Name(), data.Placement().value_or("")));
        LastReport = data;
      });
    }
  }
  void Start() {
    Ads.Initialize();
    // One partner that isn't ready must not hold up the loads, which the tests count on after
    // Start.
    Network.OnReady({{"Slow", false}});
    Wait(5.1);  // the first loads come then
  }
  // Simulates frames of a sixtieth of a second without real waiting. The length is rounded up to
  // whole frames, so 0.05 runs at least three, enough for a told step to be handled.
  void Wait(double seconds) {
    for (double time = 0; time < seconds; time += 1.0 / 60) {
      World.Step(1.0 / 60);
      Ads.OnFrame();
    }
  }
  // Searches from the back, so a later request hides the earlier ones of its type. Loads holds
  // pointers, which is why a test can keep the reference while further requests are added. Throws
  // before Start, when there is nothing to find.
  ScriptedAdNetwork::Asked& Latest(AdType type) {
    const auto found = std::ranges::find(Network.Loads.rbegin(), Network.Loads.rend(), type,
                                         [](const auto& load) { return load->Request.Type; });
    if (found == Network.Loads.rend()) throw std::runtime_error("nothing was loaded");
    return **found;
  }
  // A rewarded ad on the screen.
  ScriptedAdNetwork::Asked& Show(bool hasOpened = true) {
    auto& ad = Latest(AdType::RewardedVideo);
    ad.Tell(Step::Loaded);
    // ShowAd needs a loaded ad, and the provider learns of the loading only in the frames run
    // here.
    Wait(0.05);
    Ads.Rewarded().ShowAd("FreeGoldMenu", [this](Rewarded result) { Results.push_back(result); });
    EXPECT_TRUE(ad.IsShown);
    // Without this step the ad stays asked for but unopened, the state in which the opening can
    // time out.
    if (hasOpened) ad.Tell(Step::Opening);
    Wait(0.05);
    return ad;
  }
  // Counts every request since the beginning, answered or not, so tests compare it with an earlier
  // count.
  std::size_t LoadCount(AdType type) const {
    return static_cast<std::size_t>(
        std::ranges::count(Network.Loads, type, [](const auto& load) { return load->Request.Type; }));
  }

  TestPlayer Player;
  AdsConfiguration Configuration;
  ScriptedAdNetwork Network;
  AdTimeOutHelper& TimeOut = *Instantiate("ads/AdTimeOutHelper")->Get<AdTimeOutHelper>();
  Ads::AdMob::AdProvider Ads{Configuration, Network};
  std::vector<Rewarded> Results;
  std::vector<std::string> Reports;
  AnalyticsAdData LastReport;
};

}  // namespace

TEST_F(AdNetworkTest, StartsOnceWithWhatThePlayerAgreedToAndTellsOfPartnersThatAreNotReady) {
  EXPECT_FALSE(Ads.Initialized());
  // Asking before Initialize must reach no network, however many frames pass.
  Ads.Rewarded().LoadAd();
  Wait(6);
  EXPECT_TRUE(Network.Loads.empty());
  CmpUtils::Instance().Initialize(true);  // nobody has to ask him
  Ads.Initialize();
  Ads.Initialize();
  EXPECT_EQ(Network.Starts, 1);
  // Asserted, as the next lines read the fourth entry. The second Initialize has added no further
  // consents either.
  ASSERT_EQ(Network.Consents.size(), 11u);
  EXPECT_EQ(Network.Consents[3].Key, "gdpr.consent");
  EXPECT_EQ(Network.Consents[3].Value, "True");
  Start();
  EXPECT_TRUE(Ads.Initialized());
  // One request for each type of ad: of the three rewarded ids just the first is asked for.
  EXPECT_EQ(Network.Loads.size(), 3u);
  const auto& extras = Latest(AdType::RewardedVideo).Request.Extras;
  EXPECT_EQ(*extras.Find("maxUnlockedLevel"), "1");
  EXPECT_EQ(*extras.Find("npa"), "1") << "nothing may be shared yet";
}

// 0, 15, 30, 45, 60, 60 seconds between passes through the list.
TEST_F(AdNetworkTest, TriesAllIdsAtOnceAndThenWaitsLongerAndLonger) {
  Start();
  const auto failPass = [this] {
    for (const char* id : {"one", "two", "three"}) {
      EXPECT_EQ(Latest(AdType::RewardedVideo).Request.UnitId, id);
      Latest(AdType::RewardedVideo).Tell(Step::FailedToLoad, "no fill");
      Wait(0.05);
    }
  };
  // The pass after this one starts with no delay, otherwise the first failPass in the loop would
  // not find "one" requested again.
  failPass();
  for (const double seconds : {15, 30, 45, 60, 60}) {
    failPass();
    const std::size_t loads = LoadCount(AdType::RewardedVideo);
    // The last Wait in failPass has already used 0.05 seconds of the delay. For 15 the checks
    // therefore fall at about 14.55 seconds, with no new request, and at 15.15, with exactly one.
    // The second 60 shows that the delay stops growing.
    Wait(seconds - 0.5);
    EXPECT_EQ(LoadCount(AdType::RewardedVideo), loads) << seconds;
    Wait(0.6);
    EXPECT_EQ(LoadCount(AdType::RewardedVideo), loads + 1) << seconds;
  }
  EXPECT_EQ(LastReport.Message(), "no fill");
  Latest(AdType::RewardedVideo).Tell(Step::Loaded);
  Wait(0.05);
  EXPECT_TRUE(Ads.Rewarded().IsLoaded());
}

TEST_F(AdNetworkTest, TheRewardComesBeforeTheEndInWhicheverOrderTheNetworkTellsThem) {
  Start();
  const std::vector paid{Rewarded::Rewarded, Rewarded::Closed};
  for (const bool isClosedFirst : {false, true}) {
    ScriptedAdNetwork::Asked& ad = Show();
    EXPECT_TRUE(Ads.IsShowingFullscreenAd());
    // Networks may answer on a thread of their own and repeat themselves, so every step is told
    // twice. The join makes sure all four calls are over before Results is read, while no frame
    // has run yet.
    std::thread([&ad, isClosedFirst] {
      for (int times = 0; times < 2; ++times) {
        ad.Tell(isClosedFirst ? Step::Closed : Step::Rewarded);
        ad.Tell(isClosedFirst ? Step::Rewarded : Step::Closed);
      }
    }).join();
    EXPECT_TRUE(Results.empty()) << "nothing happens on another thread";
    Wait(0.05);
    EXPECT_EQ(std::exchange(Results, {}), paid);
    EXPECT_FALSE(Ads.IsShowingFullscreenAd());
    EXPECT_TRUE(ad.HasGone);
    Wait(5.1);  // for the next one
  }
  // A close without a reward is held back for somewhere between 0.3 and 0.6 seconds, then passed
  // on alone.
  Show().Tell(Step::Closed);
  Wait(0.3);
  EXPECT_TRUE(Results.empty()) << "its reward may still come";
  Wait(0.3);
  EXPECT_EQ(Results, std::vector{Rewarded::Closed});
}

TEST_F(AdNetworkTest, EachStepOfAnAdIsReportedAndWhatItHasEarned) {
  Start();
  ScriptedAdNetwork::Asked& ad = Show();
  ad.Tell(Step::Rewarded);
  ad.Tell(Step::Closed);
  // Goes to the listener directly because this step carries a value. It comes after the close and
  // must still be reported with the placement of the ad that was shown.
  ad.Listener({.What = Step::Paid, .Value = {{"Estimated", 5000, "EUR"}}});
  Wait(0.05);
  const std::vector<std::string> steps{"AdLoaded ",
                                       "AdShowAttempt FreeGoldMenu",
                                       "AdOpening FreeGoldMenu",
                                       "AdRewarded FreeGoldMenu",
                                       "AdClosed FreeGoldMenu",
                                       "AdPaid FreeGoldMenu"};
  EXPECT_EQ(Reports, steps);
  EXPECT_EQ(LastReport.Value(), 5000);
  EXPECT_EQ(LastReport.CurrencyCode(), "EUR");
}

TEST_F(AdNetworkTest, AnAdWhoseNetworkFallsSilentEndsAndPays) {
  Start();
  ScriptedAdNetwork::Asked& unopened = Show(false);
  // Show has already waited 0.05 seconds, so the checks fall at about 2.85 and 3.15 seconds, on
  // either side of the opening's time limit.
  Wait(2.8);
  EXPECT_TRUE(Results.empty());
  Wait(0.3);
  EXPECT_EQ(std::exchange(Results, {}), std::vector{Rewarded::TimedOut});
  EXPECT_EQ(Reports.back(), "AdOpeningTimedOut FreeGoldMenu");
  // Answers that come after the time-out must add nothing: the test ends with a single result,
  // that of the second ad.
  unopened.Tell(Step::Rewarded);
  unopened.Tell(Step::Closed);

  Show();
  SceneObject& overlay = *TimeOut.Object().Find("timeOutCanvas");
  Wait(1.8);
  EXPECT_FALSE(overlay.IsActive());
  {
    const StoppedClock clock(0);  // the device's clock is of no account
    Wait(60);
  }
  EXPECT_TRUE(overlay.IsActive());
  Picture("time-out");
  EXPECT_TRUE(Results.empty()) << "the player decides";
  TimeOut.OnTimeOutButtonClicked();
  Wait(0.05);
  EXPECT_EQ(Results, std::vector{Rewarded::TimedOut});
  EXPECT_EQ(Reports.back(), "AdClosedTimedOut FreeGoldMenu");
  EXPECT_FALSE(overlay.IsActive());
}

TEST_F(AdNetworkTest, WhateverTakesAShownAdAwayItsCallerHearsAnEnd) {
  Start();
  ScriptedAdNetwork::Asked& ad = Show();
  std::vector<Rewarded> others;
  // Refused within the call, without a frame in between, and the ad on the screen keeps its own
  // caller.
  Ads.Rewarded().ShowAd("Other", [&](Rewarded result) { others.push_back(result); });
  EXPECT_EQ(others, std::vector{Rewarded::NotLoaded}) << "one at a time";
  // The caller is told within this call too, as no Wait separates it from the check.
  Ads.Rewarded().DestroyLoadedAds();  // as when the player takes his consent back
  EXPECT_TRUE(ad.HasGone);
  EXPECT_EQ(std::exchange(Results, {}), std::vector{Rewarded::Closed});
  for (const Step step : {Step::Opening, Step::Rewarded, Step::Closed, Step::FailedToShow, Step::Loaded})
    ad.Tell(step);
  // Gives the late steps time to do harm and the next rewarded ad time to be requested, which Show
  // needs.
  Wait(5.1);
  EXPECT_TRUE(Results.empty());
  Show().Tell(Step::FailedToShow, "broken");
  Wait(4);
  EXPECT_EQ(Results, std::vector{Rewarded::NotShown});
}

TEST_F(AdNetworkTest, AnAnswerThatComesAfterTheNextLoadHasBegunChangesNothing) {
  Start();
  ScriptedAdNetwork::Asked& slow = Latest(AdType::RewardedVideo);
  Wait(30);
  Ads.Rewarded().LoadAd();
  EXPECT_TRUE(slow.HasGone);
  ScriptedAdNetwork::Asked& ad = Show();
  slow.Tell(Step::FailedToLoad);
  slow.Tell(Step::Loaded);
  Wait(0.05);
  EXPECT_FALSE(ad.HasGone);
  ad.Tell(Step::Rewarded);
  ad.Tell(Step::Closed);
  Wait(0.05);
  // The two are the reward and the close of the newer ad; the replaced request has added none.
  EXPECT_EQ(Results.size(), 2u);
}

TEST_F(AdNetworkTest, WhoPaysSeesNoInterstitialsAndNoBanners) {
  Start();
  std::vector<Interstitial> results;
  const auto show = [&] {
    Ads.Interstitial().ShowAd("AfterWon", [&](Interstitial result) { results.push_back(result); });
  };
  Latest(AdType::Interstitial).Tell(Step::Loaded);
  Wait(0.05);
  show();
  Latest(AdType::Interstitial).Tell(Step::Closed);
  Wait(0.05);
  EXPECT_EQ(std::exchange(results, {}), std::vector{Interstitial::Closed}) << "nobody waits for a reward";
  Player.Settings().IsPayer.SetValue(true);
  // No interstitial has been loaded since the last one closed, yet the answer is NotAllowed and
  // not NotLoaded: permission is looked at first.
  show();
  EXPECT_EQ(results, std::vector{Interstitial::NotAllowed});
  EXPECT_FALSE(Ads.Banner().AllowShow());
  EXPECT_TRUE(Ads.Rewarded().AllowShow());
}

TEST_F(AdNetworkTest, ABannerIsKeptForAPlaceAndSeenWhenItIsAskedFor) {
  Start();
  std::vector<BannerResult> results;
  const auto show = [&] {
    Ads.Banner().ShowAd("Menu", [&](BannerResult result) { results.push_back(result); });
  };
  show();
  ScriptedAdNetwork::Asked& banner = Latest(AdType::Banner);
  banner.Tell(Step::Loaded);
  Wait(0.05);
  show();
  show();
  EXPECT_FALSE(banner.IsShown);
  for (int times = 0; times < 2; ++times) Ads.Banner().Show();
  EXPECT_TRUE(banner.IsShown);
  // Halves go to the even neighbour, so 2.5 becomes 2 and 3.5 becomes 4. The width of 9 comes back
  // as 320, and as 0 once the banner is destroyed.
  Ads.Banner().SetRect({.x = 2.5, .y = 3.5, .width = 9});
  EXPECT_EQ(Ads.Banner().Rect().x, 2);
  EXPECT_EQ(Ads.Banner().Rect().y, 4);
  EXPECT_EQ(Ads.Banner().Rect().width, 320);
  const TestTools tools;
  banner.Tell(Step::Opening);  // somebody tapped it, which shows developers their console
  // For a banner, Closed ends the visit to what was tapped and not the banner, which has to stay.
  banner.Tell(Step::Closed);
  Wait(10);
  EXPECT_TRUE(tools.IsVisible);
  EXPECT_FALSE(banner.HasGone);
  Ads.Banner().Hide();
  Ads.Banner().Destroy();
  Ads.Banner().Destroy();
  using enum BannerResult;
  // Each Show is answered, but one Hide gives one Hidden although two callers were told Available,
  // so just one of them still listens. The second Destroy is silent.
  EXPECT_EQ(results, (std::vector{NotLoaded, Available, Available, Shown, Shown, Hidden, Destroyed}));
  EXPECT_TRUE(banner.HasGone);
  EXPECT_EQ(Ads.Banner().Rect().width, 0);
}
