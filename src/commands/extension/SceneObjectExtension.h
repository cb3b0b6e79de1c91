#pragma once

#include "engine/template/Template.h"

// Scene objects: made and destroyed, shown, and moved to other layers.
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

// Moves an object to another layer, with everything below it if wanted, and tells where each one was.
using FormerLayers = std::vector<std::pair<Handle<SceneObject>, std::string>>;
FormerLayers SetLayer(SceneObject& go, const std::string& layer, bool recursive = false);

}  // namespace Quorvel::Extension
