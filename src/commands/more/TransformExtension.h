#pragma once

#include "engine/ui/UiRect.h"

// Single components of poses. Each call reads the whole vector, changes what its name says and writes it
// back. Where a vector is taken, only those components of it count.
namespace Quorvel::Extension {

// --- Position in the world
void SetX(SceneObject& transform, float x);
void SetY(SceneObject& transform, float y);
void SetZ(SceneObject& transform, float z);
void SetXY(SceneObject& transform, float x, float y);
void SetXZ(SceneObject& transform, float x, float z);
void SetYZ(SceneObject& transform, float y, float z);
void AddX(SceneObject& transform, float x);
void AddY(SceneObject& transform, float y);
void AddZ(SceneObject& transform, float z);

// --- Position below the parent
void SetLocalX(SceneObject& transform, float x);
void SetLocalY(SceneObject& transform, float y);
void SetLocalZ(SceneObject& transform, float z);
void SetLocalXY(SceneObject& transform, float x, float y);
void SetLocalXZ(SceneObject& transform, float x, float z);
void SetLocalYZ(SceneObject& transform, float y, float z);
void AddLocalX(SceneObject& transform, float x);
void AddLocalY(SceneObject& transform, float y);
void AddLocalZ(SceneObject& transform, float z);

// --- Anchored position and size of a rectangle
void SetAnchorX(UiRect& transform, float x);
void SetAnchorY(UiRect& transform, float y);
void SetAnchorZ(UiRect& transform, float z);
void SetSizeDeltaX(UiRect& transform, float x);
void SetSizeDeltaY(UiRect& transform, float y);

// --- Turn in degrees, and scale
void SetEulerX(SceneObject& transform, float x);
void SetEulerY(SceneObject& transform, float y);
void SetEulerZ(SceneObject& transform, float z);
void SetLocalEulerX(SceneObject& transform, float x);
void SetLocalEulerY(SceneObject& transform, float y);
void SetLocalEulerZ(SceneObject& transform, float z);
void SetLocalScaleX(SceneObject& transform, float x);
void SetLocalScaleY(SceneObject& transform, float y);
void SetLocalScaleZ(SceneObject& transform, float z);

inline void SetX(SceneObject& transform, const glm::vec3& pos) { SetX(transform, pos.x); }
inline void SetY(SceneObject& transform, const glm::vec3& pos) { SetY(transform, pos.y); }
inline void SetZ(SceneObject& transform, const glm::vec3& pos) { SetZ(transform, pos.z); }
inline void SetXY(SceneObject& transform, const glm::vec3& pos) { SetXY(transform, pos.x, pos.y); }
inline void SetXZ(SceneObject& transform, const glm::vec3& pos) { SetXZ(transform, pos.x, pos.z); }
inline void SetYZ(SceneObject& transform, const glm::vec3& pos) { SetYZ(transform, pos.y, pos.z); }
inline void AddX(SceneObject& transform, const glm::vec3& pos) { AddX(transform, pos.x); }
inline void AddY(SceneObject& transform, const glm::vec3& pos) { AddY(transform, pos.y); }
inline void AddZ(SceneObject& transform, const glm::vec3& pos) { AddZ(transform, pos.z); }
inline void SetLocalX(SceneObject& transform, const glm::vec3& pos) { SetLocalX(transform, pos.x); }
inline void SetLocalY(SceneObject& transform, const glm::vec3& pos) { SetLocalY(transform, pos.y); }
inline void SetLocalZ(SceneObject& transform, const glm::vec3& pos) { SetLocalZ(transform, pos.z); }
inline void SetLocalXY(SceneObject& transform, const glm::vec3& pos) { SetLocalXY(transform, pos.x, pos.y); }
inline void SetLocalXZ(SceneObject& transform, const glm::vec3& pos) { SetLocalXZ(transform, pos.x, pos.z); }
inline void SetLocalYZ(SceneObject& transform, const glm::vec3& pos) { SetLocalYZ(transform, pos.y, pos.z); }
inline void AddLocalX(SceneObject& transform, const glm::vec3& pos) { AddLocalX(transform, pos.x); }
inline void AddLocalY(SceneObject& transform, const glm::vec3& pos) { AddLocalY(transform, pos.y); }
inline void AddLocalZ(SceneObject& transform, const glm::vec3& pos) { AddLocalZ(transform, pos.z); }
inline void SetAnchorX(UiRect& transform, const glm::vec3& pos) { SetAnchorX(transform, pos.x); }
inline void SetAnchorY(UiRect& transform, const glm::vec3& pos) { SetAnchorY(transform, pos.y); }
inline void SetAnchorZ(UiRect& transform, const glm::vec3& pos) { SetAnchorZ(transform, pos.z); }

void Reset(SceneObject& transform);  // no move, no turn, scale 1 below its parent
// The names from the root down to the object: "Menu/Popups/Shop". Touches are reported by it.
std::string GetSceneObjectDepth(const SceneObject& transform);

}  // namespace Quorvel::Extension
