#include "engine/Engine.h"
#include "engine/scene/SceneObject.h"

namespace Quorvel {
namespace {

glm::vec3 WithoutZeros(glm::vec3 scale) {
  for (int axis = 0; axis < 3; ++axis) {
    if (scale[axis] == 0) scale[axis] = 1;
  }
  return scale;
}

float Circle(float radians) {
  float degrees = std::fmod(glm::degrees(radians), 360.0f);
  if (degrees < 0) degrees += 360;
  // Noise of the last digits must not turn 0 into 359.9999 or 180 into 179.9999.
  const float whole = std::round(degrees * 8192) / 8192;
  return whole >= 360 ? 0 : whole;
}

}  // namespace

glm::quat FromEulerAngles(const glm::vec3& degrees) {
  const glm::vec3 half = glm::radians(degrees) * 0.5f;
  const glm::quat x(std::cos(half.x), std::sin(half.x), 0, 0);
  const glm::quat y(std::cos(half.y), 0, std::sin(half.y), 0);
  const glm::quat z(std::cos(half.z), 0, 0, std::sin(half.z));
  return y * x * z;
}

glm::vec3 ToEulerAngles(const glm::quat& rotation) {
  const glm::mat3 m = glm::mat3_cast(glm::normalize(rotation));  // m[column][row]
  const float sinX = -m[2][1];
  if (std::abs(sinX) > 0.99999f) {  // looking straight up or down: only y + z is determined
    return {sinX > 0 ? 90.0f : 270.0f, Circle(std::atan2(-m[0][2], m[0][0])), 0};
  }
  return {Circle(std::asin(sinX)), Circle(std::atan2(m[2][0], m[2][2])),
          Circle(std::atan2(m[0][1], m[1][1]))};
}

void SceneObject::MarkMoved() {
  engine_.MarkChanged();
  ++poseVersion_;
  if (isWorldOld_) return;  // then everything below is old already, and PoseVersion would have refreshed it
  isWorldOld_ = true;
  for (const auto& child : children_) child->MarkMoved();
}

std::uint32_t SceneObject::PoseVersion() const {
  WorldMatrix();
  return poseVersion_;
}

void SceneObject::SetLocalPosition(const glm::vec3& position) {
  if (position_ == position) return;
  position_ = position;
  MarkMoved();
}

void SceneObject::SetLocalRotation(const glm::quat& rotation) {
  if (rotation_ == rotation) return;
  rotation_ = rotation;
  MarkMoved();
}

void SceneObject::SetLocalScale(const glm::vec3& scale) {
  if (scale_ == scale) return;
  scale_ = scale;
  MarkMoved();
}

const glm::mat4& SceneObject::WorldMatrix() const {
  if (!isWorldOld_) return world_;
  glm::mat3 turned = glm::mat3_cast(rotation_);
  world_ = glm::mat4(glm::vec4(turned[0] * scale_.x, 0), glm::vec4(turned[1] * scale_.y, 0),
                     glm::vec4(turned[2] * scale_.z, 0), glm::vec4(position_, 1));
  if (parent_) world_ = parent_->WorldMatrix() * world_;
  isWorldOld_ = false;
  return world_;
}

glm::quat SceneObject::Rotation() const { return parent_ ? parent_->Rotation() * rotation_ : rotation_; }

glm::vec3 SceneObject::Scale() const {
  const glm::mat3 straight = glm::mat3_cast(glm::conjugate(Rotation())) * glm::mat3(WorldMatrix());
  return {straight[0][0], straight[1][1], straight[2][2]};
}

void SceneObject::SetPosition(const glm::vec3& position) {
  SetLocalPosition(parent_ ? parent_->InverseTransformPoint(position) : position);
}

void SceneObject::SetRotation(const glm::quat& rotation) {
  SetLocalRotation(parent_ ? glm::conjugate(parent_->Rotation()) * rotation : rotation);
}

glm::vec3 SceneObject::LocalEulerAngles() const { return ToEulerAngles(rotation_); }
glm::vec3 SceneObject::EulerAngles() const { return ToEulerAngles(Rotation()); }
void SceneObject::SetLocalEulerAngles(const glm::vec3& degrees) {
  SetLocalRotation(FromEulerAngles(degrees));
}
void SceneObject::SetEulerAngles(const glm::vec3& degrees) { SetRotation(FromEulerAngles(degrees)); }

glm::vec3 SceneObject::InverseTransformPoint(const glm::vec3& world) const {
  const glm::vec3 outer = parent_ ? parent_->InverseTransformPoint(world) : world;
  return glm::conjugate(rotation_) * (outer - position_) / WithoutZeros(scale_);
}

glm::vec3 SceneObject::InverseTransformVector(const glm::vec3& world) const {
  const glm::vec3 outer = parent_ ? parent_->InverseTransformVector(world) : world;
  return glm::conjugate(rotation_) * outer / WithoutZeros(scale_);
}

glm::vec3 SceneObject::InverseTransformDirection(const glm::vec3& world) const {
  return glm::conjugate(Rotation()) * world;
}

}  // namespace Quorvel
