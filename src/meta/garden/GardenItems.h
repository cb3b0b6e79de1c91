#pragma once

#include "commands/CommandQueue.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/UiImage.h"
#include "meta/garden/RefillReward.h"

namespace Quorvel {

// One place in the bed, with a plant of some kind or none. A ripe plant stands above its hole, sways a little
// and can hop out of it.
class CarrotItem : public Component {
  COMPONENT_BODY(CarrotItem)
 public:
  struct CarrotSprites {
    SpriteRef freshSprite, growingSprite, ripeSprite;
  };
  void ResetCarrot();
  void SetStatus(GardenState status, int level);  // the best kind there is, at most; -1 is an empty hole
  CommandDelegate UpdateStatus(GardenState status);
  int CarrotLevel() const { return level_; }
  SceneObject& Floating() const { return *floatingCarrotHolderGO_; }

 protected:
  void OnFrame() override;

 private:
  Handle<UiImage> holeImage_, floatingCarrotImage_;
  Handle<SceneObject> floatingCarrotHolderGO_;
  Handle<ParticleSystem> replantParticles_;
  std::vector<CarrotSprites> carrotSprites_;  // of each kind
  SpriteRef emptyHoleSprite_, holeSprite_;
  GardenState status_ = GardenState::Fresh;
  int level_ = -1;
  CommandQueue idle_;
};

// A fish of the pond, which only members of a club have.
class FishItem : public Component {
  COMPONENT_BODY(FishItem)
 public:
  void ResetFish(bool isInClub);
  void SetStatus(GardenState status, bool randomRotation);
  CommandDelegate Refill();
  CommandDelegate ShowFishOutOfWater();

 protected:
  void OnWake() override { defaultPosition_ = Object().LocalPosition(); }
  void OnFrame() override;

 private:
  Handle<SceneObject> fishGO_;
  Handle<UiImage> fishImage_, fishOutOfWaterImage_;
  SpriteRef fishWaiting_, fishReady_;
  glm::vec3 defaultPosition_{0};
  CommandQueue idle_;
};

}  // namespace Quorvel
