#include "backend/ServerUnreachable.h"

#include "core/services/Localization.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

PopupError* ShowServerUnreachablePU(const ComposedErrorCode& errorCode, std::function<void()> afterAction) {
  auto data = std::make_shared<ErrorData>();
  data->headerText = Translate(ComposedErrorCode::UnreachableShortDescriptionLocTag);
  data->messageText = errorCode.Localize(true);
  data->AfterAction = std::move(afterAction);
  return PopupManager::Instance().ShowPopup<PopupError>(data);
}

}  // namespace Quorvel
