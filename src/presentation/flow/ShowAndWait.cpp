#include "presentation/flow/ShowAndWait.h"

namespace Quorvel {
namespace {

Routine Show(const ClassInfo& popupClass, PopupData data, Answer<PopupEnd> end) {
  while (PopupManager::Instance().IsShowPending()) co_yield nullptr;
  PopupManager::Instance().ShowPopup(popupClass, std::move(data), false, end);
  while (!end.HasCome()) co_yield nullptr;
}

}  // namespace

CommandDelegate ShowAndWait(const ClassInfo& popupClass, PopupData data, Answer<PopupEnd> end) {
  return Show(popupClass, std::move(data), std::move(end));
}

}  // namespace Quorvel
