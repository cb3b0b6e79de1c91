#include "meta/garden/GardenItems.h"

#include "base/Random.h"
#include "commands/TransformTweens.h"
#include "engine/Engine.h"

namespace Quorvel {

RECORD(CarrotItem::CarrotSprites, freshSprite, growingSprite, ripeSprite)
COMPONENT(CarrotItem, Component,
          FIELDS(holeImage_, floatingCarrotImage_, floatingCarrotHolderGO_, replantParticles_, carrotSprites_,
                 emptyHoleSprite_, holeSprite_))
COMPONENT(FishItem, Component, FIELDS(fishGO_, fishImage_, fishOutOfWaterImage_, fishWaiting_, fishReady_))

namespace {

// Goes on to another place nearby whenever it has arrived.
void Drift(CommandQueue& queue, SceneObject& object, float reach, double seconds) {
  if (!queue.Update(object.GetEngine().DeltaTime())) return;
  Random& random = Random::Shared();
  const float angle = random.Range(0, glm::two_pi<float>()), way = random.Range(0, reach);
  queue.Enqueue(Commands::MoveTo(object, {way * std::cos(angle), way * std::sin(angle), 0}, seconds,
                                 Ease::InOutSin(), true));
}

}  // namespace

void CarrotItem::ResetCarrot() {
  Object().SetActive(true);
  Floating().SetLocalPosition(glm::vec3(0));
  Floating().SetLocalScale(glm::vec3(1));
}

void CarrotItem::SetStatus(GardenState status, int level) {
  status_ = status;
  level_ = std::min(level, static_cast<int>(carrotSprites_.size()) - 1);
  const bool isRipe = level_ >= 0 && status == GardenState::Ripe;
  Floating().SetActive(isRipe);
  if (level_ < 0) return holeImage_->SetSprite(emptyHoleSprite_);
  const CarrotSprites& plant = carrotSprites_[static_cast<std::size_t>(level_)];
  holeImage_->SetSprite(isRipe                         ? holeSprite_
                        : status == GardenState::Fresh ? plant.freshSprite
                                                       : plant.growingSprite);
  if (isRipe) floatingCarrotImage_->SetSprite(plant.ripeSprite);
}

CommandDelegate CarrotItem::UpdateStatus(GardenState status) {
  return Commands::Sequence(Commands::Do([self = Handle<CarrotItem>(this), status] {
                              if (!self) return;
                              self->replantParticles_->Play();
                              self->SetStatus(status, self->level_);
                            }),
                            Commands::WaitForSeconds(0.5));
}

void CarrotItem::OnFrame() {
  if (level_ >= 0 && status_ == GardenState::Ripe) Drift(idle_, floatingCarrotImage_->Object(), 5, 4.0 / 3);
}

void FishItem::ResetFish(bool isInClub) {
  Object().SetLocalPosition(defaultPosition_);
  Object().SetLocalScale(glm::vec3(1));
  Object().SetActive(isInClub);
  fishOutOfWaterImage_->Object().SetActive(false);
  fishImage_->SetAlpha(1);
}

void FishItem::SetStatus(GardenState status, bool randomRotation) {
  const bool looksLeft = randomRotation ? Random::Shared().Next(2) == 0 : Object().LocalScale().x < 0;
  const bool isFresh = status == GardenState::Fresh;
  fishImage_->SetSprite(status == GardenState::Ripe ? fishReady_ : fishWaiting_);
  Object().SetLocalScale({(looksLeft ? -1 : 1) * (isFresh ? 0.8f : 1), isFresh ? 0.7f : 1, 1});
}

CommandDelegate FishItem::Refill() {
  return Commands::Defer([self = Handle<FishItem>(this)]() -> CommandDelegate {
    if (!self) return Commands::None();
    self->ResetFish(true);
    self->SetStatus(GardenState::Fresh, true);
    return Commands::Sequence(Commands::ScaleFrom(self->Object(), 0, 1.0 / 6, Ease::OutBack(0.2)),
                              Commands::WaitForSeconds(0.5));
  });
}

CommandDelegate FishItem::ShowFishOutOfWater() {
  return Commands::Sequence(Commands::SetActive(fishOutOfWaterImage_->Object(), true),
                            Commands::Duration(
                                [fish = fishImage_](double t) {
                                  if (fish) fish->SetAlpha(static_cast<float>(1 - t));
                                },
                                0.25, Ease::OutCubic()));
}

void FishItem::OnFrame() { Drift(idle_, *fishGO_, 15, Random::Shared().Next(100, 300) / 60.0); }

}  // namespace Quorvel
