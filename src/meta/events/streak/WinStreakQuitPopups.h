#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

// What to do when the player stays, and when he leaves the level. Exactly one of them is called.
struct WinStreakReallyQuitPopupData : PopupBaseData {
  std::function<void()> continueAction, quitAction;
};

// Asks before a level is left that would cost rungs of a streak: its figure shows what happens then.
class PopupWinStreakReallyQuitBase : public PopupOf<WinStreakReallyQuitPopupData> {
  COMPONENT_BODY(PopupWinStreakReallyQuitBase)
 public:
  static constexpr const char* QuitTrigger = "Quit";
  void OnContinueButtonClicked();
  virtual void OnQuitButtonClicked();
  void OnCloseButtonClicked() override;  // stays in the level
  virtual void OnHurried();              // who leaves needn't watch all of it

 protected:
  void Fill(const WinStreakReallyQuitPopupData& data) override;
  Animator& Character() const { return *characterAnimator_; }
  double dropAnimTime_ = 2.5;  // until the figure has shown it

 private:
  void ToggleButtons(bool areOn);
  void Leave();

  Handle<Animator> characterAnimator_;
  Handle<UiButton> continueButton_, quitButton_;
  Handle<SceneObject> hurry_;  // takes taps while the figure shows it
  std::function<void()> continueAction_, quitAction_;
};

class PopupWinStreakJugglingReallyQuit : public PopupWinStreakReallyQuitBase {
  COMPONENT_BODY(PopupWinStreakJugglingReallyQuit)
 protected:
  void Fill(const WinStreakReallyQuitPopupData& data) override;

 private:
  std::vector<Handle<SceneObject>> orbs_;
};

class PopupWinStreakFlyHighReallyQuit : public PopupWinStreakReallyQuitBase {
  COMPONENT_BODY(PopupWinStreakFlyHighReallyQuit)
 public:
  static constexpr const char* CloudsBackLocTag = "flying_event_giveupSubtitle";
  void OnQuitButtonClicked() override;
  void OnHurried() override;
  void OnFadedOut() override;

 protected:
  void Fill(const WinStreakReallyQuitPopupData& data) override;

 private:
  Handle<Label> cloudsBackText_;
};

// The question of the streak that runs; false, and nothing shows, while none does.
bool AskBeforeQuit(std::function<void()> continueAction, std::function<void()> quitAction);

}  // namespace Quorvel
