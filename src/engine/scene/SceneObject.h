#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

#include "base/Vectors.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// A thing in the scene: a name, a pose in the one 3D world, children in order, and components. x points
// right, y up, and larger z lies further away. Sprites, UI rectangles and particles all hang on scene
// objects.
//
// The parent owns its children. Keep a Handle<SceneObject> beyond the current frame, never a pointer.
class SceneObject final : public EngineObject {
 public:
  SceneObject(Engine& engine, std::string name);
  ~SceneObject() override;

  Engine& GetEngine() const { return engine_; }
  const std::string& Name() const { return name_; }
  void SetName(std::string name) { name_ = std::move(name); }
  std::string Path() const;  // "Menu/Popups/Shop", the scene's own root left out

  // The object's own flag. It is active only when all its ancestors are, too.
  bool ActiveSelf() const { return activeSelf_; }
  bool IsActive() const { return isActive_; }
  void SetActive(bool active);

  // What cameras see: an object draws in its own layer ("Default" from the start).
  const std::string& Layer() const { return layer_; }
  void SetLayer(std::string layer, bool withChildren = false);

  // --- hierarchy ---
  SceneObject* Parent() const;  // none for objects that lie directly in a scene
  // None moves it into the active scene.
  void SetParent(SceneObject* parent, bool keepWorldPose = true);
  std::size_t ChildCount() const { return children_.size(); }
  SceneObject& Child(std::size_t index) const { return *children_[index]; }
  const std::vector<std::unique_ptr<SceneObject>>& Children() const { return children_; }
  std::size_t SiblingIndex() const;
  void SetSiblingIndex(std::size_t index);  // beyond the end means last
  void SetAsFirstSibling() { SetSiblingIndex(0); }
  void SetAsLastSibling() { SetSiblingIndex(static_cast<std::size_t>(-1)); }
  bool IsBelow(const SceneObject& ancestor) const;  // true for the ancestor itself
  // A child by its path "a/b"; inactive ones count. None when there is none.
  SceneObject* Find(std::string_view path) const;

  // --- pose ---
  const glm::vec3& LocalPosition() const { return position_; }
  const glm::quat& LocalRotation() const { return rotation_; }
  const glm::vec3& LocalScale() const { return scale_; }
  void SetLocalPosition(const glm::vec3& position);
  void SetLocalRotation(const glm::quat& rotation);
  void SetLocalScale(const glm::vec3& scale);
  glm::vec3 Position() const { return glm::vec3(WorldMatrix()[3]); }
  glm::quat Rotation() const;
  glm::vec3 Scale() const;  // in the world; exact only without skew
  void SetPosition(const glm::vec3& position);
  void SetRotation(const glm::quat& rotation);
  // Degrees, turned about z first, then x, then y; read back as 0 to below 360. A half turn about y reads (0,
  // 180, 0).
  glm::vec3 LocalEulerAngles() const;
  glm::vec3 EulerAngles() const;
  void SetLocalEulerAngles(const glm::vec3& degrees);
  void SetEulerAngles(const glm::vec3& degrees);

  const glm::mat4& WorldMatrix() const;
  glm::vec3 TransformPoint(const glm::vec3& local) const {
    return glm::vec3(WorldMatrix() * glm::vec4(local, 1));
  }
  glm::vec3 TransformVector(const glm::vec3& local) const {
    return glm::vec3(WorldMatrix() * glm::vec4(local, 0));
  }
  // An axis scaled to 0 counts as 1 here, so that nothing becomes infinite.
  glm::vec3 InverseTransformPoint(const glm::vec3& world) const;
  glm::vec3 InverseTransformVector(const glm::vec3& world) const;
  glm::vec3 InverseTransformDirection(const glm::vec3& world) const;  // turned only, not scaled
  glm::vec3 Right() const { return Rotation() * glm::vec3(1, 0, 0); }
  glm::vec3 Up() const { return Rotation() * glm::vec3(0, 1, 0); }

  // Grows whenever this object or an ancestor moves, turns or is scaled; not when a child does.
  std::uint32_t PoseVersion() const;
  // Grows with each SetLocalPosition or SetPosition, also when the place stays the same.
  std::uint32_t PositionWrites() const { return positionWrites_; }

  // --- components ---
  template <class T>
  T& Add() {
    return static_cast<T&>(Add(T::StaticClass()));
  }
  Component& Add(const ClassInfo& type);
  // By class, base class or interface; the first in order, or none.
  template <class T>
  T* Get() const {
    for (const auto& component : components_) {
      if (T* found = dynamic_cast<T*>(component.get())) return found;
    }
    return nullptr;
  }
  template <class T>
  T& GetOrAdd() {
    T* found = Get<T>();
    return found ? *found : Add<T>();
  }
  template <class T>
  T* GetAbove() const {  // this object or its nearest ancestor that has one
    for (const SceneObject* at = this; at; at = at->parent_) {
      if (T* found = at->Get<T>()) return found;
    }
    return nullptr;
  }
  template <class T>
  T* GetBelow(bool inactiveToo = false) const {  // this object or the first one below it, depth first
    if (!inactiveToo && !activeSelf_) return nullptr;
    if (T* found = Get<T>()) return found;
    for (const auto& child : children_) {
      if (T* found = child->GetBelow<T>(inactiveToo)) return found;
    }
    return nullptr;
  }
  template <class T>
  std::vector<T*> AllBelow(bool inactiveToo = false) const {
    std::vector<T*> found;
    Walk(
        [&](SceneObject& object) {
          for (const auto& component : object.components_) {
            if (T* one = dynamic_cast<T*>(component.get())) found.push_back(one);
          }
        },
        inactiveToo);
    return found;
  }
  const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }
  // How many have left it one by one: whoever remembers some of them looks again when this grows.
  std::uint32_t RemovedComponents() const { return removedComponents_; }
  // This object and everything below it, depth first. `visit` must not change the hierarchy.
  template <class F>
  void Walk(F&& visit, bool inactiveToo = true) const {
    if (!inactiveToo && !activeSelf_) return;
    visit(const_cast<SceneObject&>(*this));
    for (const auto& child : children_) child->Walk(visit, inactiveToo);
  }

  // Leaves the parent at once, lives until the end of the frame, then goes with everything below it.
  void Destroy();
  bool IsDestroyed() const { return isDestroyed_; }

 private:
  friend class Engine;
  friend class Component;
  std::unique_ptr<SceneObject> Release();  // out of its parent's list
  void Attach(std::unique_ptr<SceneObject> child);
  void RefreshActivity();
  void CollectActivity(bool parentActive, std::vector<Component*>& on, std::vector<Component*>& off);
  void MarkMoved();

  Engine& engine_;
  std::string name_;
  std::string layer_ = "Default";
  SceneObject* parent_ = nullptr;
  std::vector<std::unique_ptr<SceneObject>> children_;
  std::vector<std::unique_ptr<Component>> components_;
  bool activeSelf_ = true;
  bool isActive_ = false;
  bool isSceneRoot_ = false;
  bool isDestroyed_ = false;

  glm::vec3 position_{0};
  glm::quat rotation_ = glm::identity<glm::quat>();
  glm::vec3 scale_{1};
  mutable glm::mat4 world_{1};
  mutable bool isWorldOld_ = true;
  std::uint32_t poseVersion_ = 1;
  std::uint32_t positionWrites_ = 0;
  std::uint32_t removedComponents_ = 0;
};

}  // namespace Quorvel
