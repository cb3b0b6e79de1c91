/*
 * Starts the whole game against a scripted ad network and checks that a player's refusal reaches
 * the ad requests and the partners' consent values. A refusal can come from the consent service, a
 * switch in the settings, the compliance service or a web answer, and some of them must outlast a
 * restart, so the first test runs the game twice on one folder. The others cover late or silent
 * services, ads that are ready before consent, and a rewarded ad shown from request to result.
 */
#include <gtest/gtest.h>

#include "backend/Network.h"
#include "backend/privacy/AdvertisingId.h"
#include "backend/privacy/ComplianceHelper.h"
#include "base/WebInProcess.h"
#include "meta/ads/IAdProvider.h"
#include "player/UserDataBehaviour.h"
#include "sdk/services/ComplianceService.h"
#include "tests/kit/GameServices.h"
#include "tests/kit/ScriptedAdNetwork.h"
#include "tests/kit/ScriptedConsent.h"
#include "tests/kit/TestAds.h"

namespace Quorvel {
namespace {

// One start of the game with a network for ads, until that has been asked for one.
struct Start {
  // The web answer has to be in place before Game.Start, since the game may ask for it while
  // starting. The doubled braces are fmt's escape: for true the body reads {"showAds":true}.
  Start(const std::filesystem::path& folder, bool showsChosenAds) : Game(folder) {
    static_cast<WebInProcess&>(Network::Current().Web())
        .Serve("ccpa.local", [=](const auto&, const auto&, const auto& reply) {
          reply({.Status = 200, .Body = fmt::format(R"({{"showAds":{}}})", showsChosenAds)});
        });
    Game.Start();
    // Gives up after 1200 steps. A throw ends the test here, where going on would read the front
    // of an empty list of loads.
    for (int i = 0; i < 20 * 60 && Ads.Starts == 0; ++i) Game.Step(1);
    if (Ads.Starts == 0) throw std::runtime_error("the network was never started");
    OnItsThreadTwice([this] { Ads.OnReady({}); });
    for (int i = 0; i < 20 * 60 && Ads.Loads.empty(); ++i) Game.Step(1);
    if (Ads.Loads.empty()) throw std::runtime_error("no ad was asked for");
  }
  ~Start() { Game.World.Quit(); }

