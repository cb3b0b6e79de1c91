#pragma once

#include "commands/Commands.h"
#include "commands/Ref.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SortingGroup.h"
#include "engine/template/Template.h"

namespace Quorvel::View {

class RopeBridge;

// The rope of a chain of cards that are played together: a knob on each card, and a rope from each knob to
// the next.
//
//   Connect -> ActivateHolder, DeactivateHolder -> BringToFront, Deactivate for each card, BringToDefault
//   and after an undo: BringToFront, Reappear, BringToDefault
class ConnectedCardsRopeView : public Component {
  COMPONENT_BODY(ConnectedCardsRopeView)
 public:
  static constexpr float ConnectionSegmentDuration = 0.55f;
  static constexpr float MinConnectionSegmentDuration = 1.0f / 3;
  static constexpr float SegmentDamping = 0.1f;  // less time for each card beyond two
  static constexpr float DelayAfterConnection = 1.0f / 6;

  using Positions = std::vector<Handle<SceneObject>>;  // where the knobs sit, in the order of the chain

  // Flies the knobs from card to card and returns the time to wait before going on; the last ropes may still
  // be on their way then. `lengths` are points of the ropes, empty for what suits the distance.
  float Connect(const Positions& positions, const std::vector<int>& lengths = {});
  float Connect(std::optional<float> duration, const Positions& positions, const std::vector<int>& lengths);
  void EditorConnect(const Positions& positions, const std::vector<int>& lengths = {});  // without flights
  std::vector<int> Lengths() const;

  // Whether the knob's card can be played. Shown once the chain is connected.
  void ActivateHolder(int index) { SetStateToHolder(index, true); }
  void DeactivateHolder(int index) { SetStateToHolder(index, false); }
  void SetStateToHolder(int index, bool isActive);

  // Takes the rope down at card i, which is being played: from the first card on, or from the last one back.
  // Like Reappear it completes a connection that is still on its way.
  CommandDelegate Deactivate(int i, bool isReversed);
  void Reappear(float delay);  // all of it, after an undo

  void BringToFront() { SetSortingLayer("Top", 1); }
  void BringToDefault() { SetSortingLayer("Default", 0); }
  void SetSortingLayer(const std::string& name, int order);

 protected:
  void OnWake() override;
  void OnPhysicsStep() override;

 private:
  void AddBridge(int k, const std::vector<int>& lengths);
  CommandDelegate FlyKnob(int k, float duration);
  void FinishConnection();
  RopeBridge* Bridge(int k) const;
  Ref<float> RopeAlpha(int k);  // of the rope that ends at bridge k
  glm::vec3 CardPosition(int k) const;

  TemplateRef segmentBlueprint_;
  Handle<ParticleSystem> particles_;  // sparks behind a flying knob
  Handle<SortingGroup> sortingGroup_;

  std::vector<Handle<RopeBridge>> bridges_;
  Positions positions_;
  std::vector<std::optional<bool>> holderActiveStates_;  // asked for before the chain was connected
  std::shared_ptr<CommandQueue> connection_;
  bool initialized_ = false, isHurried_ = false;
};

}  // namespace Quorvel::View
