/*
 * Adapts tweens to UI rectangles. Moves animate the parts of the anchored position, while scales
 * widen the 2D value to three components and go to the overloads that take the rectangle's object.
 */
#include "commands/RectTweens.h"

namespace Quorvel {
namespace {

// The handle is tested before it is followed, so an empty one throws while the command is being
// made.
TransformTarget ObjectOf(Handle<UiRect> transform) {
  if (!transform) throw ArgumentNullError("transform");
  return transform->Object();
}

}  // namespace

CommandDelegate Commands::MoveToSeparateEase(Handle<UiRect> rectTrans, const glm::vec2& endPosition,
                                             double duration, CommandEase easeX, CommandEase easeY) {
  const Ref<glm::vec2> position = ToAnchorRef(rectTrans);
  // The two tweens run side by side on one position, each through a reference to its own
  // component, so neither sets the other's axis to a value of its own.
  return Parallel(ChangeTo(MakePartRef(position, &glm::vec2::x), endPosition.x, duration, std::move(easeX)),
                  ChangeTo(MakePartRef(position, &glm::vec2::y), endPosition.y, duration, std::move(easeY)));
}

CommandDelegate Commands::ScaleTo(Handle<UiRect> transform, const glm::vec2& endScale, double duration,
                                  CommandEase ease) {
  return ScaleTo(ObjectOf(transform), glm::vec3(endScale, 0), duration, std::move(ease));
}
CommandDelegate Commands::ScaleFrom(Handle<UiRect> transform, const glm::vec2& startScale, double duration,
                                    CommandEase ease) {
  return ScaleFrom(ObjectOf(transform), glm::vec3(startScale, 0), duration, std::move(ease));
}
CommandDelegate Commands::ScaleBy(Handle<UiRect> transform, const glm::vec2& scaleFactor, double duration,
                                  CommandEase ease) {
  return ScaleBy(ObjectOf(transform), glm::vec3(scaleFactor, 0), duration, std::move(ease));
}

}  // namespace Quorvel
