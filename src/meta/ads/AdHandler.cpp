#include "meta/ads/AdHandler.h"

#include <map>

#include "engine/Engine.h"
#include "meta/ads/IAdProvider.h"
#include "meta/ads/PayerPredictionSetting.h"
#include "meta/ads/ShowAdAndWait.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/popups/PopupManager.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {
namespace {

using LoadedAction = std::function<void(bool)>;
using AdHandler::BindOptions;

// A button in the show of the popup that asked for it: popups are shown again and again.
class AdButton {
 public:
  explicit AdButton(YieldButton* button) : button_(button), hasButton_(button) {
    for (SceneObject* object = button ? &button->Object() : nullptr; object && !popup_;
         object = object->Parent()) {
      popup_ = object->Get<PopupBase>();
    }
    if (popup_) show_ = popup_->ShowNumber();
  }
  bool Is(const YieldButton* button) const { return button_ == button; }
  YieldButton* Get() const { return HasGone() ? nullptr : button_.Get(); }
  bool HasGone() const {
    const bool hasPopupGone = show_ && (!popup_ || !popup_->IsOpen() || popup_->ShowNumber() != *show_);
    return hasButton_ && (!button_ || hasPopupGone);
  }

 private:
  Handle<YieldButton> button_;
  Handle<PopupBase> popup_;
  bool hasButton_;
  std::optional<int> show_;
};

// Places whose ad is still loading, and those that are bound again in a moment: one of each for a place.
class WaitingAdButtons : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit WaitingAdButtons(Engine& engine) : engine_(engine) {}
  static WaitingAdButtons& Current() { return Engine::Current().System<WaitingAdButtons>(); }

  void AwaitAd(RewardedPlacement placement, const AdButton& button, LoadedAction onLoaded, bool isHidden) {
    loading_.insert_or_assign(placement,
                              Loading{engine_.UnscaledTime(), button, std::move(onLoaded), isHidden});
    IRewardedAdIntegration& ads = Service<IAdProvider>::Get()->Rewarded();
    adLoaded_ = ads.AdLoaded.Subscribe([this] { OnAdLoaded(); });
    ads.LoadAd();
  }
  void BindLater(RewardedPlacement placement, const AdButton& button, LoadedAction onLoaded,
                 const BindOptions& options) {
    const double begin = engine_.UnscaledTime() + AdHandler::BindDelay;
    later_.insert_or_assign(placement, Later{begin, button, std::move(onLoaded), options});
  }
  // What another button of the place waits for stays. Without a button it is everything.
  void Forget(RewardedPlacement placement, const YieldButton* button = nullptr) {
    const auto forget = [&](auto& waiting) {
      const auto found = waiting.find(placement);
      if (found != waiting.end() && (!button || found->second.Button.Is(button))) waiting.erase(found);
    };
    forget(loading_);
    forget(later_);
  }
  void Step(double) override {
    std::vector<RewardedPlacement> due;  // whoever is told may bind or forget others
    for (const auto& [placement, later] : later_) {
      if (engine_.UnscaledTime() >= later.Begin) due.push_back(placement);
    }
    for (const RewardedPlacement placement : due) {
      const auto found = later_.extract(placement);
      if (found.empty() || found.mapped().Button.HasGone()) continue;
      const Later& later = found.mapped();
      AdHandler::BindRewardedAdToYieldLoading(later.Button.Get(), placement, later.OnLoaded, later.Options);
    }
  }

 private:
  struct Loading {
    double Start = 0;
    AdButton Button;
    LoadedAction OnLoaded;
    bool IsHidden = false;  // until then
  };
  struct Later {
    double Begin = 0;
    AdButton Button;
    LoadedAction OnLoaded;
    BindOptions Options;
  };

  void OnAdLoaded() {
    const double longest = Lookups::Config()
                               .GetConfigValue(&ConfigurationDelta::adButtonAwaitTimeInSeconds)
                               .value_or(static_cast<int>(AdHandler::DefaultAdButtonAwaitTimeinSeconds));
    for (const auto& [placement, loading] : std::exchange(loading_, {})) {
      YieldButton* button = loading.Button.Get();
      if (button) button->SetIsYielding(false);
      if (loading.Button.HasGone()) continue;
      if (loading.IsHidden && engine_.UnscaledTime() - loading.Start > longest) continue;
      if (loading.IsHidden && loading.OnLoaded) loading.OnLoaded(true);
      if (button) button->Object().SetActive(true);
    }
  }

