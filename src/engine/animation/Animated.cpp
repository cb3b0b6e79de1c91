#include "engine/animation/Animated.h"

namespace Quorvel {

COMPONENT(Animated, Component, FIELDS(controller_, speed_))

ClipPlayer& Animated::Player() {
  Unsettle();
  if (!player_.IsBound()) player_.Bind(controller_, Object(), Tracks());
  return player_;
}

void Animated::SetController(ControllerRef controller) {
  if (player_.IsBound()) player_.WriteDefaults();
  controller_ = std::move(controller);
  player_.Bind(nullptr, Object());
  if (IsOn()) OnEnabled();
}

void Animated::OnEnabled() {
  AnimationSystem& system = GetEngine().System<AnimationSystem>();
  system.Active.Remove(*this);
  system.Active.Add(*this);
}

void Animated::OnDisabled() { GetEngine().System<AnimationSystem>().Active.Remove(*this); }

void Animated::Advance(double deltaTime) {
  const ControllerRef controller = controller_;  // holds the calls, one of which may set another controller
  if (!controller) return;
  std::vector<ClipMethod> calls;
  MoveOn(deltaTime * speed_, calls);
  for (const ClipMethod& call : calls) {  // any of them may destroy what stands here
    Component* target = call.Target.Get();
    if (!target) continue;
    Guarded(call.Call->Place, [&] { call.Method->Call(call.Part, call.Call->Argument); });
  }
}

}  // namespace Quorvel
