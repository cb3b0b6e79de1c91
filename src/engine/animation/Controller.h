#pragma once

#include <array>

#include "engine/animation/Ease.h"
#include "engine/Engine.h"

namespace Quorvel {

struct ClipKey {
  float Time = 0;
  // How the value gets here; without one it follows the slopes, as in a Curve.
  std::optional<ClipEase> Arrival;
  bool IsCurrent = false;        // the value that was there when the clip began
  bool Holds = false;            // until the next key
  std::array<float, 4> Value{};  // as many as the track has Channels
  bool HasSlopes = false;        // written in the file; else smooth ones
  std::array<float, 4> SlopeIn{}, SlopeOut{};
  Json Other;  // what is no number: the name of a sprite, a text
};

// One property of one object over time.
struct ClipTrack {
  enum class Mode { Value, Offset, Factor };  // the last two change the value that the template gave
  std::string Path;                           // "." is the animated object itself
  bool MayBeMissing = false;
  std::string Property;  // "position.y", "SpriteRenderer.color.a", "alpha"
  Mode How = Mode::Value;
  int Channels = 0;  // 0 for values that are no numbers
  std::vector<ClipKey> Keys;
  std::string Place;  // "popup: states.MoveIn.move.panel.scale", for messages
};

struct ClipCall {
  double Time = 0;
  std::string Method;
  Json Argument;
  std::string Place;
};

// What happens when a parameter is set: a trigger is used up, a bool must have the wanted value.
struct StateChange {
  int Parameter = 0;
  bool Wanted = true;
  int To = 0;
};

// A state and the clip that it plays.
struct ClipState {
  std::string Name;
  std::uint32_t NameHash = 0;
  double Length = 0;  // seconds
  bool IsLooping = false;
  double Speed = 1;
  int SpeedParameter = -1;
  double Blend = 0;  // seconds in which the properties come from where they were
  int Next = -1;     // the state behind the end; none stays there
  std::vector<ClipTrack> Tracks;
  std::vector<ClipCall> Calls;  // in the order of time
  std::vector<StateChange> Changes;
};

struct ClipLayer {
  std::string Name;
  std::vector<ClipState> States;
  std::vector<StateChange> Changes;  // from any state
  int Start = 0;
  int Find(std::string_view state) const;  // -1 when there is none
};

// The states of an animator, their clips, and what leads from one to the next: one file below assets/clips.
struct Controller {
  enum class ParameterKind { Trigger, Bool, Float };
  struct Parameter {
    std::string Name;
    ParameterKind Kind = ParameterKind::Trigger;
    float Default = 0;
  };
  std::string Name;
  std::vector<Parameter> Parameters;
  std::vector<ClipLayer> Layers;  // later ones win where both drive a property
};
using ControllerRef = std::shared_ptr<const Controller>;

// As a field of components a controller is written by its name.
template <>
struct ValueTraits<ControllerRef> {
  static ValueType Describe();
};

// Loads controllers, each once. Whatever is wrong in a file is reported with its place and left out.
class ControllerSystem : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit ControllerSystem(Engine& engine) : engine_(engine) {}
  ControllerRef Load(const std::string& name);  // none, and a report, when there is no such file
  // For controllers made by code; `problems` gets what Load would have reported.
  ControllerRef Read(const std::string& name, const Json& document,
                     std::vector<std::string>* problems = nullptr);
  std::vector<std::string> AllNames() const;  // for the test that loads them all

 private:
  std::optional<Json> ReadFile(const std::string& name, std::vector<std::string>& problems);
  // The document over everything that it uses.
  Json Merge(const std::string& name, const Json& document, std::vector<std::string>& problems, int depth);

  Engine& engine_;
  std::unordered_map<std::string, ControllerRef> controllers_;
};

// The same number for the same name on every platform.
std::uint32_t HashName(std::string_view name);

}  // namespace Quorvel
