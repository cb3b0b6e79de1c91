#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiImage.h"
#include "meta/microevents/ActiveMicroEventData.h"
#include "ui/map/FreezableContainer.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

class DiscountEffectView;
enum class DownloadDependencyState;

// The Play button of the map: says which level is next and what it costs, takes the fee and starts it. Where
// worlds are completed with stars there are no numbers, and the player may bet: for twice or three times the
// fee the level gives as many times the stars (PlayBoost.cpp).
class PlayContainer : public FreezableContainer {
  COMPONENT_BODY(PlayContainer)
 public:
  static constexpr const char* CrownRunLevelLocTag = "play_level_master";
  static constexpr const char* PlayLocTag = "title_play";
  static constexpr const char* LevelLocTag = "play_level";
  static constexpr const char* LevelFreeLocTag = "play_free";
  static constexpr const char* CrownRunWarningLocTag = "championsLeague_enterWarning";
  static constexpr const char* BoostLocTag = "play_boost";
  static constexpr const char* BoostNLocTag = "play_boostNx";
  static constexpr const char* BoostDefaultLocTag = "play_boost1x";
  static constexpr const char* FreeLocTag = "free_cost";
  static constexpr const char* LeftLocTag = "genericOffers_StockAmount";
  static constexpr const char* IdleLevelTrigger = "Idle";
  static constexpr int AlreadyGettingConfigTimeout = 300;  // frames

  RunnableOrderId OrderId() const override { return RunnableOrderId::PlayContainer; }
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;
  void UpdateContent() override;
  void UpdateLevel();  // the clips call it when the number turns
  void UpdateCosts();
  UiButton& PlayButton() const { return *playButton_; }
  UiButton& BoostButton() const { return *boostButton_; }
  // Lets it take taps while the page around it doesn't. The action runs first, at the next tap.
  void ActivatePlayButton(bool isActive, std::function<void()> action);

  // For a level that nobody could play.
  void GiveBackEntry();

  bool UseLevellessMode() const;
  bool CanShowBoost() const;
  int CurrentBoost() const { return currentBoost_; }
  void ActivateBoostButton();
  void OnBoostButton() { SwitchToast(!boostToast_->ActiveSelf()); }
  void OnBoostSelected(int index);
  bool CloseBets();  // false when their list is closed
  // Lifts it above what else lies on the page, except for the tutorials that point at it.
  void SetFtueState(bool isFtueActive) { canvas_->SetFree(!isFtueActive); }

 protected:
  void OnWake() override;
  void OnStart() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnFrame() override;

 private:
  int GetGoldCost() const;          // without a discount
  int GetCurrentGoldCosts() const;  // to pay now
  int GoldToPay() const;            // for the bet, beside free plays
  bool EndCosts();                  // true if the price on Play has changed
  bool LevelMicroEventActive() const;
  ActiveMicroEvents EntryDiscounts() const;
  void ShowLevelCosts(int freePlays);
  void UpdateBoosts();
  void ShowLevellessCosts(int freePlays);
  void SwitchToast(bool isShown);
  void OnPlayButton();
  Routine LetPopupCome();
  void Enter();
  void OnDownloadState(DownloadDependencyState state);
  void GoOn();
  Routine EnterCrownRun();
  Routine WaitForNewWorlds();
  void PayAndStart();
  void Pay(int freePlays, int gold, int costs);
  void TryLoadCardBack();

  Handle<Animator> playButtonAnimator_;
  Handle<UiButton> playButton_;
  Handle<Label> levelText_, costText_;
  Handle<UiImage> playButtonImage_, glowImage_;
  SpriteRef easyLevelSprite_, hardLevelSprite_, easyGlowSprite_, hardGlowSprite_;
  Handle<SceneObject> easyLevelBackground_, hardLevelBackground_;
  Handle<CanvasGroup> playButtonCanvasGroup_;
  Handle<Canvas> canvas_;
  Handle<SceneObject> levelLook_, levellessLook_;
  Handle<DiscountEffectView> levelEffectView_, levellessEffectView_, levellessLeftPriceOfferText_;
  Handle<Label> levelCostOfferedText_, levellessCostOfferedText_, levellessCostText_, boostText_;
  Handle<SceneObject> boost_, boostToast_;
  Handle<UiButton> boostButton_;
  Handle<UiImage> boostButtonImage_;
  std::vector<Handle<UiButton>> boostButtons_;  // of the toast, one for each bet
  std::vector<SpriteRef> boostButtonSprites_;

  // One way into a level at a time: a second tap must not pay again.
  bool isEntering_ = false;
  bool gotIntoLevelOnceAfterLevelSwitch_ = true;
  std::function<void()> afterAction_;
  int currentBoost_ = 1;
  int tappedGold_ = 0;  // what Play took as he tapped it
  struct Entry {
    int FreePlays = 0, Gold = 0;
    double Spendings = 0;
  };
  Entry lastEntry_;            // as it was paid, until it is given back
  std::int64_t costsEnd_ = 0;  // from then on the fee is another one; UTC milliseconds, 0 for never
  RoutineHandle toastMotion_;
  std::vector<Subscription> clicks_;
  SpriteRef loadedCardBack_;  // of the season, for the next level
  Subscription freePlaysChanged_, holdChanged_, microEvents_, themeChanged_, catalogUpdated_,
      crownRunEntered_;
};

}  // namespace Quorvel
