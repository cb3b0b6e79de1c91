#pragma once

#include "engine/animation/Controller.h"

namespace Quorvel {

// A method of a component, found by its name in a clip.
struct ClipMethod {
  Handle<Component> Target;
  void* Part = nullptr;  // the base of the target that has the method
  const MethodInfo* Method = nullptr;
  const ClipCall* Call = nullptr;
};

// Plays the clips of a controller on an object and everything below it, one clip for each layer. Animator and
// SkeletalAnimation decide which clip; this moves the time, writes the properties and tells which calls are
// due.
class ClipPlayer {
 public:
  // Finds all objects, fields and methods that the clips name, and notes the values that the template gave.
  // What is missing is reported and left out.
  // With `tracks` above 0 it has that many layers, and each may play any state of the controller's first one.
  void Bind(ControllerRef controller, SceneObject& root, int tracks = 0);
  bool IsBound() const { return controller_ != nullptr; }

  // Writes the values of that moment at once. Calls before `time` are skipped, those at 0 are made.
  void Play(int layer, int state, double time, double blend, bool isLooping);
  // Gives back what only this layer drove.
  void Stop(int layer);
  // Collects the calls on the way, each once. Returns the time left behind the end of a clip, or a negative
  // number.
  double Advance(int layer, double deltaTime, std::vector<ClipMethod>& calls);
  void Write();  // for all layers; nothing when all clips have ended
  void WriteDefaults();

  int State(int layer) const { return layers_[static_cast<std::size_t>(layer)].State; }  // -1 for none
  double Time(int layer) const { return layers_[static_cast<std::size_t>(layer)].Time; }
  void SetTime(int layer, double time);
  bool IsBlending(int layer) const;
  bool IsResting() const { return isResting_; }

 private:
  enum class Kind : std::uint8_t { Position, Angles, Scale, Active, Enabled, Floats, Double, Turn, Other };
  // A property that some clip drives, and where it lies.
  struct Slot {
    Kind What = Kind::Other;
    std::uint8_t Size = 1;    // how many numbers it has
    std::uint8_t Driven = 0;  // which of them were set since the last Write
    bool IsWhole = false;     // of a number type that is no float
    Handle<SceneObject> Object;
    Handle<Component> Owner;
    void* Address = nullptr;
    const ValueType* Type = nullptr;
    std::array<float, 4> Default{}, Value{};
    // A turn reads back as other angles than it was written with once x passes 90 degrees, so they are kept.
    glm::quat WrittenTurn{0, 0, 0, 0};
    glm::vec3 WrittenAngles{0};
    Json OtherDefault;
    const Json *Other = nullptr, *OtherWritten = nullptr;  // what is due, what was written last
    bool IsGradual() const { return What != Kind::Active && What != Kind::Enabled && What != Kind::Other; }
  };
  struct Binding {
    const ClipTrack* Track = nullptr;
    std::uint16_t Slot = 0;
    std::uint8_t First = 0, Count = 1;  // its numbers within the slot
  };
  struct BoundState {
    std::vector<Binding> Bindings;
    std::vector<ClipMethod> Calls;
  };
  struct Leaving {
    std::uint16_t Slot = 0;
    std::uint8_t Channel = 0;
    float From = 0;
  };
  struct Layer {
    std::size_t Source = 0;  // the layer of the controller
    int State = -1;
    bool IsLooping = false;
    bool IsFresh = false;  // no time has passed in it yet
    double Time = 0;
    double CalledUpTo = -1;  // calls at this time have been made
    double Blend = 0, Blended = 0;
    std::vector<std::array<float, 4>> Start;  // for each binding, when the clip began
    std::vector<Leaving> Leaves;
  };

  const ClipState& StateOf(std::size_t layer, int state) const {
    return controller_->Layers[layers_[layer].Source].States[static_cast<std::size_t>(state)];
  }
  const BoundState& BoundOf(std::size_t layer) const {
    return bound_[layers_[layer].Source][static_cast<std::size_t>(layers_[layer].State)];
  }
  void BindTrack(const ClipTrack& track, SceneObject& root, BoundState& state);
  void BindCall(const ClipCall& call, SceneObject& root, BoundState& state);
  std::optional<Slot> FindProperty(const ClipTrack& track, SceneObject& object, int& first, int& count) const;
  std::uint16_t Enter(Slot slot);
  bool IsDriven(std::uint16_t slot, int channel) const;
  void GiveBack(std::uint16_t slot, int channel, Layer& layer);
  void BeginState(std::size_t layer);
  void Evaluate(std::size_t layer);
  static std::array<float, 4> Read(const Slot& slot);
  static void Store(Slot& slot);
  static void StoreOther(Slot& slot, const Json& value);

  ControllerRef controller_;
  Handle<SceneObject> root_;
  std::vector<Slot> slots_;
  std::vector<std::vector<BoundState>> bound_;  // by layer and state
  std::vector<Layer> layers_;
  bool isResting_ = true;
};

}  // namespace Quorvel
