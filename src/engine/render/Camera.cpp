#include "engine/render/Camera.h"

#include "engine/Engine.h"
#include "engine/render/DrawSystem.h"

namespace Quorvel {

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
  const glm::vec2 size = glm::vec2(TargetSize()) * glm::vec2(viewport_.z, viewport_.w);
  return size.x > 0 && size.y > 0 ? size.x / size.y : 1;
}

glm::mat4 Camera::WorldToClip() const {
  const float half = size_ == 0 ? 1e-6f : size_;
  glm::mat4 view = glm::mat4_cast(glm::conjugate(Object().Rotation()));
  view = view * glm::translate(glm::mat4(1), -Object().Position());
  return glm::scale(glm::mat4(1), {1 / (half * Aspect()), 1 / half, 1}) * view;
}

glm::vec3 Camera::WorldToViewport(const glm::vec3& world) const {
  const glm::vec4 clip = WorldToClip() * glm::vec4(world, 1);
  return {(clip.x + 1) / 2, (clip.y + 1) / 2, clip.z};
}

glm::vec3 Camera::ViewportToWorld(const glm::vec3& viewport) const {
  const glm::vec3 local((viewport.x * 2 - 1) * size_ * Aspect(), (viewport.y * 2 - 1) * size_, viewport.z);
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
  const glm::vec3 start = ScreenToWorld(pixel), direction = Object().Rotation() * glm::vec3(0, 0, 1);
  const glm::vec3 normal = object.Rotation() * glm::vec3(0, 0, 1);
  const float slope = glm::dot(direction, normal);
  if (std::abs(slope) < 1e-4f) return std::nullopt;
  return start + direction * (glm::dot(object.Position() - start, normal) / slope);
}

COMPONENT(Camera, Component,
          FIELDS((size_, As("size")), (order_, As("order")), (layers_, As("layers")),
                 (background_, As("background")), (viewport_, As("viewport"))))

}  // namespace Quorvel
