#pragma once

#include "engine/animation/Animator.h"
#include "engine/physics/PhysicsBody.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/SpriteRenderer.h"

namespace Quorvel::View {

// A knob on a card of a chain, and the rope that ends at it. The rope begins at the next bridge's knob. It is
// a row of points under gravity, held by the knobs at its ends; the knob's holder hangs on the knob and is
// pulled by the rope. A knob that disappears lets go of it.
//
// It sleeps until the rope view enables it. The last bridge of a chain is only a knob and never wakes.
class RopeBridge : public Component {
  COMPONENT_BODY(RopeBridge)
 public:
  RopeBridge() { SetEnabled(false); }

  // Between this bridge's card and the next one. Without a length in points it sags a little at any distance.
  void Init(const glm::vec3& pos1, const glm::vec3& pos2, std::optional<int> length = {});
  void SetConnection(RopeBridge& connection);
  void Appear();
  void Disappear();
  void Activate() { isGray_ = false; }  // the knob's card can be played
  void Deactivate() { isGray_ = true; }
  void SetAlpha(float alpha);  // of the rope alone
  void UpdateKnobPosition(const SceneObject& transform);
  void ResetPhysics();

  glm::vec2 GetFirstForceVector() const;  // the way the rope leaves its ends; nothing without a rope
  glm::vec2 GetLastForceVector() const;
  int CurrentLength() const { return currentLength_; }                            // in points
  float RopeSegLen() const;                                                       // between two of them
  const std::vector<glm::vec3>& RopePositions() const { return ropePositions_; }  // as drawn

 protected:
  void OnWake() override;
  void OnFrame() override { DrawRope(); }
  void OnPhysicsStep() override;
  void OnDisabled() override { ResetPhysics(); }

 private:
  struct RopeSegment {
    glm::vec2 posNow{0}, posOld{0};
  };
  void DrawRope();
  void Simulate();
  bool HoldsStart() const;
  bool HoldsEnd() const { return !timeToDisappear_; }
  void LayStraight(const glm::vec2& start, const glm::vec2& end);
  void ApplyConstraint(const std::optional<glm::vec2>& start, const std::optional<glm::vec2>& end);
  void PullHolders();
  void LimitSwing(PhysicsBody& holder, const SceneObject& point) const;
  void ChangeActivationColor();
  void FadeGray(float target);

  Handle<SceneObject> startPoint_, endPoint_;
  Handle<LineRenderer> lineRenderer_;
  Handle<SpriteRenderer> knobRenderer_, knobHandleRenderer_, knobGrayRenderer_, knobHandleGrayRenderer_;
  Handle<Animator> segmentAnimator_;
  Handle<PhysicsBody> knob_, knobHolder_;
  float ropeDamping_ = 0.65f;                  // the share of its motion that a point keeps
  float knobsDamping_ = 0.5f;                  // and a holder
  float knobsAngleRestrictionDamping_ = 0.5f;  // and one that swings too far, which is also pushed down
  float forceAngleRestrictionDown_ = 10;

  std::vector<RopeSegment> ropeSegments_;
  std::vector<glm::vec3> ropePositions_;
  Handle<PhysicsBody> otherHolder_;
  Handle<RopeBridge> connectedBridge_;
  int currentLength_ = 0;
  bool isInitialized_ = false, spriteReversed_ = false, isGray_ = false, timeToDisappear_ = false;
  bool isLoose_ = false;
};

}  // namespace Quorvel::View
