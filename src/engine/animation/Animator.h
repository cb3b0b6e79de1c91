#pragma once

#include "engine/animation/Animated.h"

namespace Quorvel {

// Where a layer of an animator stands.
struct AnimatorState {
  std::string Name;
  std::uint32_t NameHash = 0;
  double Length = 0;          // seconds
  double NormalizedTime = 0;  // 0 at the beginning, 1 at the end
  bool IsLooping = false;
};

// Plays the states of a controller (a file below assets/clips) and changes them by its parameters. It begins
// with the start state when its object becomes active.
//
// A trigger stays set until a change of state uses it or it is reset. Names that the controller does not have
// are reported as errors.
class Animator : public Animated {
  COMPONENT_BODY(Animator)
 public:
  void SetTrigger(const std::string& name);
  void ResetTrigger(const std::string& name);
  void ResetTriggers();
  void SetBool(std::string_view name, bool value);
  void SetFloat(std::string_view name, float value);

  // From that share of the clip's length on; calls before it are not made. Layer -1 is whichever has the
  // state.
  void Play(std::string_view state, int layer = -1, double normalizedTime = 0);
  bool HasState(std::string_view state, int layer = -1) const;
  AnimatorState CurrentState(int layer = 0);
  bool IsInTransition(int layer = 0);              // while the new state blends in
  bool IsInTransitionFromAnywhere(int layer = 0);  // only by a change that is not the last state's own

  // Gives every property that a clip drives the value that the template had.
  void WriteDefaultValues() { Player().WriteDefaults(); }
  // Else it starts over, parameters included, when its object becomes active again.
  void SetKeepsStateWhileDisabled(bool keeps) { keepStateWhileDisabled_ = keeps; }

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void MoveOn(double deltaTime, std::vector<ClipMethod>& calls) override;

 private:
  float* FindParameter(std::string_view name, Controller::ParameterKind kind);
  std::vector<float>& Parameters();
  void Enter(int layer, int state, double time, bool isFromAnywhere = false);
  bool Change(int layer);
  double SpeedOf(const ClipState& state) const;

  bool keepStateWhileDisabled_ = false;
  std::vector<float> parameters_;
  std::uint32_t fromAnywhere_ = 0;  // a bit for each layer, of the last change
  std::vector<int> usedTriggers_;   // in this step; each layer may use the same one
};

}  // namespace Quorvel
