#include "level/SettingsUI.h"

#include "commands/ColorTweens.h"
#include "commands/Commands.h"
#include "commands/ObjectRefs.h"
#include "commands/TransformTweens.h"
#include "engine/Engine.h"
#include "meta/account/PopupSettings.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(SettingsUI, Component,
          FIELDS(canvasPanel_, buttonsContainer_, settingsButton_, screenFadingObject_, fadeEffect_,
                 uiBlockingScreenButton_, uiBlockingScreenCG_, scaleTime_, scaleDelay_, fadeTime_),
          METHODS(OnSettingsButtonClicked, OnBackgroundClicked))
COMPONENT(SettingsButton, Component, FIELDS(), METHODS(OnClick))

const std::vector<Handle<UiButton>>& SettingsUI::Buttons() {
  if (buttons_.empty()) {
    for (UiButton* button : buttonsContainer_->AllBelow<UiButton>(true)) {
      if (button != settingsButton_.Get()) buttons_.emplace_back(button);
    }
  }
  return buttons_;
}

void SettingsUI::SetIsOpen(bool isOpen) {
  isOpen_ = isOpen;
  const glm::vec2 hidden{fadeEffect_->Size().x, 0};
  if (isOpen) {
    FTUEManager::Instance().PauseCurrentFTUE();
    for (const auto& button : Buttons()) {
      button->Object().SetLocalScale(glm::vec3(0));
      button->Object().SetActive(true);
    }
    fadeEffect_->SetAnchoredPosition(hidden);
    uiBlockingScreenCG_->SetAlpha(0);
    screenFadingObject_->SetActive(true);
  }
  canvasPanel_->SetFree(isOpen);

  std::vector<Handle<UiButton>> order = Buttons();
  if (!isOpen) std::ranges::reverse(order);
  const CommandEase ease = isOpen ? Ease::OutElastic() : Ease::InBack();
  CommandList motions{Commands::ChangeTo(ToAnchorRef(fadeEffect_), isOpen ? glm::vec2(0) : hidden, fadeTime_,
                                         Ease::InOutSin()),
                      Commands::AlphaTo(uiBlockingScreenCG_, isOpen ? 1 : 0, fadeTime_, Ease::InOutSin())};
  if (!order.empty()) {
    motions.push_back(Commands::ForEachParallelWithDelay(
        order,
        [&](const Handle<UiButton>& button) {
          return Commands::ScaleTo(button->Object(), isOpen ? 1 : 0, scaleTime_, ease);
        },
        scaleDelay_));
  }
  animationQueue_ = std::make_unique<CommandQueue>();
  animationQueue_->Enqueue(Commands::Parallel(std::move(motions)));
  if (isOpen) return;
  animationQueue_->Enqueue(Commands::Do([this] {
    Fold();
    FTUEManager::Instance().UnpauseCurrentFTUE();
  }));
}

void SettingsUI::Fold() {
  for (const auto& button : Buttons()) button->Object().SetActive(false);
  screenFadingObject_->SetActive(false);
}

void SettingsUI::Reset() {
  animationQueue_.reset();
  Object().SetLocalPosition(glm::vec3(0));
  isOpen_ = false;
  canvasPanel_->SetFree(false);
  Fold();
}

void SettingsUI::OnFrame() {
  if (animationQueue_ && animationQueue_->Update(GetEngine().DeltaTime())) animationQueue_.reset();
}

void SettingsButton::OnClick() { PopupManager::Instance().ShowPopup<PopupSettings>(); }

}  // namespace Quorvel
