#pragma once

#include "engine/animation/Animator.h"
#include "engine/assets/AddressSystem.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiImage.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

struct AnalyticsInitialLoadData;

// The first screen: starts everything the game needs while its bar fills, then offers Play. Whatever lies
// outside the program has some seconds to answer; the start goes on without it.
class TitleScreen : public Component {
  COMPONENT_BODY(TitleScreen)
 public:
  static constexpr const char* ExitHeaderLocTag = "levels_error_header";
  static constexpr const char* ExitMessageLocTag = "levels_error";
  static constexpr const char* RetryLocTag = "pu_endgame_retry";
  static constexpr const char* QuitLocTag = "pu_endgame_exit";

  void OnPlayButtonClicked();
  void OnSaveProgressButtonClicked();        // signs in somewhere, then goes on as Play does
  bool IsReady() const { return isReady_; }  // Play takes taps

 protected:
  void OnWake() override;
  void OnStart() override;

 private:
  Routine Load();
  Routine LoadMenu();
  Routine WaitForConfig(double seconds);
  Routine WaitForSync(double seconds);
  Routine WaitForLevels(double seconds);
  Routine WaitForLevelCreation();
  Routine AskToRetry();
  Routine WaitForContent(AssetOperation content);
  Routine StartFirstLevel(std::shared_ptr<AnalyticsInitialLoadData> load);
  Routine FadeInLoadingBar();
  Routine FadeOutLoadingBar();
  Routine FadeInButtons();
  static Routine SwitchToMenuScene(Handle<TitleScreen> title, bool onFirstLevelFTUE);
  void ShowTip();
  void Fill(double amount) { loadingBarFillImage_->SetFillAmount(static_cast<float>(amount)); }

  Handle<CanvasGroup> titleCanvasGroup_, loadingBarCanvasGroup_;
  Handle<SceneObject> loadingBarGO_;
  Handle<UiImage> loadingBarFillImage_, blackScreen_;
  Handle<Button> playButton_, saveProgressButton_;
  Handle<Animator> titleAnimator_;
  Handle<Label> tipText_;
  bool isReady_ = false, isLeaving_ = false;
};

}  // namespace Quorvel
