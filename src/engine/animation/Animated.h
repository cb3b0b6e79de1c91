#pragma once

#include "engine/animation/ClipPlayer.h"

namespace Quorvel {

// What plays clips on its object: steps once a frame, after the components and routines. So a property that a
// running clip drives obeys the clip; when the clip has ended, it is free.
class Animated : public Component {
  COMPONENT_BODY(Animated)
 public:
  const ControllerRef& GetController() const { return controller_; }
  // Also starts over with the new one.
  void SetController(ControllerRef controller);
  double Speed() const { return speed_; }  // 0 pauses
  void SetSpeed(double speed) { speed_ = std::min(static_cast<float>(std::max(0.0, speed)), MaxSpeed); }
  static constexpr float MaxSpeed = 1e6f;  // 1 / duration is endless when nothing is to be seen
  // Moves on at once, as if that time had passed.
  void Advance(double deltaTime);
  bool IsSettled() const { return isSettled_; }

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  ClipPlayer& Player();  // bound to the controller
  // It stands still, and will until somebody tells it something: frames pass it by. Unsettle comes with that.
  void Settle() { isSettled_ = true; }
  void Unsettle() { isSettled_ = false; }
  virtual int Tracks() const { return 0; }  // as ClipPlayer::Bind takes them
  virtual void MoveOn(double deltaTime, std::vector<ClipMethod>& calls) = 0;

  ControllerRef controller_;

 private:
  float speed_ = 1;
  bool isSettled_ = false;
  ClipPlayer player_;
};

class AnimationSystem : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Animation;
  explicit AnimationSystem(Engine&) {}
  void Step(double deltaTime) override {
    Active.Walk([deltaTime](Animated& one) {
      if (!one.IsSettled()) Guarded("animation", [&] { one.Advance(deltaTime); });
    });
  }
  ActiveList<Animated> Active;
};

}  // namespace Quorvel
