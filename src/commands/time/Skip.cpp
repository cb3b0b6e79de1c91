#include "commands/time/Skip.h"

#include "commands/extension/SceneObjectExtension.h"

namespace Quorvel {

COMPONENT(Skip, Component, FIELDS(skipButton_))

void Skip::OnWake() {
  ShowButton(false);
  if (skipButton_) clicks_ = skipButton_->Clicked.Subscribe([this] { OnClicked(); });
}

void Skip::OnClicked() {
  const std::function<void()> action = skipAction_;  // it may drop itself
  if (action) action();
  DisableButton();
}

void Skip::ShowButton(bool isShown) {
  if (skipButton_) Extension::SetActiveState(skipButton_->Object(), isShown);
}

}  // namespace Quorvel
