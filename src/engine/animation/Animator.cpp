#include "engine/animation/Animator.h"

namespace Quorvel {

COMPONENT(Animator, Animated, FIELDS(keepStateWhileDisabled_), METHODS(SetTrigger, ResetTrigger))

namespace {
constexpr int maxStatesInAStep = 32;  // clips without length may follow each other in a circle
}

std::vector<float>& Animator::Parameters() {
  Unsettle();
  if (controller_ && parameters_.size() != controller_->Parameters.size()) {
    parameters_.clear();
    for (const Controller::Parameter& parameter : controller_->Parameters) {
      parameters_.push_back(parameter.Default);
    }
  }
  return parameters_;
}

float* Animator::FindParameter(std::string_view name, Controller::ParameterKind kind) {
  constexpr std::string_view kinds[] = {"trigger", "bool", "float"};
  if (!controller_) {
    Log::Error("{} has an animator without a controller, so no \"{}\"", Object().Path(), name);
    return nullptr;
  }
  const auto found = std::ranges::find_if(controller_->Parameters, [&](const Controller::Parameter& one) {
    return one.Name == name && one.Kind == kind;
  });
  if (found == controller_->Parameters.end()) {
    Log::Error("clips/{} has no {} \"{}\" ({})", controller_->Name, kinds[static_cast<int>(kind)], name,
               Object().Path());
    return nullptr;
  }
  return &Parameters()[static_cast<std::size_t>(found - controller_->Parameters.begin())];
}

void Animator::SetTrigger(const std::string& name) {
  if (float* trigger = FindParameter(name, Controller::ParameterKind::Trigger)) *trigger = 1;
}
void Animator::ResetTrigger(const std::string& name) {
  if (float* trigger = FindParameter(name, Controller::ParameterKind::Trigger)) *trigger = 0;
}
void Animator::ResetTriggers() {
  for (std::size_t i = 0; i < Parameters().size(); ++i) {
    if (controller_->Parameters[i].Kind == Controller::ParameterKind::Trigger) parameters_[i] = 0;
  }
}
void Animator::SetBool(std::string_view name, bool value) {
  if (float* parameter = FindParameter(name, Controller::ParameterKind::Bool)) *parameter = value;
}
void Animator::SetFloat(std::string_view name, float value) {
  if (float* parameter = FindParameter(name, Controller::ParameterKind::Float)) *parameter = value;
}

bool Animator::HasState(std::string_view state, int layer) const {
  if (!controller_) return false;
  for (std::size_t i = 0; i < controller_->Layers.size(); ++i) {
    if ((layer < 0 || layer == static_cast<int>(i)) && controller_->Layers[i].Find(state) >= 0) return true;
  }
  return false;
}

void Animator::Play(std::string_view state, int layer, double normalizedTime) {
  if (!HasState(state, layer)) {
    Log::Error("clips/{} has no state \"{}\" ({})", controller_ ? controller_->Name : "-", state,
               Object().Path());
    return;
  }
  if (layer < 0) {
    layer = 0;
    while (!HasState(state, layer)) ++layer;
  }
  const ClipLayer& states = controller_->Layers[static_cast<std::size_t>(layer)];
  const int found = states.Find(state);
  Enter(layer, found, normalizedTime * states.States[static_cast<std::size_t>(found)].Length);
}

AnimatorState Animator::CurrentState(int layer) {
  if (!controller_ || layer < 0 || layer >= static_cast<int>(controller_->Layers.size())) return {};
  const int index = Player().State(layer);
  if (index < 0) return {};
  const ClipState& state =
      controller_->Layers[static_cast<std::size_t>(layer)].States[static_cast<std::size_t>(index)];
  const double speed = SpeedOf(state);
  return {state.Name, state.NameHash, speed > 0 ? state.Length / speed : state.Length,
          state.Length > 0 ? Player().Time(layer) / state.Length : 1, state.IsLooping};
}

bool Animator::IsInTransition(int layer) { return controller_ && Player().IsBlending(layer); }
bool Animator::IsInTransitionFromAnywhere(int layer) {
  return IsInTransition(layer) && (fromAnywhere_ >> layer & 1) != 0;
}

double Animator::SpeedOf(const ClipState& state) const {
  if (state.SpeedParameter < 0) return state.Speed;
  const auto place = static_cast<std::size_t>(state.SpeedParameter);
  return place < parameters_.size() ? std::min(std::max(0.0f, parameters_[place]), MaxSpeed) : 1;
}

void Animator::OnEnabled() {
  Animated::OnEnabled();
  if (!controller_) return;
  Parameters();
  for (std::size_t i = 0; i < controller_->Layers.size(); ++i) {
    if (Player().State(static_cast<int>(i)) < 0) Enter(static_cast<int>(i), controller_->Layers[i].Start, 0);
  }
}

void Animator::OnDisabled() {
  Animated::OnDisabled();
  const bool isOnlyPaused = !Enabled();  // the object itself is still active
  if (isOnlyPaused || keepStateWhileDisabled_ || !controller_) return;
  for (std::size_t i = 0; i < controller_->Layers.size(); ++i) Player().Stop(static_cast<int>(i));
  parameters_.clear();
}

void Animator::Enter(int layer, int state, double time, bool isFromAnywhere) {
  fromAnywhere_ = (fromAnywhere_ & ~(1u << layer)) | static_cast<std::uint32_t>(isFromAnywhere) << layer;
  const ClipState& entered =
      controller_->Layers[static_cast<std::size_t>(layer)].States[static_cast<std::size_t>(state)];
  const bool isFirst = Player().State(layer) < 0;
  Player().Play(layer, state, time, isFirst || time > 0 ? 0 : entered.Blend, entered.IsLooping);
}

bool Animator::Change(int layer) {
  const ClipLayer& states = controller_->Layers[static_cast<std::size_t>(layer)];
  const int current = Player().State(layer);
  const auto take = [&](const std::vector<StateChange>& changes) {
    for (const StateChange& change : changes) {
      const auto place = static_cast<std::size_t>(change.Parameter);
      const bool isTrigger = controller_->Parameters[place].Kind == Controller::ParameterKind::Trigger;
      if ((Parameters()[place] != 0) != change.Wanted) continue;
      if (!isTrigger && change.To == current) continue;
      if (isTrigger) usedTriggers_.push_back(change.Parameter);
      Enter(layer, change.To, 0, &changes == &states.Changes);
      return true;
    }
    return false;
  };
  return (current >= 0 && take(states.States[static_cast<std::size_t>(current)].Changes)) ||
         take(states.Changes);
}

void Animator::MoveOn(double deltaTime, std::vector<ClipMethod>& calls) {
  usedTriggers_.clear();
  const int layers = static_cast<int>(controller_->Layers.size());
  bool hasChanged = false;
  for (int layer = 0; layer < layers; ++layer) hasChanged = Change(layer) || hasChanged;
  for (const int trigger : usedTriggers_) Parameters()[static_cast<std::size_t>(trigger)] = 0;
  if (Player().IsResting() && !hasChanged) return Settle();  // while it stands, its properties are free
  if (Player().IsResting() || deltaTime <= 0) return;
  for (int layer = 0; layer < layers; ++layer) {
    double left = deltaTime;
    for (int i = 0; i < maxStatesInAStep && Player().State(layer) >= 0; ++i) {
      const ClipState& state = controller_->Layers[static_cast<std::size_t>(layer)]
                                   .States[static_cast<std::size_t>(Player().State(layer))];
      const double speed = SpeedOf(state);
      const double behind = Player().Advance(layer, left * speed, calls);
      if (behind < 0 || state.Next < 0) break;
      left = speed > 0 ? behind / speed : 0;
      Enter(layer, state.Next, 0);
    }
  }
  Player().Write();
}

}  // namespace Quorvel
