/*
 * Stands a cloud over part of the board, lets it roll in and has it blown away. OnWake keeps the
 * particle lifetimes that ShowClouds later scales, and Init sets place and size. ShowClouds fits
 * the particles to the tap area and runs the arrival as one queue with the animator off;
 * HideClouds turns the animator on again and frees the taps at once, while the clip has yet to
 * play.
 */
#include "view/effects/WindCloudView.h"

#include "commands/ColorTweens.h"
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"

namespace Quorvel::View {

COMPONENT(WindCloudView, Component,
          FIELDS(cloud_, blockedArea_, windAnimator_, startCloudsParticles_, mainAreaCloudParticles_,
                 mainFrameCloudParticles_))

void WindCloudView::OnWake() {
  areaLifetime_ = mainAreaCloudParticles_->Lifetime;
  frameLifetime_ = mainFrameCloudParticles_->Lifetime;
}

void WindCloudView::Init(const WindCardDefinition::CloudDefinition& cloud) {
  const auto& view = cloud.View;
  Object().SetLocalPosition(
      {static_cast<float>(view.PosX), static_cast<float>(view.PosY), Object().LocalPosition().z});
  // This multiplies the scale the cloud already has, so a second Init would add to the first: a
  // factor of 2 given twice makes 4.
  cloud_->Object().SetLocalScale(cloud_->Object().LocalScale() * glm::vec3(static_cast<float>(view.ScaleX),
                                                                           static_cast<float>(view.ScaleY),
                                                                           1));
}

glm::vec2 WindCloudView::AreaScale() const {
  const SceneObject* board = Object().Parent();
  // An area with a world scale of 600 by 400 on a board scaled by 2 measures 3 by 2. Dividing by
  // the board's scale keeps the particle rates the same at any board size.
  return glm::vec2(blockedArea_->Object().Scale()) * 0.01f / (board ? board->Scale().x : 1);
}

void WindCloudView::FitParticles() {
  const glm::vec2 scale = AreaScale();
  startCloudsParticles_->Shape.Size = {scale.x, 1, 1};
  // The rates follow the size, so that large and small clouds look equally dense. For an area of 3
  // by 2 the sweep gets 30, the area 24 (by surface) and the frame 40 (by width plus height).
  startCloudsParticles_->RateOverDistance = startCloudsParticles_->RateOverTime = scale.x * 25 * 0.4f;
  mainAreaCloudParticles_->Shape.Size = mainFrameCloudParticles_->Shape.Size = {scale, 1};
  mainAreaCloudParticles_->RateOverTime = scale.x * scale.y * 4;
  mainFrameCloudParticles_->RateOverTime = (scale.x + scale.y) * 8;
}

void WindCloudView::ShowClouds() {
  windAnimator_->WriteDefaultValues();
  windAnimator_->SetEnabled(false);
  blockedArea_->SetEnabled(true);
  FitParticles();

  const auto [centre, halfSize] = blockedArea_->WorldBounds();
  // The sweep starts and ends slightly inside the area: with a half height of 2 it runs from 1.9
  // above the centre to 1.9 below.
  const glm::vec3 reach(0, 0.95f * halfSize.y, 0);
  const Handle<ParticleSystem> sweep = startCloudsParticles_;
  const Handle<SceneObject> holder = sweep->Object().Parent();
  holder->SetPosition(centre + reach);

  // Long lives at first fill the area quickly.
  auto multiplier = std::make_shared<float>(0);
  // The tweens read and write one multiplier, which is shared because they outlive this call. Each
  // write scales the lifetimes kept by OnWake, not the current ones, so the steps do not build up
  // on each other.
  const Ref<float> lifetime([multiplier] { return *multiplier; },
                            [=, this](const float& value) {
                              *multiplier = value;
                              if (mainAreaCloudParticles_)
                                mainAreaCloudParticles_->Lifetime = areaLifetime_ * value;
                              if (mainFrameCloudParticles_)
                                mainFrameCloudParticles_->Lifetime = frameLifetime_ * value;
                            });
  lifetime.SetValue(0);

  const auto emit = [sweep](bool emits) {
    return Commands::Do([=] {
      if (sweep) sweep->Emits = emits;
    });
  };
  cloud_->SetAlpha(0);
  auto queue = std::make_shared<CommandQueue>();
  // The four parts start together. The cloud fades in from 0.3 s to 1.1 s, and the sweep takes 1
  // s, then leaves its last particles 2 s before its holder is switched off. The lifetimes rise to
  // four times their normal value and are back to normal after 1 s.
  queue->Enqueue(Commands::Parallel(
      Commands::Sequence(Commands::WaitForSeconds(0.3), Commands::AlphaTo(cloud_, 1, 0.8)),
      Commands::Sequence(emit(true), Commands::SetActive(holder, true),
                         Commands::MoveTo(holder, centre - reach, 1), emit(false),
                         Commands::WaitForSeconds(2), Commands::SetActive(holder, false)),
      Commands::Sequence(Commands::ChangeTo(lifetime, 4, 0.25), Commands::ChangeTo(lifetime, 1, 0.75)),
      Commands::Sequence(Commands::WaitForSeconds(0.5),
                         Commands::SetActive(&mainAreaCloudParticles_->Object(), true))));
  arrival_.Stop();  // blown away and taken back while they still came
  arrival_ = RunOn(queue, *this);
}

void WindCloudView::HideClouds() {
  blockedArea_->SetEnabled(false);
  // ShowClouds left the animator off, so it has to be on before it gets the trigger.
  windAnimator_->SetEnabled(true);
  windAnimator_->SetTrigger(WindBlow);
}

}  // namespace Quorvel::View
