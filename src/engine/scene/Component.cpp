#include "engine/scene/Component.h"

#include "engine/Engine.h"
#include "engine/scene/RunningRoutine.h"

namespace Quorvel {

const ClassInfo& Component::StaticClass() {
  static const ClassInfo& info = [] -> const ClassInfo& {
    ClassInfo abstract;
    abstract.Name = "Component";
    abstract.Type = &typeid(Component);
    return Types::Enter(std::move(abstract));
  }();
  return info;
}

[[maybe_unused]] static const ClassInfo& componentEntry = Component::StaticClass();

Engine& Component::GetEngine() const { return object_->GetEngine(); }

void Component::SetEnabled(bool enabled) {
  if (enabled_ == enabled) return;
  enabled_ = enabled;
  if (!object_) return;
  GetEngine().MarkChanged();
  if (enabled) {
    GetEngine().SwitchOn(*this);
  } else {
    GetEngine().SwitchOff(*this);
  }
}

RoutineHandle Component::StartRoutine(Routine routine, RoutineTime time) {
  if (!isActive_ || hasEnded_) {
    Log::Warning("{} on {} is inactive and cannot start a routine", Class().Name, object_->Path());
    return {};
  }
  auto running = std::make_shared<RoutineHandle::Running>();
  running->Flow = std::move(routine);
  running->Host = this;
  running->Time = time;
  running->LastFrame = GetEngine().FrameCount();
  hasRoutines_ = true;
  GetEngine().routines_.push_back(running);
  running->Step(0);
  return RoutineHandle(running);
}

void Component::StopRoutines() { GetEngine().EndRoutines(*this); }

void Component::Destroy() { GetEngine().pendingComponents_.emplace_back(this); }

bool RoutineHandle::IsRunning() const {
  const auto running = running_.lock();
  return running && !running->Ended;
}

void RoutineHandle::Stop() {
  if (const auto running = running_.lock()) running->End();
}

void RoutineHandle::Running::Step(double deltaTime) {
  IsTicking = true;
  const bool cameThrough = Guarded("routine", [&] {
    if (Flow.Tick(deltaTime)) Ended = true;
  });
  IsTicking = false;
  if (!cameThrough) Ended = true;
  if (Ended) Flow = {};
}

void RoutineHandle::Running::End() {
  Ended = true;
  if (!IsTicking) Flow = {};  // else when the tick is over: its frame is still in use
}

}  // namespace Quorvel
