// What PopupManager shows of its own accord: errors, the wait for a level, and the answer to the back key.
#include "core/services/Localization.h"
#include "engine/input/InputSystem.h"
#include "framework/DataFramework.h"
#include "player/device/ScreenObserver.h"
#include "presentation/levels/DynamicContentManager.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {
namespace {

constexpr std::string_view ProcessingLevelsHeaderLocTag = "levels_processingHeader";
constexpr std::string_view ProcessingLevelsLocTag = "levels_processing";
constexpr std::string_view ExitHeaderLocTag = "pu_exitGame_Header";
constexpr std::string_view ExitMessageLocTag = "pu_exitGame_Message";
constexpr std::string_view ServerUnreachableTitleLocTag = "generic_server_unreachable_title";
constexpr std::string_view PurchaseFailLocTag = "shop_purchase_fail_header";
constexpr std::string_view PurchaseFailMessageLocTag = "shop_purchase_fail_message";

constexpr int backKeyPriority = 100;

// The message has no buttons, so it goes however the wait ends. What lies above it stays: the player answers
// that himself.
Routine ShowThatItComes(int levelIndex) {
  auto data = std::make_shared<MessageData>();
  data->headerText = Translate(ProcessingLevelsHeaderLocTag);
  data->messageText = Translate(ProcessingLevelsLocTag);
  data->buttonText = "";
  const Handle<PopupBase> message(PopupManager::Instance().ShowPopup<PopupMessage>(data));
  const Busy shown([message, show = message ? message->ShowNumber() : 0] {
    if (PopupManager::IsNull()) return;
    if (message && message->ShowNumber() == show) message->OnCloseButtonClicked();
  });
  co_yield Commands::WaitWhile([levelIndex] {
    auto* content = Engine::Current().FindFirst<DynamicContentManager>();
    return content && content->Levels().IsConverting() && !content->Levels().PeekLvl(levelIndex);
  });
}

}  // namespace

PopupError* PopupManager::ShowServerUnreachablePU(int errorCode) {
  return ShowServerUnreachablePU(ComposedErrorCode(LambdaErrorType::Error, errorCode));
}

PopupError* PopupManager::ShowServerUnreachablePU(const std::optional<ComposedErrorCode>& errorCode,
                                                  std::function<void()> afterAction) {
  auto data = std::make_shared<ErrorData>();
  data->headerText = Translate(ServerUnreachableTitleLocTag);
  data->messageText = errorCode ? errorCode->Localize(true) : "";
  data->AfterAction = std::move(afterAction);
  return ShowPopup<PopupError>(data);
}

PopupError* PopupManager::ShowPurchaseUnavailabilityPU() {
  auto data = std::make_shared<ErrorData>();
  data->headerText = Translate(PurchaseFailLocTag);
  data->messageText = Translate(PurchaseFailMessageLocTag);
  return ShowPopup<PopupError>(data);
}

CommandDelegate PopupManager::WaitForLevel(int levelIndex) { return ShowThatItComes(levelIndex); }

void PopupManager::OnEnabled() {
  backKey_ = GetEngine().System<InputSystem>().ListenToBack(backKeyPriority,
                                                            [this] { return !OnGoogleBackButtonPressed(); });
}

void PopupManager::CloseCurrentPopup() {
  PopupBase* popup = GetCurrentPopup();
  if (popup && popup->IsActiveAndEnabled() && popup->IsClosable()) popup->OnCloseButtonClicked();
}

bool PopupManager::OnGoogleBackButtonPressed() {
  // What a spinner covers can't be read, and closing may be a yes.
  if (DataFramework::IsNotNull() && DataFramework::Instance()->ShowSpinner()) return false;
  const std::string scene = DataFramework::IsNotNull()
                                ? DataFramework::Instance()->ScreenObserver().CurrentSceneName()
                                : GetEngine().ActiveScene();
  const bool isInGame = scene == "Game";
  if (FTUEManager::Running() && !FTUEManager::Instance().IsPaused()) {
    FTUEManager& tutorials = FTUEManager::Instance();
    if (tutorials.IsWaitingForPopupClick()) {
      tutorials.PassPopupWaitByBackButton();
    } else if (!isInGame && tutorials.IsWaitingOnSingleInterceptor()) {
      tutorials.PassSingleInterceptor();
    } else if (!tutorials.IsGameBlocked() && GetCurrentPopup()) {
      CloseCurrentPopup();
    } else if (isInGame && inputHandler_ && !tutorials.IsWaitingForInterception()) {
      inputHandler_->OnQuitButtonClicked();
    } else {
      return true;
    }
    return false;
  }
  if (GetCurrentPopup()) {
    CloseCurrentPopup();
  } else if (std::ranges::any_of(shows_, [](const ShowPointer& show) { return show->At == Stage::Hiding; })) {
    // Quick presses would lay the next question over the last one.
  } else if (scene == "Menu" || scene == "Title") {
    auto data = std::make_shared<YesNoData>();
    data->headerText = Translate(ExitHeaderLocTag);
    data->messageText = Translate(ExitMessageLocTag);
    data->yesButtonAction = [&engine = GetEngine()] { engine.Quit(); };
    ShowPopup<PopupYesNo>(data);
  } else if (isInGame && inputHandler_) {
    inputHandler_->OnQuitButtonClicked();
  } else {
    return true;
  }
  return false;
}

}  // namespace Quorvel
