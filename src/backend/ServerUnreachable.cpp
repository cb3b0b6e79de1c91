#include "backend/ServerUnreachable.h"

#include "presentation/popups/PopupManager.h"

namespace Quorvel {

PopupError* ShowServerUnreachablePU(const ComposedErrorCode& errorCode, std::function<void()> afterAction) {
  return PopupManager::Instance().ShowServerUnreachablePU(errorCode, std::move(afterAction));
}

}  // namespace Quorvel
