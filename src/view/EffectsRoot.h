#pragma once

#include "engine/scene/SceneObject.h"

namespace Quorvel::View {

// The place of effects that outlive their card: a flying hammer, a die, coins. The level clears it when it
// starts anew, so that nothing is left behind.
SceneObject& EffectsRoot(Engine& engine);
void ClearEffects(Engine& engine);
// Out of its card, at the same place on screen.
void DetachEffect(SceneObject& effect);

}  // namespace Quorvel::View
