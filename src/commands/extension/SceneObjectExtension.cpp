#include "commands/extension/SceneObjectExtension.h"

#include "commands/extension/TransformExtension.h"
#include "core/Assert.h"
#include "engine/Engine.h"

namespace Quorvel::Extension {
namespace {

// A copy: while a tree is being destroyed, its objects stay where they are.
std::vector<Handle<SceneObject>> ChildrenOf(SceneObject& parent) {
  std::vector<Handle<SceneObject>> children;
  for (const auto& child : parent.Children()) children.emplace_back(*child);
  return children;
}

}  // namespace

void Destroy(Handle<SceneObject> object) {
  if (object) object->Destroy();
}
void Destroy(Handle<Component> component) {
  if (component) component->Destroy();
}

SceneObject& InstantiateNew(const TemplateRef& source, const glm::vec3& pos, const glm::quat& rot,
                            SceneObject* parent) {
  Assert::IsNotNull(source, "source");
  if (!source) return Engine::Current().CreateObject("missing", parent);
  SceneObject& made = source->Instantiate(parent, true);
  made.SetPosition(pos);
  made.SetRotation(rot);
  if (source->Root().Active) made.SetActive(true);
  return made;
}

SceneObject& InstantiateNew(SceneObject& source, const glm::vec3& pos, const glm::quat& rot) {
  SceneObject& made = Clone(source, nullptr, true);
  made.SetPosition(pos);
  made.SetRotation(rot);
  made.SetActive(source.ActiveSelf());
  return made;
}

void SetActiveState(SceneObject& go, bool condition) {
  if (go.ActiveSelf() != condition) go.SetActive(condition);
}
void ToggleActive(SceneObject& go) { go.SetActive(!go.ActiveSelf()); }

std::string GetParentName(const SceneObject& source) {
  return source.Parent() ? source.Parent()->Name() : "";
}

SceneObject* GetChild(const SceneObject& inside, std::string_view wanted, bool recursive) {
  for (SceneObject& child : GetChildren(inside)) {
    if (child.Name() == wanted) return &child;
    if (!recursive) continue;
    if (SceneObject* found = GetChild(child, wanted, true)) return found;
  }
  return nullptr;
}

SceneObject* GetParent(const SceneObject& child, std::string_view wanted) {
  for (SceneObject* parent = child.Parent(); parent; parent = parent->Parent()) {
    if (parent->Name() == wanted) return parent;
  }
  return nullptr;
}

SceneObject& AddChild(SceneObject& parent, std::string name) {
  return parent.GetEngine().CreateObject(std::move(name), &parent);
}

SceneObject& AddParent(SceneObject& child, std::string name) {
  SceneObject& parent = child.GetEngine().CreateObject(std::move(name));
  child.SetParent(&parent);
  Reset(child);
  return parent;
}

SceneObject& GetOrAddChild(SceneObject& parent, const std::string& name, bool recursive) {
  SceneObject* found = GetChild(parent, name, recursive);
  return found ? *found : AddChild(parent, name);
}

SceneObject& GetOrAddParent(SceneObject& child, const std::string& name) {
  SceneObject* found = GetParent(child, name);
  return found ? *found : AddParent(child, name);
}

SceneObject& CreateOrClearChild(SceneObject& parent, const std::string& objectName) {
  for (const auto& child : ChildrenOf(parent)) {
    if (child && child->Name() == objectName) child->Destroy();
  }
  return AddChild(parent, objectName);
}

void DestroyChildren(SceneObject& go) {
  for (const auto& child : ChildrenOf(go)) {
    if (child) child->Destroy();
  }
}

void ClearChildren(SceneObject& go, const std::function<bool(SceneObject&)>& predicate) {
  std::vector<Handle<SceneObject>> below;
  go.Walk([&](SceneObject& object) { below.emplace_back(object); }, false);
  while (below.size() > 1) {
    SceneObject* last = below.back().Get();
    below.pop_back();
    if (last && (!predicate || predicate(*last))) last->Destroy();
  }
}

void ClearComponents(SceneObject& go, const std::function<bool(Component&)>& predicate) {
  std::vector<Handle<Component>> components;
  for (const auto& component : go.Components()) {
    if (!dynamic_cast<UiRect*>(component.get())) components.emplace_back(component.get());
  }
  for (const Handle<Component>& component : components | std::views::reverse) {
    if (component && (!predicate || predicate(*component))) component->Destroy();
  }
}

void SortChildren(SceneObject& go, const SceneObjectOrder& comparer) {
  std::vector<SceneObject*> children;
  for (SceneObject& child : GetChildren(go)) children.push_back(&child);
  std::ranges::stable_sort(children,
                           [&](const SceneObject* a, const SceneObject* b) { return comparer(*a, *b); });
  for (SceneObject* child : children) child->SetAsLastSibling();
}

FormerLayers SetLayer(SceneObject& go, const std::string& layer, bool recursive) {
  FormerLayers former;
  const auto change = [&](SceneObject& object) {
    former.emplace_back(object, object.Layer());
    object.SetLayer(layer);
  };
  if (recursive) {
    go.Walk(change);
  } else {
    change(go);
  }
  return former;
}

}  // namespace Quorvel::Extension
