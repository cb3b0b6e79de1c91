#pragma once

#include "presentation/popups/MessagePopups.h"

namespace Quorvel {

class Label;

struct SignInPanelData : PopupBaseData {
  std::function<void()> onSignedInCallback;
};

class PopupSignInConfirmation : public PopupYesNo {
  COMPONENT_BODY(PopupSignInConfirmation)
 public:
  // Whoever asks it adds what yes does.
  static std::shared_ptr<YesNoData> QuestionFor(std::string_view providerTerm);
};

// Lets the player link the progress to an account elsewhere. The panel takes no taps from the choice of an
// account until the sign-in has ended; success closes it.
class PopupSignInPanel : public PopupBase {
  COMPONENT_BODY(PopupSignInPanel)
 public:
  static constexpr float ThreeButtonsHeight = 1150, TwoButtonsHeight = 980;
  static constexpr double LongestSilence = 30;  // seconds, while the game runs

  void SetData(const PopupData& popupData) override;
  void OnFacebookButtonClicked();
  void OnGoogleButtonClicked();
  void OnSignInWithAppleButtonClicked();

 private:
  using Action = std::function<void()>;

  // Runs the action when the player confirms.
  void GetConfirmation(Action onSuccess, std::string_view providerTerm);
  void SetInteractive(bool isInteractive);
  // A provider that keeps silent doesn't keep the panel; its late answer still counts.
  Routine EndSilence();
  void OnSuccessfulSignIn();
  void ShowError(std::string message);
  void ShowNoNetwork();

  Handle<UiRect> contentPanel_;
  Handle<SceneObject> facebookButton_, googleButton_, signInWithAppleButton_;
  Handle<Label> signInWithAppleText_;
};

// The same, shown of its own accord to players who keep their progress on one device only.
class PopupProgressReminderPanel : public PopupSignInPanel {
  COMPONENT_BODY(PopupProgressReminderPanel)
};

}  // namespace Quorvel
