#include "ui/map/BasePage.h"

namespace Quorvel {

COMPONENT(BasePage, ResizableBehaviour, FIELDS((sizeRectTransform_, MayBeUnbound)))

void BasePage::Resize() {
  if (sizeRectTransform_) Rect().SetSizeDelta(sizeRectTransform_->Size());
}

}  // namespace Quorvel
