#pragma once

#include "base/Random.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "meta/ads/admob/AdMobProvider.h"
#include "tests/kit/TestAds.h"
#include "tests/players/Players.h"

namespace Quorvel::Players {

// Ads at every place, from a network that answers in any order, late, twice or never.
class MoodyAds : Ads::AdMob::IAdNetwork {
  using Step = Ads::AdMob::AdNotice::Step;
  using Listener = std::function<void(const Ads::AdMob::AdNotice&)>;
  using Later = std::function<void(std::function<void()>)>;

 public:
  MoodyAds(Random& random, Later later) : random_(random), later_(std::move(later)) {
    Json document = *Json::Parse(
        R"({"AdMob":{"RewardedVideo":{"adUnitIds":["a","b"]},"Interstitial":{"adUnitIds":["c"]}},
            "InterstitialPlacementProbabilities":{"EndgameWon":0.5,"EndgameLost":0.5,"Shared":0.5}})");
    document.Set("RewardedPlacementProbabilities", AdsEverywhere());
    Lookups::Config().AdsConfiguration().LoadFromJson(document);
    provider_.Initialize();
  }
  void OnFrame() { provider_.OnFrame(); }

 private:
  struct Ad : Ads::INetworkAd {
    explicit Ad(std::function<void()> onShow) : OnShow(std::move(onShow)) {}
    void Show() override { OnShow(); }
    std::function<void()> OnShow;
  };

  void Initialize(std::function<void(const OrderedMap<std::string, bool>&)> onReady) override { onReady({}); }
  void SetConsent(const std::vector<Ads::AdMob::PartnerConsent>&) override {}
  std::unique_ptr<Ads::INetworkAd> Load(const Ads::AdMob::AdRequest& request, Listener listener) override {
    listener({.What = random_.Next(4) ? Step::Loaded : Step::FailedToLoad});
    return std::make_unique<Ad>([this, listener, type = request.Type] {
      using enum Step;
      static const std::vector<std::vector<Step>> courses{{Opening, Rewarded, Closed},
                                                          {Opening, Rewarded, Closed},
                                                          {Opening, Closed},
                                                          {Opening, Closed, Rewarded},
                                                          {Opening, Rewarded, Rewarded, Closed, Closed},
                                                          {FailedToShow},
                                                          {Opening, FailedToShow},
                                                          {Opening},
                                                          {}};
      const bool isSlow = random_.Next(3) == 0;
      Tell(" {}", NameOf(type));
      for (const Step step : Extension::RandomElement(courses, random_)) {
        const auto tell = [=] { listener({.What = step}); };
        isSlow ? later_(tell) : tell();
      }
    });
  }

  Random& random_;
  Later later_;
  Ads::AdMob::AdProvider provider_{Lookups::Config().AdsConfiguration(), *this};
  Service<IAdProvider> service_{provider_};
};

}  // namespace Quorvel::Players
