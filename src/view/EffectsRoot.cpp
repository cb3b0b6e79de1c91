#include "view/EffectsRoot.h"

#include "engine/Engine.h"

namespace Quorvel::View {

namespace {

// Marks the root, so that it is found again.
class LevelEffects : public Component {
  COMPONENT_BODY(LevelEffects)
};
COMPONENT(LevelEffects, Component)

}  // namespace

SceneObject& EffectsRoot(Engine& engine) {
  static Handle<LevelEffects> last;  // there is one at a time
  if (!last || &last->GetEngine() != &engine) last = engine.FindFirst<LevelEffects>();
  if (!last) last = engine.CreateObject("effects").Add<LevelEffects>();
  return last->Object();
}

void ClearEffects(Engine& engine) { EffectsRoot(engine).Destroy(); }

void DetachEffect(SceneObject& effect) { effect.SetParent(&EffectsRoot(effect.GetEngine())); }

}  // namespace Quorvel::View
