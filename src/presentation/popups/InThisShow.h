#pragma once

#include "presentation/popups/PopupBase.h"

namespace Quorvel {

// For answers that may come when the popup has closed, or shows something else: they do nothing then.
template <std::derived_from<PopupBase> T, class F>
auto InThisShow(T& popup, F answer) {
  return [self = Handle<T>(&popup), show = popup.ShowNumber(),
          answer = std::move(answer)](const auto&... arguments) {
    if (self && self->IsOpen() && self->ShowNumber() == show) answer(arguments...);
  };
}

}  // namespace Quorvel
