#include "view/helpers/AnimHolder.h"

namespace Quorvel {

COMPONENT(AnimHolder, Component, FIELDS(animator_, item_))

void AnimHolder::OnWake() {
  Assert::IsNotNull(animator_, "animator != null");
  Assert::IsNotNull(item_, "item != null");
}

}  // namespace Quorvel
