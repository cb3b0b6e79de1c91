#include "commands/time/Skip.h"

#include "commands/extension/SceneObjectExtension.h"
#include "core/Assert.h"

namespace Quorvel {

COMPONENT(Skip, Component, FIELDS(skipButton_))

void Skip::OnWake() {
  Assert::IsNotNull(skipButton_, "skipButton != null");
  ShowButton(false);
  Init();
}

void Skip::ShowButton(bool isShown) {
  if (skipButton_) Extension::SetActiveState(skipButton_->Object(), isShown);
}

}  // namespace Quorvel
