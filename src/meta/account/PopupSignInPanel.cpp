#include "meta/account/PopupSignInPanel.h"

#include "backend/logins/AppleSignInHelper.h"
#include "backend/logins/FBHandler.h"
#include "backend/logins/GoogleSignInHelper.h"
#include "backend/ServerUnreachable.h"
#include "core/Assert.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/Engine.h"
#include "engine/text/Label.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/flow/WaitFor.h"
#include "presentation/popups/InThisShow.h"
#include "presentation/texts/FontsFallbackManager.h"

namespace Quorvel {

COMPONENT(PopupSignInConfirmation, PopupYesNo)
COMPONENT(PopupSignInPanel, PopupBase,
          FIELDS(contentPanel_, facebookButton_, googleButton_, signInWithAppleButton_, signInWithAppleText_),
          METHODS(OnFacebookButtonClicked, OnGoogleButtonClicked, OnSignInWithAppleButtonClicked))
COMPONENT(PopupProgressReminderPanel, PopupSignInPanel)

namespace {

template <class T>
T* Login() {
  return Engine::Current().FindFirst<T>(true);
}

template <class T>
bool IsOffered() {
  const T* login = Login<T>();
  return login && login->IsSupported();
}

}  // namespace

std::shared_ptr<YesNoData> PopupSignInConfirmation::QuestionFor(std::string_view providerTerm) {
  auto question = std::make_shared<YesNoData>();
  question->headerText = Translate("title_progressServices_title");
  question->messageText = Extension::FormatWith(Translate("pu_sync_provider"), Translate(providerTerm));
  question->yesButtonText = Translate("button_continue");
  question->noButtonText = Translate("button_cancel");
  return question;
}

void PopupSignInPanel::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  Assert::IsNotNull(DataAs<SignInPanelData>(), "data != null");
  const bool hasApple = IsOffered<AppleSignInHelper>(), hasGoogle = IsOffered<GoogleSignInHelper>();
  signInWithAppleButton_->SetActive(hasApple);
  if (hasApple) signInWithAppleText_->SetText(InSystemFont(Translate("sync_apple")));
  googleButton_->SetActive(hasGoogle);
  glm::vec2 size = contentPanel_->SizeDelta();
  size.y = hasApple && hasGoogle ? ThreeButtonsHeight : TwoButtonsHeight;
  contentPanel_->SetSizeDelta(size);
  SetInteractive(true);
}

void PopupSignInPanel::SetInteractive(bool isInteractive) {
  if (CanvasGroup* group = PopupCanvasGroup()) group->SetInteractable(isInteractive);
}

void PopupSignInPanel::GetConfirmation(Action onSuccess, std::string_view providerTerm) {
  const auto isConfirmed = std::make_shared<bool>(false);
  const auto question = PopupSignInConfirmation::QuestionFor(providerTerm);
  question->yesButtonAction = [isConfirmed] { *isConfirmed = true; };
  SetInteractive(false);
  const auto decide = InThisShow(*this, [this, isConfirmed, onSuccess = std::move(onSuccess)] {
    if (!*isConfirmed) return SetInteractive(true);  // also when the question could not be shown
    StartRoutine(EndSilence());
    onSuccess();
  });
  const auto flow = [](std::shared_ptr<YesNoData> data, Action then) -> Routine {
    co_yield ShowAndWait<PopupSignInConfirmation>(data);
    co_yield Commands::Do(then);
  };
  PopupManager::Instance().Run(flow(question, decide));
}

Routine PopupSignInPanel::EndSilence() {
  co_yield WaitFor([this] { return PopupCanvasGroup()->Interactable(); }, LongestSilence);
  SetInteractive(true);
}

void PopupSignInPanel::OnSuccessfulSignIn() {
  SetInteractive(true);
  const auto* data = DataAs<SignInPanelData>();
  const Action callback = data ? data->onSignedInCallback : nullptr;
  OnCloseButtonClicked();
  if (callback) callback();
}

void PopupSignInPanel::ShowError(std::string message) {
  auto error = std::make_shared<ErrorData>();
  error->messageText = std::move(message);
  PopupManager::Instance().ShowPopup<PopupError>(error);
  SetInteractive(true);
}

void PopupSignInPanel::ShowNoNetwork() {
  ShowServerUnreachablePU(ComposedErrorCode(ErrorCodes::internetIsUnreachable));
  SetInteractive(true);
}

void PopupSignInPanel::OnFacebookButtonClicked() {
  GetConfirmation(
      [this] {
        FBHandler* login = Login<FBHandler>();
        if (!login || !login->IsSupported()) return ShowError(Translate("sync_notOffered"));
        if (login->IsLoggedIn()) return OnSuccessfulSignIn();
        login->Login(InThisShow(*this, [this] { OnSuccessfulSignIn(); }),
                     InThisShow(*this, [this] { ShowNoNetwork(); }),
                     InThisShow(*this, [this] { SetInteractive(true); }));
      },
      "sync_facebook");
}

void PopupSignInPanel::OnGoogleButtonClicked() {
  GetConfirmation(
      [this] {
        GoogleSignInHelper* login = Login<GoogleSignInHelper>();
        if (!login) return SetInteractive(true);
        if (login->SignedIn()) return OnSuccessfulSignIn();
        const auto end = [this](SignInResult result) {
          switch (result) {
            case SignInResult::Success:
              return OnSuccessfulSignIn();
            case SignInResult::Error:
              return ShowError(Translate("pu_settings_google_login_failed"));
            case SignInResult::NetworkError:
              return ShowNoNetwork();
            case SignInResult::Cancelled:
              return SetInteractive(true);
          }
        };
        login->SignIn(InThisShow(*this, end), false);
      },
      "sync_google");
}

void PopupSignInPanel::OnSignInWithAppleButtonClicked() {
  GetConfirmation(
      [this] {
        AppleSignInHelper* login = Login<AppleSignInHelper>();
        if (!login) return SetInteractive(true);
        if (login->SignedIn()) return OnSuccessfulSignIn();
        login->SignIn(InThisShow(*this, [this] { OnSuccessfulSignIn(); }),
                      InThisShow(*this, [this](const std::string& error) { ShowError(error); }),
                      AppleLoginOptions::All);
      },
      "sync_apple");
}

}  // namespace Quorvel
