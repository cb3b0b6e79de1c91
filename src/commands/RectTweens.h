#pragma once

#include "commands/ObjectRefs.h"
#include "commands/TransformTweens.h"

// Moves and scales of UI rectangles.
namespace Quorvel::Commands {

// The anchored position, x and y each with an ease of their own.
CommandDelegate MoveToSeparateEase(Handle<UiRect> rectTrans, const glm::vec2& endPosition, double duration,
                                   CommandEase easeX = {}, CommandEase easeY = {});

// Scales in the plane; the depth ends (ScaleFrom: begins) at 0, which flat things don't show.
CommandDelegate ScaleTo(Handle<UiRect> transform, const glm::vec2& endScale, double duration,
                        CommandEase ease = {});
CommandDelegate ScaleFrom(Handle<UiRect> transform, const glm::vec2& startScale, double duration,
                          CommandEase ease = {});
CommandDelegate ScaleBy(Handle<UiRect> transform, const glm::vec2& scaleFactor, double duration,
                        CommandEase ease = {});

}  // namespace Quorvel::Commands
