#pragma once

#include <ranges>

#include "engine/Engine.h"

// Scene objects found by name, made where they are missing, cleared and sorted.
namespace Quorvel::Extension {

void ToggleActive(SceneObject& go);

template <class T>
T& GetOrAddComponent(SceneObject& go) {
  return go.GetOrAdd<T>();
}
template <class T>
bool HasComponent(const SceneObject& source) {
  return source.Get<T>() != nullptr;
}

// Walks the children that there are now; it ends early when some go meanwhile.
inline auto GetChildren(const SceneObject& parent) {
  return std::views::iota(std::size_t{0}, parent.ChildCount()) |
         std::views::take_while([&parent](std::size_t i) { return i < parent.ChildCount(); }) |
         std::views::transform([&parent](std::size_t i) -> SceneObject& { return parent.Child(i); });
}
std::string GetParentName(const SceneObject& source);  // "" without a parent

// The first child of that exact name. With `recursive` everything below a child is searched before the next
// child.
SceneObject* GetChild(const SceneObject& inside, std::string_view wanted, bool recursive = false);
// The nearest ancestor of that name.
SceneObject* GetParent(const SceneObject& child, std::string_view wanted);
SceneObject& AddChild(SceneObject& parent, std::string name);
// Puts a new object between the child and nothing: it lies in the active scene.
SceneObject& AddParent(SceneObject& child, std::string name);
SceneObject& GetOrAddChild(SceneObject& parent, const std::string& name, bool recursive = false);
SceneObject& GetOrAddParent(SceneObject& child, const std::string& name);
// Children that had the name are destroyed.
SceneObject& CreateOrClearChild(SceneObject& parent, const std::string& objectName);

// Destroys the active objects below this one that the predicate accepts, the last one first.
void ClearChildren(SceneObject& go, const std::function<bool(SceneObject&)>& predicate = {});
// The same with components. What places the object stays.
void ClearComponents(SceneObject& go, const std::function<bool(Component&)>& predicate = {});

using SceneObjectOrder = std::function<bool(const SceneObject& a, const SceneObject& b)>;  // a before b
void SortChildren(SceneObject& go, const SceneObjectOrder& comparer);

// Live and active components of a class, inactive objects left out.
template <class T>
T* FindObjectOfType() {
  return Engine::Current().FindFirst<T>();
}
template <class T>
std::vector<T*> FindObjectsOfType() {
  std::vector<T*> found;
  for (const auto& scene : Engine::Current().Scenes()) {
    const std::vector<T*> more = scene->template AllBelow<T>();
    found.insert(found.end(), more.begin(), more.end());
  }
  return found;
}

}  // namespace Quorvel::Extension
