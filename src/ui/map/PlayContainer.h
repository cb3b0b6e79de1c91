#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiImage.h"
#include "ui/map/FreezableContainer.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

enum class DownloadDependencyState;

// The Play button of the map: says which level is next and what it costs, takes the fee and starts it.
class PlayContainer : public FreezableContainer {
  COMPONENT_BODY(PlayContainer)
 public:
  static constexpr const char* CrownRunLevelLocTag = "play_level_master";
  static constexpr const char* LevelLocTag = "play_level";
  static constexpr const char* LevelFreeLocTag = "play_free";
  static constexpr const char* CrownRunWarningLocTag = "championsLeague_enterWarning";
  static constexpr const char* IdleLevelTrigger = "Idle";
  static constexpr int AlreadyGettingConfigTimeout = 300;  // frames

  RunnableOrderId OrderId() const override { return RunnableOrderId::PlayContainer; }
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;
  void UpdateContent() override;
  void UpdateLevel();  // the clips call it when the number turns
  void UpdateCosts();
  UiButton& PlayButton() const { return *playButton_; }
  // Lets it take taps while the page around it doesn't. The action runs first, at the next tap.
  void ActivatePlayButton(bool isActive, std::function<void()> action);

 protected:
  void OnWake() override;
  void OnStart() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  int GetCurrentGoldCosts() const;
  void OnPlayButton();
  void OnDownloadState(DownloadDependencyState state);
  void GoOn();
  Routine WaitForNewWorlds();
  void PayAndStart();
  void Pay(int freePlays, int gold, int costs);

  Handle<Animator> playButtonAnimator_;
  Handle<UiButton> playButton_;
  Handle<Label> levelText_, costText_;
  Handle<UiImage> playButtonImage_, glowImage_;
  SpriteRef easyLevelSprite_, hardLevelSprite_, easyGlowSprite_, hardGlowSprite_;
  Handle<SceneObject> easyLevelBackground_, hardLevelBackground_;
  Handle<CanvasGroup> playButtonCanvasGroup_;

  // One way into a level at a time: a second tap must not pay again.
  bool isEntering_ = false;
  bool gotIntoLevelOnceAfterLevelSwitch_ = true;
  std::function<void()> afterAction_;
  Subscription click_, freePlaysChanged_;
};

}  // namespace Quorvel
