#include "standins/TriggerManager.h"

#include "core/services/Localization.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "standins/EventManager.h"
#include "standins/ReferralHelper.h"

namespace Quorvel {

void TriggerManager::ShowShopPopup(PopupShopReason, std::function<void()> afterAction, bool, bool,
                                   const Level::GameState*) {
  const auto message = std::make_shared<MessageData>();
  message->headerText = Translate("shop_closed_header");
  message->messageText = Translate("shop_closed_message");
  message->AfterAction = std::move(afterAction);
  PopupManager::Instance().ShowPopup<PopupMessage>(message);
}

COMPONENT(TriggerManager, Component)
COMPONENT(EventManager, Component)
COMPONENT(ReferralHelper, Component)

}  // namespace Quorvel
