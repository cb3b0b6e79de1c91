#include "engine/scene/SceneObject.h"

#include "engine/Engine.h"

namespace Quorvel {

SceneObject::SceneObject(Engine& engine, std::string name) : engine_(engine), name_(std::move(name)) {}
SceneObject::~SceneObject() = default;

std::string SceneObject::Path() const {
  const SceneObject* parent = Parent();
  return parent ? parent->Path() + '/' + name_ : name_;
}

SceneObject* SceneObject::Parent() const { return parent_ && !parent_->isSceneRoot_ ? parent_ : nullptr; }

void SceneObject::SetActive(bool active) {
  if (activeSelf_ == active || (active && isDestroyed_)) return;
  activeSelf_ = active;
  engine_.MarkStructureChanged();
  RefreshActivity();
}

void SceneObject::SetLayer(std::string layer, bool withChildren) {
  engine_.MarkStructureChanged();
  if (withChildren) {
    for (const auto& child : children_) child->SetLayer(layer, true);
  }
  layer_ = std::move(layer);
}

std::unique_ptr<SceneObject> SceneObject::Release() {
  std::vector<std::unique_ptr<SceneObject>>& siblings = parent_->children_;
  const auto place = std::ranges::find(siblings, this, &std::unique_ptr<SceneObject>::get);
  std::unique_ptr<SceneObject> self = std::move(*place);
  siblings.erase(place);
  parent_ = nullptr;
  engine_.MarkStructureChanged();
  MarkMoved();
  return self;
}

void SceneObject::Attach(std::unique_ptr<SceneObject> child) {
  child->parent_ = this;
  child->isWorldOld_ = false;  // so that the mark reaches everything below it
  child->MarkMoved();
  children_.push_back(std::move(child));
  engine_.MarkStructureChanged();
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPose) {
  if (!parent) parent = engine_.activeScene_;
  if (parent == parent_ || isSceneRoot_ || isDestroyed_) return;
  if (parent->IsBelow(*this)) {
    Log::Error("{} cannot move below itself", Path());
    return;
  }
  const glm::vec3 position = Position(), scale = Scale();
  const glm::quat rotation = Rotation();
  parent->Attach(Release());
  if (keepWorldPose) {
    SetPosition(position);
    SetRotation(rotation);
    const glm::vec3 outer = parent->Scale();
    SetLocalScale({outer.x == 0 ? scale_.x : scale.x / outer.x, outer.y == 0 ? scale_.y : scale.y / outer.y,
                   outer.z == 0 ? scale_.z : scale.z / outer.z});
  }
  RefreshActivity();
}

std::size_t SceneObject::SiblingIndex() const {
  if (!parent_) return 0;
  const auto place = std::ranges::find(parent_->children_, this, &std::unique_ptr<SceneObject>::get);
  return static_cast<std::size_t>(place - parent_->children_.begin());
}

void SceneObject::SetSiblingIndex(std::size_t index) {
  if (!parent_) return;
  auto& siblings = parent_->children_;
  const std::size_t from = SiblingIndex(), to = std::min(index, siblings.size() - 1);
  const auto at = [&](std::size_t i) { return siblings.begin() + static_cast<std::ptrdiff_t>(i); };
  if (from < to) std::rotate(at(from), at(from + 1), at(to + 1));
  if (from > to) std::rotate(at(to), at(from), at(from + 1));
  engine_.MarkStructureChanged();
}

bool SceneObject::IsBelow(const SceneObject& ancestor) const {
  for (const SceneObject* at = this; at; at = at->parent_) {
    if (at == &ancestor) return true;
  }
  return false;
}

SceneObject* SceneObject::Find(std::string_view path) const {
  const std::size_t slash = path.find('/');
  for (const auto& child : children_) {
    if (child->name_ != path.substr(0, slash)) continue;
    if (slash == std::string_view::npos) return child.get();
    if (SceneObject* found = child->Find(path.substr(slash + 1))) return found;
  }
  return nullptr;
}

Component& SceneObject::Add(const ClassInfo& type) {
  if (!type.Create) throw std::invalid_argument(fmt::format("{} is abstract", type.Name));
  // Create gives the whole object; its Component part may lie elsewhere in it.
  auto* component = static_cast<Component*>(type.CastTo(typeid(Component), type.Create()));
  component->object_ = this;
  components_.emplace_back(component);
  if (isActive_) RefreshActivity();
  return *component;
}

void SceneObject::CollectActivity(bool parentActive, std::vector<Component*>& on,
                                  std::vector<Component*>& off) {
  isActive_ = parentActive && activeSelf_;
  for (const auto& component : components_) {
    const bool wasActive = component->isActive_;
    component->isActive_ = isActive_;
    if (isActive_ && !wasActive) on.push_back(component.get());
    if (!isActive_ && wasActive) off.push_back(component.get());
  }
  for (const auto& child : children_) {
    if (isActive_ || child->isActive_) child->CollectActivity(isActive_, on, off);
  }
}

void SceneObject::RefreshActivity() {
  std::vector<Component*> on, off;
  CollectActivity(!parent_ || parent_->isActive_, on, off);
  // Handles, as any call may destroy or deactivate what comes later.
  const auto each = [](const std::vector<Component*>& components, auto&& call) {
    std::vector<Handle<Component>> handles(components.begin(), components.end());
    for (const Handle<Component>& handle : handles) {
      if (Component* component = handle.Get()) call(*component);
    }
  };
  each(off, [&](Component& component) {
    if (component.isActive_) return;
    engine_.EndRoutines(component);
    engine_.SwitchOff(component);
  });
  if (on.empty()) return;
  const std::vector<Handle<Component>> handles(on.begin(), on.end());
  for (const Handle<Component>& handle : handles) {
    Component* component = handle.Get();
    if (!component || component->hasWoken_ || !component->isActive_) continue;
    component->hasWoken_ = true;
    Guarded(component->Class().Name, [&] { component->OnWake(); });
  }
  for (const Handle<Component>& handle : handles) {
    if (Component* component = handle.Get()) engine_.SwitchOn(*component);
  }
}

void SceneObject::Destroy() {
  if (isDestroyed_ || isSceneRoot_) return;
  isDestroyed_ = true;
  engine_.pendingDestroy_.push_back(Release());
}

}  // namespace Quorvel