  Engine& engine_;
  std::map<RewardedPlacement, Loading> loading_;
  std::map<RewardedPlacement, Later> later_;
  Subscription adLoaded_;
};

bool OffersAd(RewardedPlacement placement, bool forceRefresh) {
  IAdProvider* ads = Service<IAdProvider>::Get();
  UserSettings& player = Lookups::Settings();
  return ads && player.GetPlacementState(placement, forceRefresh) == PlacementState::DoShow &&
         ads->Rewarded().AllowShow() && player.PayerPrediction->IsRewardedDelayOver() &&
         player.PayerPrediction->IsRewardedCooldownOver();
}

void PayFreeGold(const std::string& place, const Bundle& shown, const std::function<void()>& onRewarded) {
  const Bundle paid = Grant(shown, "FreeGoldAd" + place, "FreeGoldAd", GrantAction::AdsBonus);
  Lookups::Settings().ResetPlacementState(RewardedPlacement::FreeGold);
  Lookups::Progress().UpdateFreeAdCooldown();
  if (onRewarded) onRewarded();
  PopupManager::Instance().ShowBundlePopups(paid);
}

}  // namespace

bool AdHandler::BindRewardedAdToYieldLoading(YieldButton* button, RewardedPlacement placement,
                                             const LoadedAction& onAdLoaded, const BindOptions& options) {
  const auto answer = [&](bool isLoaded) {
    if (onAdLoaded) onAdLoaded(isLoaded);
  };
  WaitingAdButtons::Current().Forget(placement);  // this one takes its place
  const bool isOffered = OffersAd(placement, options.forceRefresh);
  if (button) button->Object().SetActive(options.isActiveByDefault && isOffered);
  if (!isOffered) {
    answer(false);
    return false;
  }
  const AdButton shown(button);
  if (options.fromFailedState) {
    answer(options.isActiveByDefault);
    BindOptions later = options;
    later.fromFailedState = false;
    WaitingAdButtons::Current().BindLater(placement, shown, onAdLoaded, later);
    return false;
  }
  const bool isLoaded = Service<IAdProvider>::Get()->Rewarded().IsLoaded();
  if (button) {
    button->CanBeUnlockedAfterYield = true;
    button->SetIsYielding(!isLoaded);
  }
  answer(isLoaded || options.isActiveByDefault);
  if (!isLoaded) {
    WaitingAdButtons::Current().AwaitAd(placement, shown, onAdLoaded, !options.isActiveByDefault);
  } else if (button) {
    button->Object().SetActive(true);
  }
  return true;
}

void AdHandler::SetAdUnresponsive(YieldButton* button, RewardedPlacement placement) {
  if (button) {
    button->CanBeUnlockedAfterYield = false;
    button->SetIsYielding(false);
  }
  WaitingAdButtons::Current().Forget(placement, button);
}

Routine AdHandler::OnAdButton(YieldButton* button, RewardedPlacement placement,
                              std::function<void()> onRewarded, std::function<void()> onNotRewarded) {
  const auto pay = [placement, onRewarded] {
    Lookups::Settings().ResetPlacementState(placement);
    onRewarded();
  };
  const auto offerAgain = [shown = AdButton(button), placement, onNotRewarded] {
    if (shown.HasGone()) return;
    if (onNotRewarded) return onNotRewarded();
    BindRewardedAdToYieldLoading(shown.Get(), placement, {},
                                 {.isActiveByDefault = true, .fromFailedState = true});
  };
  return RewardedAd::ShowAdAndWait(std::string(NameOf(placement)), pay, offerAgain);
}

Bundle AdHandler::FreeGold() {
  const auto configuration = Lookups::Configuration();
  Bundle bundle{.cardPacks = configuration->CurrentConfig().freeGold.cardPacks};
  if (const auto gold = configuration->GetCurrentReward().freeGold.ad) bundle.goods[GoodTypes::Gold] = *gold;
  return bundle;
}

Routine AdHandler::ShowFreeGoldAd(std::string place, Bundle shown, std::function<void()> afterAd,
                                  std::function<void()> onRewarded) {
  const auto pay = [place, shown, onRewarded] { PayFreeGold(place, shown, onRewarded); };
  co_yield RewardedAd::ShowAdAndWait("FreeGold" + place, pay, {});
  if (afterAd) afterAd();
}

}  // namespace Quorvel
