#include "ui/widgets/ButtonScaleEffect.h"

#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"

namespace Quorvel {

COMPONENT(ButtonScaleEffect, Component,
          FIELDS(effectTransform_, scaleFactor_, bounceBackDuration_, bounceBackAmplitude_,
                 bounceBackPeriod_))

void ButtonScaleEffect::OnWake() {
  if (hasCustomValues_) return;
  Assert::IsTrue(effectTransform_.Get() != &Object(),
                 "Scale effect cannot be applied to button transform. Select child or sibling (NOT parent)");
  selectable_ = Object().Get<UiControl>();
  Assert::IsNotNull(selectable_, "selectable != null");
  if (effectTransform_) baseScale_ = effectTransform_->LocalScale();
  bounceBackAmplitude_ /= scaleFactor_ * scaleFactor_;
}

void ButtonScaleEffect::SetValuesFrom(const ButtonScaleEffect& other) {
  effectTransform_ = other.effectTransform_;
  selectable_ = other.selectable_;
  baseScale_ = other.baseScale_;
  scaleFactor_ = other.scaleFactor_;
  bounceBackAmplitude_ = other.bounceBackAmplitude_;
  hasCustomValues_ = true;
}

void ButtonScaleEffect::SetOverrideTarget(SceneObject* target) {
  StopRoutines();
  overrideTrans_ = target;
}

void ButtonScaleEffect::Run(CommandDelegate command) {
  StopRoutines();
  Commands::RunOn(std::move(command), *this);
}

void ButtonScaleEffect::Shrink() {
  SceneObject* target = overrideTrans_ ? overrideTrans_.Get() : effectTransform_.Get();
  if (!target || !selectable_ || !selectable_->IsInteractable()) return;
  Run(Commands::ScaleTo(*target, baseScale_ * scaleFactor_, 0.1, Ease::OutSin()));
}

void ButtonScaleEffect::SpringBack() {
  SceneObject* target = overrideTrans_ ? overrideTrans_.Get() : effectTransform_.Get();
  if (!target) return;
  Run(Commands::ScaleTo(*target, baseScale_, bounceBackDuration_,
                        Ease::OutEase(Ease::Elastic(bounceBackAmplitude_, bounceBackPeriod_))));
}

void ButtonScaleEffect::OnPointerDown(const PointerEvent&) { Shrink(); }
void ButtonScaleEffect::OnPointerUp(const PointerEvent& event) {
  if (IsPressed(event)) SpringBack();
}
void ButtonScaleEffect::OnPointerEnter(const PointerEvent& event) {
  if (IsPressed(event)) Shrink();
}
void ButtonScaleEffect::OnPointerExit(const PointerEvent& event) {
  if (IsPressed(event)) SpringBack();
}

void ButtonScaleEffect::OnDisabled() {
  StopRoutines();
  if (effectTransform_) effectTransform_->SetLocalScale(baseScale_);
}

}  // namespace Quorvel
