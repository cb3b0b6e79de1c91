/*
 * Finds scene objects by name among children or ancestors, adds them where the search fails, and
 * clears or reorders what lies below an object. The functions that destroy or sort first collect
 * their objects in a list of their own, because those steps change the lists they would otherwise
 * be walking.
 */
#include "commands/more/SceneTree.h"

#include "commands/extension/SceneObjectExtension.h"
#include "commands/more/TransformExtension.h"

namespace Quorvel::Extension {

void ToggleActive(SceneObject& go) { go.SetActive(!go.ActiveSelf()); }

std::string GetParentName(const SceneObject& source) {
  return source.Parent() ? source.Parent()->Name() : "";
}

SceneObject* GetChild(const SceneObject& inside, std::string_view wanted, bool recursive) {
  for (SceneObject& child : GetChildren(inside)) {
    // A child's own name is tested before anything below it, so with recursion a match deep in the
    // first child still wins over the second child itself.
    if (child.Name() == wanted) return &child;
    if (!recursive) continue;
    if (SceneObject* found = GetChild(child, wanted, true)) return found;
  }
  return nullptr;
}

SceneObject* GetParent(const SceneObject& child, std::string_view wanted) {
  // Starts above the child, so the child's own name never counts.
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
  // Has to follow SetParent, so that it acts on the child under its new parent.
  Reset(child);
  return parent;
}

SceneObject& GetOrAddChild(SceneObject& parent, const std::string& name, bool recursive) {
  // A recursive search may return an object far below, but a missing one is added directly under
  // the parent.
  SceneObject* found = GetChild(parent, name, recursive);
  return found ? *found : AddChild(parent, name);
}

SceneObject& GetOrAddParent(SceneObject& child, const std::string& name) {
  SceneObject* found = GetParent(child, name);
  return found ? *found : AddParent(child, name);
}

SceneObject& CreateOrClearChild(SceneObject& parent, const std::string& objectName) {
  std::vector<Handle<SceneObject>> old;
  for (const auto& child : parent.Children()) {
    if (child->Name() == objectName) old.emplace_back(*child);
  }
  DestroyAll(old);
  return AddChild(parent, objectName);
}

void ClearChildren(SceneObject& go, const std::function<bool(SceneObject&)>& predicate) {
  std::vector<Handle<SceneObject>> below;
  go.Walk([&](SceneObject& object) { below.emplace_back(object); }, false);
  // The first entry is the object itself and has to stay, so the loop stops at one. Going
  // backwards reaches objects before those they lie under.
  while (below.size() > 1) {
    // Empty if the object went while others were being destroyed.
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
  // Stable, so children that the comparer ranks equal keep their order.
  std::ranges::stable_sort(children,
                           [&](const SceneObject* a, const SceneObject* b) { return comparer(*a, *b); });
  // Moving each to the end in sorted order leaves them sorted: B, C, A stays so after A, becomes
  // C, A, B after B, and A, B, C after C.
  for (SceneObject* child : children) child->SetAsLastSibling();
}

}  // namespace Quorvel::Extension
