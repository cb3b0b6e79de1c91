/*
 * Makes, destroys, shows and relayers scene objects. Both kinds of InstantiateNew place the copy
 * first and activate it last, since the other order would wake it in the wrong place.
 */
#include "commands/extension/SceneObjectExtension.h"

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
  // If the assertion lets a null template pass, the caller still gets a valid reference, but this
  // object takes neither pos nor rot.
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

void DestroyChildren(SceneObject& go) {
  // Destroying a child can change the parent's list, so the loop runs over copied handles and
  // skips those that have become empty.
  for (const auto& child : ChildrenOf(go)) {
    if (child) child->Destroy();
  }
}

FormerLayers SetLayer(SceneObject& go, const std::string& layer, bool recursive) {
  FormerLayers former;
  const auto change = [&](SceneObject& object) {
    // The old layer has to be noted before the next line overwrites it.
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
