#pragma once

#include <ranges>

#include "engine/template/Template.h"

// Scene objects: made, found by name, cleared and sorted.
namespace Quorvel::Extension {

// Nothing for none. An object leaves its parent at once; both live to the end of the frame.
void Destroy(Handle<SceneObject> object);
void Destroy(Handle<Component> component);

// At a place in the world, where it already is when it wakes. Without a parent it lies in the active scene.
SceneObject& InstantiateNew(const TemplateRef& source, const glm::vec3& pos = glm::vec3(0),
                            const glm::quat& rot = glm::identity<glm::quat>(), SceneObject* parent = nullptr);
SceneObject& InstantiateNew(SceneObject& source, const glm::vec3& pos = glm::vec3(0),
                            const glm::quat& rot = glm::identity<glm::quat>());
template <std::derived_from<Component> T>
T& InstantiateNew(T& source, const glm::vec3& pos = glm::vec3(0),
                  const glm::quat& rot = glm::identity<glm::quat>()) {
  const auto& components = source.Object().Components();
  const auto place =
      std::ranges::find(components, &source, [](const auto& one) -> const Component* { return one.get(); });
  SceneObject& made = InstantiateNew(source.Object(), pos, rot);
  return static_cast<T&>(*made.Components()[static_cast<std::size_t>(place - components.begin())]);
}

// Adds copies of the template to the parent, or destroys the last ones, until there are as many as wanted.
template <std::derived_from<Component> T>
void MatchCount(std::vector<Handle<T>>& copies, std::size_t wanted, const TemplateRef& source,
                SceneObject& parent) {
  while (copies.size() > wanted) {
    copies.back()->Object().Destroy();
    copies.pop_back();
  }
  while (copies.size() < wanted) copies.emplace_back(source->Instantiate(&parent).template Get<T>());
}

void SetActiveState(SceneObject& go, bool condition);  // does nothing when it is so already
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

void DestroyChildren(SceneObject& go);
// Those of them that are left, and empties the list. Components go with their objects.
template <class T>
void DestroyAll(std::vector<Handle<T>>& list) {
  for (const Handle<T>& one : std::exchange(list, {})) {
    if (!one) continue;
    if constexpr (std::is_same_v<T, SceneObject>) {
      one->Destroy();
    } else {
      one->Object().Destroy();
    }
  }
}
// Destroys the active objects below this one that the predicate accepts, the last one first.
void ClearChildren(SceneObject& go, const std::function<bool(SceneObject&)>& predicate = {});
// The same with components. What places the object stays.
void ClearComponents(SceneObject& go, const std::function<bool(Component&)>& predicate = {});

using SceneObjectOrder = std::function<bool(const SceneObject& a, const SceneObject& b)>;  // a before b
void SortChildren(SceneObject& go, const SceneObjectOrder& comparer);

// Moves an object to another layer, with everything below it if wanted, and tells where each one was.
using FormerLayers = std::vector<std::pair<Handle<SceneObject>, std::string>>;
FormerLayers SetLayer(SceneObject& go, const std::string& layer, bool recursive = false);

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
