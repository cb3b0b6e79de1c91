#pragma once

#include "engine/particles/ParticleSystem.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "presentation/popups/PopupBase.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

class WinStreak;

// Announces a win streak: its figure appears a moment after the popup.
class PopupWinStreakBase : public PopupBase {
  COMPONENT_BODY(PopupWinStreakBase)
 public:
  static constexpr const char* StartTrigger = "EventStart";
  void SetData(const PopupData& popupData) override;

 private:
  Handle<Animator> characterAnimator_;
};

class PopupWinStreakJuggling : public PopupWinStreakBase {
  COMPONENT_BODY(PopupWinStreakJuggling)
 public:
  void SetData(const PopupData& popupData) override;
  void OnCloseButtonClicked() override;

 private:
  std::vector<Handle<ParticleSystem>> particlesToHide_;
};

class PopupWinStreakFlyHigh : public PopupWinStreakBase {
  COMPONENT_BODY(PopupWinStreakFlyHigh)
 public:
  void SetData(const PopupData& popupData) override;
  void OnCloseButtonClicked() override;
};

// Shows how far the streak is. It closes some seconds after the event has ended.
class PopupWinStreakStatusBase : public PopupBase {
  COMPONENT_BODY(PopupWinStreakStatusBase)
 public:
  static constexpr const char* TimeLeftLocTag = "events_timeLeft";
  static constexpr double SecondsOpenAfterEnd = 10;
  void OnCloseButtonClicked() override;

 protected:
  void OnWake() override;
  // The running event, with its time beside it. Without one the popup closes.
  std::shared_ptr<const WinStreak> Begin();

 private:
  Handle<Countdown> timeLeftText_;
  Subscription ended_;
};

// Where lantern i of n hangs in the juggler's arc.
glm::vec2 PlaceInArc(std::size_t i, std::size_t n);

// The juggler: a lantern in the air for each rung that was reached, and below what it brings.
class PopupWinStreakJugglingStatus : public PopupWinStreakStatusBase {
  COMPONENT_BODY(PopupWinStreakJugglingStatus)
 public:
  void SetData(const PopupData& popupData) override;
  void OnCloseButtonClicked() override;

 private:
  void ShowRungs(const WinStreak& event, std::size_t reached, bool hasNewRank);

  Busy faster_;
  Handle<Animator> catAnimator_;
  std::vector<Handle<Animator>> orbsAnimators_;
  std::vector<Handle<ParticleSystem>> catItemsParticles_;  // of each orb that burns
  std::vector<Handle<UiImage>> cards_;                     // what each rung brings
  Color lockColor_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
};

}  // namespace Quorvel
