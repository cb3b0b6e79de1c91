#include "commands/Commands.h"
#include "commands/time/ClockManager.h"
#include "debug/gallery/Gallery.h"
#include "engine/Engine.h"
#include "engine/render/Camera.h"

namespace Quorvel {

COMPONENT(TimeSamples, Component, FIELDS(clocks_, pond_, path_, caption_, timeSkip_, animationSkip_))

void TimeSamples::OnWake() { clocks_->SetLayer("Mirrored", true); }

void TimeSamples::OnEnabled() {
  settings_.emplace(*this);
  facts_.emplace(*this);
  for (const auto& clock : clocks_->Children()) Object().Get<ClockManager>()->Register(clock->Find("hand"));
  StartRoutine(Walk());
}

void TimeSamples::OnDisabled() {
  for (const auto& clock : clocks_->Children()) Object().Get<ClockManager>()->Deregister(clock->Find("hand"));
  timeSkip_->RestoreDefaultSpeed(true);
  settings_.reset();
  facts_.reset();
}

// The pond shows the part of the picture where the clocks are.
void TimeSamples::OnFrame() {
  const Camera* camera = Camera::Main(GetEngine());
  if (!camera) return;
  const auto corners = UiRect::Of(*clocks_)->WorldCorners();
  const glm::vec2 from = camera->WorldToViewport(corners[0]), to = camera->WorldToViewport(corners[2]);
  pond_->SetUvRect({from.x, from.y, to.x - from.x, to.y - from.y});
}

Routine TimeSamples::Walk() {
  for (bool maySkip = false;; maySkip = !maySkip) {
    isSkipped_ = false;
    caption_->SetText(maySkip ? "A walk that may be skipped" : "A walk that may be faster");
    if (maySkip) {
      animationSkip_->AllowSkip(SkipType::LevelEnd, [this] { isSkipped_ = true; });
    } else {
      timeSkip_->AllowTimeSkip(SkipType::LevelEnd, false);
    }
    co_yield Commands::Require([this] { return !isSkipped_; },
                               [this] {
                                 return Commands::Duration(
                                     [this](double part) { path_->SetFillAmount(static_cast<float>(part)); },
                                     6);
                               });
    path_->SetFillAmount(1);
    timeSkip_->RestoreDefaultSpeed(true);
    animationSkip_->DisableButton();
    co_yield Commands::WaitForSeconds(1);
  }
}

}  // namespace Quorvel
