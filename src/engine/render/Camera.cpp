#include "engine/render/Camera.h"

#include "engine/Engine.h"
#include "engine/render/DrawSystem.h"

namespace Quorvel {

COMPONENT(Camera, Component,
          FIELDS((size_, As("size")), (isPerspective_, As("perspective")), (fieldOfView_, As("fieldOfView")),
                 (order_, As("order")), (layers_, As("layers")), (background_, As("background")),
                 (viewport_, As("viewport"))))

Camera* Camera::Main(const Engine& engine) {
  for (const auto& scene : engine.Scenes()) {
    for (Camera* camera : scene->AllBelow<Camera>()) {
      if (camera->IsOn() && !camera->Target()) return camera;
    }
  }
  return nullptr;
}

void Camera::SetSize(float size) {
  if (std::exchange(size_, size) != size) GetEngine().MarkChanged();
}
void Camera::SetPerspective(bool isPerspective) {
  if (std::exchange(isPerspective_, isPerspective) != isPerspective) GetEngine().MarkChanged();
}
void Camera::SetFieldOfView(float degrees) {
  if (std::exchange(fieldOfView_, degrees) != degrees) GetEngine().MarkChanged();
}
void Camera::SetClipPlanes(float near, float far) {
  if (near_ == near && far_ == far) return;
  near_ = near;
  far_ = far;
  GetEngine().MarkChanged();
}
void Camera::SetAspect(std::optional<float> aspect) {
  if (std::exchange(aspect_, aspect) != aspect) GetEngine().MarkChanged();
}
void Camera::SetOrder(int order) {
  if (std::exchange(order_, order) != order) GetEngine().MarkStructureChanged();
}
void Camera::SetLayers(std::vector<std::string> layers) {
  if (layers_ == layers) return;
  layers_ = std::move(layers);
  GetEngine().MarkStructureChanged();
}
void Camera::SetBackground(std::optional<Color> color) {
  if (std::exchange(background_, color) != color) GetEngine().MarkChanged();
}
void Camera::SetViewport(const glm::vec4& viewport) {
  if (std::exchange(viewport_, viewport) != viewport) GetEngine().MarkChanged();
}
void Camera::SetTarget(TextureRef target) {
  if (target && target->PixelFormat() != Texture::Format::Target) {
    throw std::invalid_argument("a camera draws only into target textures");
  }
  if (target_ == target) return;
  target_ = std::move(target);
  GetEngine().MarkStructureChanged();
}

glm::ivec2 Camera::TargetSize() const {
  return target_ ? glm::ivec2(target_->Width(), target_->Height())
                 : GetEngine().System<DrawSystem>().ViewSize();
}

float Camera::Aspect() const {
  if (aspect_) return *aspect_;
  const glm::vec2 size = glm::vec2(TargetSize()) * glm::vec2(viewport_.z, viewport_.w);
  return size.x > 0 && size.y > 0 ? size.x / size.y : 1;
}

float Camera::HalfHeight(float distance) const {
  if (!isPerspective_) return size_;
  return std::tan(glm::radians(std::clamp(fieldOfView_, 0.1f, 179.f)) / 2) * distance;
}

glm::mat4 Camera::WorldToClip() const {
  glm::mat4 view = glm::mat4_cast(glm::conjugate(Object().Rotation()));
  view = view * glm::translate(glm::mat4(1), -Object().Position());
  const float near = isPerspective_ ? std::max(near_, 0.01f) : near_;
  const float depth = std::max(far_ - near, 0.01f);
  const float half = HalfHeight(1), high = 1 / (half == 0 ? 1e-6f : half);
  glm::mat4 clip = glm::scale(glm::mat4(1), {high / Aspect(), high, 2 / depth});
  clip[3].z = -(far_ + near) / depth;
  if (isPerspective_) {  // the farther, the smaller
    clip[2].z = (far_ + near) / depth;
    clip[2].w = 1;
    clip[3] = {0, 0, -2 * far_ * near / depth, 0};
  }
  return clip * view;
}

glm::vec3 Camera::WorldToViewport(const glm::vec3& world) const {
  const glm::vec4 clip = WorldToClip() * glm::vec4(world, 1);
  const glm::vec2 place = glm::vec2(clip) / (clip.w == 0 ? 1e-6f : clip.w);
  return {(place + 1.f) / 2.f, glm::dot(world - Object().Position(), Forward())};
}

glm::vec3 Camera::ViewportToWorld(const glm::vec3& viewport) const {
  const float half = HalfHeight(viewport.z);
  const glm::vec3 local((viewport.x * 2 - 1) * half * Aspect(), (viewport.y * 2 - 1) * half, viewport.z);
  return Object().Position() + Object().Rotation() * local;
}

glm::vec2 Camera::WorldToScreen(const glm::vec3& world) const {
  const glm::vec2 part = glm::vec2(WorldToViewport(world)) * glm::vec2(viewport_.z, viewport_.w) +
                         glm::vec2(viewport_.x, viewport_.y);
  return glm::vec2(part.x, 1 - part.y) * glm::vec2(TargetSize());
}

glm::vec3 Camera::ScreenToWorld(const glm::vec2& pixel, float distance) const {
  const glm::vec2 part = pixel / glm::max(glm::vec2(TargetSize()), glm::vec2(1));
  const glm::vec2 inside = (glm::vec2(part.x, 1 - part.y) - glm::vec2(viewport_.x, viewport_.y)) /
                           glm::vec2(viewport_.z, viewport_.w);
  return ViewportToWorld({inside, distance});
}

std::optional<glm::vec3> Camera::PointOn(const SceneObject& object, const glm::vec2& pixel) const {
  const glm::vec3 start = ScreenToWorld(pixel), direction = ScreenToWorld(pixel, 1) - start;
  const glm::vec3 normal = object.Rotation() * glm::vec3(0, 0, 1);
  const float slope = glm::dot(direction, normal);
  if (std::abs(slope) < 1e-4f) return std::nullopt;
  return start + direction * (glm::dot(object.Position() - start, normal) / slope);
}

}  // namespace Quorvel
