#pragma once

#include <optional>

#include "engine/render/DrawList.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// Shows a part of the world: `Size` units up and down from its position, along its own z axis; or, in
// perspective, what lies within its field of view. Several cameras draw over one another in their order; each
// sees the layers it names.
//
// Screen points are pixels of the window from the top left; viewport points go from (0, 0) at the bottom left
// to (1, 1).
class Camera : public Component {
  COMPONENT_BODY(Camera)
 public:
  Camera() : Component(DrawRole::Camera) {}
  // The first active one that draws on the window, in scene order; or none.
  static Camera* Main(const Engine& engine);

  float Size() const { return size_; }  // half the height of the view
  void SetSize(float size);
  bool IsPerspective() const { return isPerspective_; }
  void SetPerspective(bool isPerspective);
  float FieldOfView() const { return fieldOfView_; }  // degrees from its lower to its upper edge
  void SetFieldOfView(float degrees);
  // What lies nearer or farther isn't drawn. In perspective the near plane is in front of the camera.
  float NearClipPlane() const { return near_; }
  float FarClipPlane() const { return far_; }
  void SetClipPlanes(float near, float far);
  int Order() const { return order_; }  // higher ones draw later; those with a target before all others
  void SetOrder(int order);
  const std::vector<std::string>& Layers() const { return layers_; }  // none named: all
  void SetLayers(std::vector<std::string> layers);
  bool Sees(const std::string& layer) const {
    return layers_.empty() || std::ranges::find(layers_, layer) != layers_.end();
  }
  // Filled before anything is drawn; none leaves what lower cameras drew.
  const std::optional<Color>& Background() const { return background_; }
  void SetBackground(std::optional<Color> color);
  const glm::vec4& Viewport() const {
    return viewport_;
  }  // left, bottom, width, height as parts of the target
  void SetViewport(const glm::vec4& viewport);
  // Draws into this instead of the window; made with Texture::Format::Target.
  void SetTarget(TextureRef target);
  const TextureRef& Target() const { return target_; }

  glm::ivec2 TargetSize() const;  // of the texture or window that it draws into, in pixels
  float Aspect() const;           // width / height of what it draws, or what was set
  void SetAspect(std::optional<float> aspect);
  glm::mat4 WorldToClip() const;
  glm::vec3 WorldToViewport(const glm::vec3& world) const;  // z: how far in front of the camera
  glm::vec3 ViewportToWorld(const glm::vec3& viewport) const;
  glm::vec2 WorldToScreen(const glm::vec3& world) const;
  glm::vec3 ScreenToWorld(const glm::vec2& pixel, float distance = 0) const;
  // Where a screen point meets the object's own plane (its local z = 0); none when it is seen from the edge.
  std::optional<glm::vec3> PointOn(const SceneObject& object, const glm::vec2& pixel) const;

 private:
  glm::vec3 Forward() const { return Object().Rotation() * glm::vec3(0, 0, 1); }
  float HalfHeight(float distance) const;  // of what it shows at that distance

  float size_ = 11.04f;  // shows the reference canvas
  bool isPerspective_ = false;
  float fieldOfView_ = 60, near_ = -1000, far_ = 1000;
  std::optional<float> aspect_;
  int order_ = 0;
  std::vector<std::string> layers_;
  std::optional<Color> background_;
  glm::vec4 viewport_{0, 0, 1, 1};
  TextureRef target_;
};

}  // namespace Quorvel
