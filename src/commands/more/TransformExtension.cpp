#include "commands/more/TransformExtension.h"

namespace Quorvel::Extension {

namespace {

// Writes the numbers that are given and keeps the others.
constexpr float keep = std::numeric_limits<float>::quiet_NaN();
glm::vec3 With(const glm::vec3& whole, float x, float y, float z) {
  return {std::isnan(x) ? whole.x : x, std::isnan(y) ? whole.y : y, std::isnan(z) ? whole.z : z};
}

void Place(SceneObject& transform, float x, float y, float z) {
  transform.SetPosition(With(transform.Position(), x, y, z));
}
void PlaceLocally(SceneObject& transform, float x, float y, float z) {
  transform.SetLocalPosition(With(transform.LocalPosition(), x, y, z));
}
void Turn(SceneObject& transform, float x, float y, float z) {
  transform.SetEulerAngles(With(transform.EulerAngles(), x, y, z));
}
void TurnLocally(SceneObject& transform, float x, float y, float z) {
  transform.SetLocalEulerAngles(With(transform.LocalEulerAngles(), x, y, z));
}
void Scale(SceneObject& transform, float x, float y, float z) {
  transform.SetLocalScale(With(transform.LocalScale(), x, y, z));
}
void Anchor(UiRect& transform, float x, float y, float z) {
  transform.SetAnchoredPosition3D(With(transform.AnchoredPosition3D(), x, y, z));
}

}  // namespace

void SetX(SceneObject& transform, float x) { Place(transform, x, keep, keep); }
void SetY(SceneObject& transform, float y) { Place(transform, keep, y, keep); }
void SetZ(SceneObject& transform, float z) { Place(transform, keep, keep, z); }
void SetXY(SceneObject& transform, float x, float y) { Place(transform, x, y, keep); }
void SetXZ(SceneObject& transform, float x, float z) { Place(transform, x, keep, z); }
void SetYZ(SceneObject& transform, float y, float z) { Place(transform, keep, y, z); }
void AddX(SceneObject& transform, float x) {
  transform.SetPosition(transform.Position() + glm::vec3(x, 0, 0));
}
void AddY(SceneObject& transform, float y) {
  transform.SetPosition(transform.Position() + glm::vec3(0, y, 0));
}
void AddZ(SceneObject& transform, float z) {
  transform.SetPosition(transform.Position() + glm::vec3(0, 0, z));
}

void SetLocalX(SceneObject& transform, float x) { PlaceLocally(transform, x, keep, keep); }
void SetLocalY(SceneObject& transform, float y) { PlaceLocally(transform, keep, y, keep); }
void SetLocalZ(SceneObject& transform, float z) { PlaceLocally(transform, keep, keep, z); }
void SetLocalXY(SceneObject& transform, float x, float y) { PlaceLocally(transform, x, y, keep); }
void SetLocalXZ(SceneObject& transform, float x, float z) { PlaceLocally(transform, x, keep, z); }
void SetLocalYZ(SceneObject& transform, float y, float z) { PlaceLocally(transform, keep, y, z); }
void AddLocalX(SceneObject& transform, float x) {
  transform.SetLocalPosition(transform.LocalPosition() + glm::vec3(x, 0, 0));
}
void AddLocalY(SceneObject& transform, float y) {
  transform.SetLocalPosition(transform.LocalPosition() + glm::vec3(0, y, 0));
}
void AddLocalZ(SceneObject& transform, float z) {
  transform.SetLocalPosition(transform.LocalPosition() + glm::vec3(0, 0, z));
}

void SetAnchorX(UiRect& transform, float x) { Anchor(transform, x, keep, keep); }
void SetAnchorY(UiRect& transform, float y) { Anchor(transform, keep, y, keep); }
void SetAnchorZ(UiRect& transform, float z) { Anchor(transform, keep, keep, z); }
void SetSizeDeltaX(UiRect& transform, float x) { transform.SetSizeDelta({x, transform.SizeDelta().y}); }
void SetSizeDeltaY(UiRect& transform, float y) { transform.SetSizeDelta({transform.SizeDelta().x, y}); }

void SetEulerX(SceneObject& transform, float x) { Turn(transform, x, keep, keep); }
void SetEulerY(SceneObject& transform, float y) { Turn(transform, keep, y, keep); }
void SetEulerZ(SceneObject& transform, float z) { Turn(transform, keep, keep, z); }
void SetLocalEulerX(SceneObject& transform, float x) { TurnLocally(transform, x, keep, keep); }
void SetLocalEulerY(SceneObject& transform, float y) { TurnLocally(transform, keep, y, keep); }
void SetLocalEulerZ(SceneObject& transform, float z) { TurnLocally(transform, keep, keep, z); }
void SetLocalScaleX(SceneObject& transform, float x) { Scale(transform, x, keep, keep); }
void SetLocalScaleY(SceneObject& transform, float y) { Scale(transform, keep, y, keep); }
void SetLocalScaleZ(SceneObject& transform, float z) { Scale(transform, keep, keep, z); }

void Reset(SceneObject& transform) {
  transform.SetLocalPosition(glm::vec3(0));
  transform.SetLocalRotation(glm::identity<glm::quat>());
  transform.SetLocalScale(glm::vec3(1));
}

std::string GetSceneObjectDepth(const SceneObject& transform) { return transform.Path(); }

}  // namespace Quorvel::Extension
