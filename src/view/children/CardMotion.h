#pragma once

#include "commands/TransformTweens.h"

// Ways that several decorations move their card.
namespace Quorvel::View {

// The card's own turn in the plane, in degrees from -180 to 180.
Ref<float> LocalTurnOf(SceneObject& card);
// Grows to `scale` with a swing, after a moment.
CommandDelegate SwellTo(SceneObject& card, double delay, double duration, float scale, double amplitude,
                        double period);

}  // namespace Quorvel::View
