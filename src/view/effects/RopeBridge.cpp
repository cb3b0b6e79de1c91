/*
 * Simulates a rope as a row of points and draws it between two knobs. Init lays out the points and
 * SetConnection supplies the far end; without both, Simulate does nothing. OnPhysicsStep moves the
 * points and lets them pull on the knob holders, while DrawRope simulates once more, passes the
 * points to the line renderer and updates the gray of the knobs. The first point belongs to the
 * connected bridge's knob, the last one to this bridge's own.
 */
#include "view/effects/RopeBridge.h"

#include "core/Assert.h"
#include "core/extension/Extensions.h"

namespace Quorvel::View {

COMPONENT(RopeBridge, Component,
          FIELDS(endPoint_, lineRenderer_, knobRenderer_, knobHandleRenderer_, knobGrayRenderer_,
                 knobHandleGrayRenderer_, segmentAnimator_, knob_, knobHolder_, ropeDamping_, knobsDamping_,
                 knobsAngleRestrictionDamping_, forceAngleRestrictionDown_))

void RopeBridge::OnWake() {
  for (const auto& renderer :
       {knobRenderer_, knobHandleRenderer_, knobGrayRenderer_, knobHandleGrayRenderer_}) {
    Assert::IsNotNull(renderer, "a knob's renderer");
  }
}

float RopeBridge::RopeSegLen() const { return Object().Scale().x * 0.25f; }

void RopeBridge::Init(const glm::vec3& pos1, const glm::vec3& pos2, std::optional<int> length) {
  constexpr float aligned = 0.1f;  // as good as one above the other
  // Together with the order of the points this makes the line run from the right knob to the left
  // one, or from the upper to the lower when they are nearly aligned.
  spriteReversed_ = std::abs(pos1.x - pos2.x) < aligned ? pos1.y > pos2.y : pos1.x > pos2.x;
  // This is the number of points. The exponent below 1 gives long ropes fewer points per unit:
  // distance 1 gives 10, distance 4 gives 32 and not 40.
  currentLength_ =
      length.value_or(static_cast<int>(std::nearbyint(std::pow(glm::distance(pos1, pos2), 0.85f) * 10)));
  ropeSegments_.clear();
  const glm::vec2 end(endPoint_->Position());
  for (int i = 0; i < currentLength_; ++i) {
    // The points start straight below the knob, and equal old and new places mean that they start
    // at rest.
    const glm::vec2 place(end.x, end.y - static_cast<float>(i) * RopeSegLen());
    ropeSegments_.push_back({place, place});
  }
}

void RopeBridge::SetConnection(RopeBridge& connection) {
  startPoint_ = connection.endPoint_;
  otherHolder_ = connection.knobHolder_;
  connectedBridge_ = connection;
}

void RopeBridge::Appear() {
  segmentAnimator_->SetTrigger("Appear");
  timeToDisappear_ = false;
  // The rest is done once only: a second pass after Reappear would multiply the width by the scale
  // again.
  if (std::exchange(isInitialized_, true)) return;
  knob_->Object().SetActive(true);
  knobHolder_->Object().SetActive(true);
  const float width = lineRenderer_->StartWidth() * Object().Scale().x;
  lineRenderer_->SetWidth(width, width);
}

void RopeBridge::Disappear() {
  segmentAnimator_->SetTrigger("Disappear");
  timeToDisappear_ = true;
}

void RopeBridge::SetAlpha(float alpha) {
  const Color color(1, 1, 1, alpha);
  lineRenderer_->SetColors(color, color);
}

void RopeBridge::UpdateKnobPosition(const SceneObject& transform) {
  knob_->MoveTo(glm::vec2(transform.Position()));
}

void RopeBridge::ResetPhysics() {
  for (const Handle<PhysicsBody>& body : {knob_, knobHolder_}) {
    if (!body) continue;
    body->SetPosition(glm::vec2(Object().Position()));
    body->SetVelocity(glm::vec2(0));
    body->SetTurnSpeed(0);
  }
}

// Points from the rope's end inwards, the way the rope pulls its knob; zero when there are fewer
// than two points. GetLastForceVector does the same at the other end.
glm::vec2 RopeBridge::GetFirstForceVector() const {
  return ropeSegments_.size() < 2 ? glm::vec2(0) : ropeSegments_[1].posNow - ropeSegments_[0].posNow;
}
glm::vec2 RopeBridge::GetLastForceVector() const {
  const std::size_t n = ropeSegments_.size();
  return n < 2 ? glm::vec2(0) : ropeSegments_[n - 2].posNow - ropeSegments_[n - 1].posNow;
}

void RopeBridge::Simulate() {
  if (ropeSegments_.size() < 2 || !startPoint_ || !otherHolder_) return;
  // The fixed step counts in frames, too: the rope hangs the same at any frame rate.
  const glm::vec2 fall(0, 2 * -2 * Object().Scale().x * static_cast<float>(Engine::PhysicsStep));
  for (RopeSegment& segment : ropeSegments_) {
    // A point stores no speed: the way it moved since the last run, damped, is its velocity.
    const glm::vec2 velocity = (segment.posNow - segment.posOld) * ropeDamping_;
    segment.posOld = segment.posNow;
    segment.posNow += velocity + fall;
  }
  std::optional<glm::vec2> start, end;  // where a knob holds it
  if (HoldsStart()) start = glm::vec2(startPoint_->Position());
  if (HoldsEnd()) end = glm::vec2(endPoint_->Position());
  const bool isLoose = !start || !end;
  // Only on the change from loose to held at both ends. isLoose_ also has to be current before
  // ApplyConstraint reads it.
  if (std::exchange(isLoose_, isLoose) && !isLoose) LayStraight(*start, *end);
  constexpr int passes = 50;
  // Correcting one pair disturbs its neighbour, so the passes are repeated to bring all distances
  // close to the wanted one.
  for (int i = 0; i < passes; ++i) ApplyConstraint(start, end);
}

// The start knob belongs to the connected bridge, so that bridge decides whether it still holds.
bool RopeBridge::HoldsStart() const { return !connectedBridge_ || connectedBridge_->HoldsEnd(); }

// Back from wherever its loose ends fell.
void RopeBridge::LayStraight(const glm::vec2& start, const glm::vec2& end) {
  // At least 1, because Simulate has returned already for fewer than two points.
  const auto last = static_cast<float>(ropeSegments_.size() - 1);
  for (std::size_t i = 0; i < ropeSegments_.size(); ++i) {
    const glm::vec2 place = glm::mix(start, end, static_cast<float>(i) / last);
    ropeSegments_[i] = {place, place};
  }
}

// Frames and physics steps have no common beat: pulled in both, the holders would never hang still.
void RopeBridge::OnPhysicsStep() {
  Simulate();
  if (ropeSegments_.size() > 1 && otherHolder_) PullHolders();
}

// Brings neighbours to their distance, one pair after the other, and opens what folds too sharply for a rope.
void RopeBridge::ApplyConstraint(const std::optional<glm::vec2>& start, const std::optional<glm::vec2>& end) {
  constexpr float leastBow = 1.8f;  // between the neighbours of a point; straight is 2
  if (start) ropeSegments_.front().posNow = *start;
  if (end) ropeSegments_.back().posNow = *end;
  const std::size_t last = ropeSegments_.size() - 1;
  const auto part = [&](std::size_t i, std::size_t k, float wanted) {
    glm::vec2 &a = ropeSegments_[i].posNow, &b = ropeSegments_[k].posNow;
    const glm::vec2 way = a - b;
    // Positive when the points are too far apart. At a distance of 0.35 with 0.25 wanted, the
    // change is 0.1 and each point moves 0.05 towards the other.
    const glm::vec2 change = Extension::Normalized(way) * (glm::length(way) - wanted);
    // A held first point stays put, and its neighbour takes the whole change. At a held last point
    // the neighbour moves by half, and later passes close the rest.
    if (i == 0 && start) {
      b += change;
      return;
    }
    a -= change * 0.5f;
    if (k != last || !end) b += change * 0.5f;
  };
  const float length = RopeSegLen(), bow = leastBow * length;
  for (std::size_t i = 0; i < last; ++i) {
    part(i, i + 1, length);
    // With a segment of 0.25, the neighbours of a point are pushed apart to 0.45 when they come
    // closer; straight would be 0.5. A rope held at both ends skips this.
    if (isLoose_ && i > 0 && glm::distance(ropeSegments_[i - 1].posNow, ropeSegments_[i + 1].posNow) < bow) {
      part(i - 1, i + 1, bow);
    }
  }
}

// The pull has the same strength however far the rope is stretched, as only its direction counts.
// A holder between two ropes is pulled and damped by both bridges.
void RopeBridge::PullHolders() {
  constexpr float pull = 25;
  LimitSwing(*knobHolder_, *endPoint_);
  LimitSwing(*otherHolder_, *startPoint_);
  if (HoldsEnd()) knobHolder_->AddForce(Extension::Normalized(GetLastForceVector()) * pull);
  if (HoldsStart()) otherHolder_->AddForce(Extension::Normalized(GetFirstForceVector()) * pull);
  for (const Handle<PhysicsBody>& holder : {knobHolder_, otherHolder_}) {
    holder->SetVelocity(holder->Velocity() * knobsDamping_);
  }
}

void RopeBridge::LimitSwing(PhysicsBody& holder, const SceneObject& point) const {
  constexpr float down = 270, most = 45, fast = 5;
  // Steps in only when the point is turned more than 45 degrees away from 270 and the holder is
  // fast: at speed 6, an angle of 200 is braked and pushed down, 240 is left alone.
  if (std::abs(point.EulerAngles().z - down) <= most || glm::length(holder.Velocity()) <= fast) return;
  holder.SetVelocity(holder.Velocity() * knobsAngleRestrictionDamping_);
  holder.AddImpulse({0, -forceAngleRestrictionDown_});
}

void RopeBridge::DrawRope() {
  Simulate();
  const std::size_t count = ropeSegments_.size();
  if (ropePositions_.size() != count) {
    ropePositions_.resize(count);
    lineRenderer_->SetPointCount(count);
  }
  for (std::size_t i = 0; i < count; ++i) {
    // Reversed, with 10 points, segment 0 fills place 9.
    glm::vec3& place = ropePositions_[spriteReversed_ ? count - 1 - i : i];
    const glm::vec3 now(ropeSegments_[i].posNow, 0);
    // What nobody can see draws no new picture: a hanging rope never lies quite still.
    constexpr float visible = 1e-3f;
    // Compared with the place last drawn, so slow drift adds up until it is large enough to show.
    if (glm::distance(place, now) > visible) place = now;
  }
  for (std::size_t i = 0; i < count; ++i) lineRenderer_->SetPoint(i, ropePositions_[i]);
  ChangeActivationColor();
  // The last bridge has no rope and no start point, so its neighbour updates its colour for it.
  if (connectedBridge_ && !connectedBridge_->Enabled() && !connectedBridge_->startPoint_) {
    connectedBridge_->ChangeActivationColor();  // the last knob
  }
}

void RopeBridge::ChangeActivationColor() {
  // While a gray knob disappears, the gray parts copy the tint of the coloured ones, so both fade
  // alike.
  if (isGray_ && timeToDisappear_) {
    knobGrayRenderer_->SetTint(knobRenderer_->Tint());
    knobHandleGrayRenderer_->SetTint(knobHandleRenderer_->Tint());
    return;
  }
  const bool isShown = knobGrayRenderer_->Enabled();
  if (isGray_ && !isShown) {
    knobGrayRenderer_->SetEnabled(true);
    knobHandleGrayRenderer_->SetEnabled(true);
  }
  FadeGray(isGray_ ? 1 : 0);
  // The exact test for 0 works because FadeGray ends precisely on its target.
  if (!isGray_ && isShown && knobGrayRenderer_->Tint().A == 0) {
    knobGrayRenderer_->SetEnabled(false);
    knobHandleGrayRenderer_->SetEnabled(false);
  }
}

void RopeBridge::FadeGray(float target) {
  const float alpha = knobGrayRenderer_->Tint().A;
  if (alpha == target) return;
  const auto step = static_cast<float>(GetEngine().DeltaTime());
  // Alpha moves by the frame's time, so a full fade takes one second. The last step lands on the
  // target instead of passing it: from 0.99 with a step of 0.017 it becomes 1.
  const float next = std::abs(target - alpha) <= step ? target : alpha + (target > alpha ? step : -step);
  knobGrayRenderer_->SetTint({1, 1, 1, next});
  knobHandleGrayRenderer_->SetTint({1, 1, 1, next});
}

}  // namespace Quorvel::View
