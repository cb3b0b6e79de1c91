#include "engine/scene/References.h"

#include "engine/scene/SceneObject.h"

namespace Quorvel {

std::vector<EngineObject*> WithComponents(EngineObject* object) {
  std::vector<EngineObject*> all{object};
  if (const auto* scene = dynamic_cast<SceneObject*>(object)) {
    for (const auto& component : scene->Components()) all.push_back(component.get());
  }
  return all;
}

}  // namespace Quorvel