  // The order matters: the network is registered before the game is built, so the game can find
  // it, and it is destroyed after the game, which may use it until the end.
  ScriptedAdNetwork Ads;
  Service<Ads::AdMob::IAdNetwork> Provided{Ads};
  GameServices Game;
};

}  // namespace

TEST(ChosenAds, ANoReachesTheNetworkAndItsPartnersHoweverItWasSaid) {
  // Before sets up the consent service for the first run, SayNo acts during that run and Later
  // changes the service between the two. MayChoose and HasConsent are what the second run must
  // tell the network and its partners; a case that leaves MayChoose out expects false.
  struct Case {
    std::string_view Name;
    bool MayChoose, HasConsent;
    std::function<void(ScriptedConsent&)> Before = [](auto&) {};
    std::function<void()> SayNo = [] {};
    std::function<void(ScriptedConsent&)> Later = [](auto&) {};
    bool ShowsChosenAds = true;
  };
  const auto refuse = [](ScriptedConsent& service) { service.Agrees = false; };
  const auto fail = [](ScriptedConsent& service) { service.How = ScriptedConsent::Fails; };
  const auto keepSilent = [](ScriptedConsent& service) { service.How = ScriptedConsent::KeepsSilent; };
  const auto moveAway = [](ScriptedConsent& service) { service.IsInRegion = false; };
  const auto deleteAccount = [] { Lookups::UserData().ClearIdentityAndStopSyncing(); };
  const auto forbidSharing = [] {
    using namespace Kelvora;
    ComplianceHelper::Service()
        ->SetComplianceStatus(ComplianceOption::DataSharing, ComplianceStatus::OptOut)
        .Finally([] {});
  };
  const auto switchOff = [] { Lookups::Progress().CCPAOptted.SetValue(false); };
  // The settings, the compliance service and the web answer take away the choice of ads but leave
  // consent as it was. A refusal in the banner takes both, and it holds when the service later
  // fails or keeps silent. Having moved out of the region lifts it.
  const Case cases[] = {
      {.Name = "says nothing", .MayChoose = true, .HasConsent = true},
      {.Name = "switch in the settings", .MayChoose = false, .HasConsent = true, .SayNo = switchOff},
      {.Name = "sharing of data", .MayChoose = false, .HasConsent = true, .SayNo = forbidSharing},
      {.Name = "the maker's service for ads",
       .MayChoose = false,
       .HasConsent = true,
       .ShowsChosenAds = false},
      {.Name = "banner", .MayChoose = false, .HasConsent = false, .Before = refuse},
      {.Name = "banner, then no answer", .HasConsent = false, .Before = refuse, .Later = keepSilent},
      {.Name = "banner, then a failure", .HasConsent = false, .Before = refuse, .Later = fail},
      {.Name = "banner, then a new player", .HasConsent = false, .Before = refuse, .SayNo = deleteAccount},
      {.Name = "banner, then a new player and no answer",
       .HasConsent = false,
       .Before = refuse,
       .SayNo = deleteAccount,
       .Later = keepSilent},
      {.Name = "banner, then moved away",
       .MayChoose = true,
       .HasConsent = true,
       .Before = refuse,
       .Later = moveAway},
      {.Name = "never asked", .HasConsent = false, .Before = fail}};
  for (const Case& now : cases) {
    SCOPED_TRACE(now.Name);
    // Both runs share this folder, so the second finds what the first has stored, while no case
    // sees another's data.
    const auto folder = GameServices::NewFolder();
    ScriptedConsent service;
    now.Before(service);
    {
      // The inner block ends the first game, and with it the registration of its network, before
      // the second one starts.
      Start first(folder, now.ShowsChosenAds);
      now.SayNo();
      // What SayNo has set off needs these steps to finish before the game quits.
      first.Game.Step(30);
    }
    now.Later(service);
    const Start run(folder, now.ShowsChosenAds);
    EXPECT_EQ(run.Ads.Loads.front()->Request.Extras.Contains("npa"), !now.MayChoose);
    for (const auto& [partner, key, value] : run.Ads.Consents) {
      if (key == "consentMessageVersion") continue;
      const bool isRefusal = key == "doNotSell" || key == "do_not_sell";
      const bool isAboutChoice = isRefusal || key == "privacy.consent" || key == "ccpaStatus";
      // Keys that state a refusal are turned round. With MayChoose false, doNotSell gives false !=
      // true, hence "True", while privacy.consent gives false != false, hence "False". Keys that
      // aren't about the choice follow HasConsent.
      const bool expected = (isAboutChoice ? now.MayChoose : now.HasConsent) != isRefusal;
      // Reads as two nested choices: gdprConsentString is written as 1 or 0, every other key as
      // True or False.
      const char* text = key == "gdprConsentString" ? expected ? "1" : "0" : expected ? "True" : "False";
      EXPECT_EQ(value, text) << partner << " " << key;
    }
  }
}

// There he is known by the identifier for advertisers, which devices tell late.
TEST(ChosenAds, ANoFromAnotherGameReachesThePartnersAndSilentServicesHoldUpNoAds) {
  // Keeps the callbacks instead of answering, so the test decides when, or whether, the identifier
  // arrives.
  struct Phone : IAdvertisingIdProvider {
    void RequestAdvertisingId(std::function<void(AdvertisingIdAnswer)> answer) override {
      Asked.push_back(std::move(answer));
    }
    std::vector<std::function<void(AdvertisingIdAnswer)>> Asked;
    Service<IAdvertisingIdProvider> Provided{*this};
  };
  for (const bool isSilent : {false, true}) {
    Phone phone;
    ScriptedAdNetwork ads;
    const Service<Ads::AdMob::IAdNetwork> provided{ads};
    GameServices game;
    std::vector<std::function<void()>> answers;
    static_cast<WebInProcess&>(Network::Current().Web())
        .Serve("ccpa.local", [&](const WebRequest& request, const auto&, const auto& reply) {
          // Decided when the request is made, not when it is answered. A request without the
          // identifier is told that chosen ads are fine, so "True" for doNotSell can come only
          // from a request made after the phone has answered.
          const bool isKnown = request.Address.contains("id=advertiser");
          answers.push_back(
              [=] { reply({.Status = 200, .Body = fmt::format(R"({{"showAds":{}}})", !isKnown)}); });
        });
    DataFramework::Instance();
    for (int frame = 0; frame < 20 * 60 && ads.Starts == 0; ++frame) {
      game.Step(1);
      // Answers come at every twentieth step, which makes them late but not lost. In the silent
      // round none comes, and the network must still start within the 1200 steps.
      if (isSilent || frame % 20 != 0) continue;
      // The exchange empties the list first, so a request made by an answer goes into a fresh list
      // and not into the one being walked through.
      for (const auto& answer : std::exchange(answers, {})) answer();
      for (const auto& answer : std::exchange(phone.Asked, {}))
        answer({.Id = "advertiser", .TrackingEnabled = true});
    }
    ASSERT_EQ(ads.Starts, 1);
    const auto sale = std::ranges::find(ads.Consents, "doNotSell", &Ads::AdMob::PartnerConsent::Key);
    EXPECT_EQ(sale->Value, isSilent ? "False" : "True");
  }
}

TEST(ChosenAds, ThoseThatAreThereBeforeThePlayerHasAllowedThemAreThrownAway) {
  GameServices game;
  DataFramework::Instance();
  // Says it is initialized from the start, so its ads count as ready while the player has not been
  // asked yet. A single step has to be enough to drop them.
  struct : ReadyAds {
    bool Initialized() const override { return true; }
  } ads;
  game.Step(1);
  EXPECT_FALSE(ads.Interstitial().IsLoaded());
  EXPECT_FALSE(ads.Rewarded().IsLoaded());
}

TEST(ChosenAds, ANetworkThatIsProvidedShowsTheAds) {
  Start run(GameServices::NewFolder(), true);
  // The first request has to be the rewarded one, otherwise showing a rewarded ad would leave
  // IsShown false.
  const auto& ad = run.Ads.Loads.front();
  OnItsThreadTwice([&] { ad->Tell(ScriptedAdNetwork::Step::Loaded); });
  run.Game.Step(2);
  std::vector<RewardedResult> results;
  Service<IAdProvider>::Get()->Rewarded().ShowAd("FreeGold", [&](auto result) { results.push_back(result); });
  EXPECT_TRUE(ad->IsShown);
  // The close is told first, yet the caller must hear of the reward first, here through the whole
  // game and not just the provider.
  for (const auto step : {ScriptedAdNetwork::Step::Closed, ScriptedAdNetwork::Step::Rewarded})
    OnItsThreadTwice([&] { ad->Tell(step); });
  run.Game.Step(5);
  EXPECT_EQ(results, (std::vector{RewardedResult::Rewarded, RewardedResult::Closed}));
}

}  // namespace Quorvel
