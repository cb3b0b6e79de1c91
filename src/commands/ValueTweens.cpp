/*
 * Tweens a rectangle so that a chosen anchor point leads its movement. ChangeTo and ChangeFrom
 * store the missing end of the tween in a Do step at the start of each run, then write what Mix
 * returns for each progress; the overloads without an anchor point use the middle.
 */
#include "commands/ValueTweens.h"

namespace Quorvel {
namespace {

glm::vec2 PointOf(const Rect& rect, const glm::vec2& share) {
  return {rect.X + rect.Width * share.x, rect.Y + rect.Height * share.y};
}

// With the middle as anchor, {0, 0, 100, 100} to {100, 0, 200, 100} at progress 0.5 gives width
// 150 and anchor x 125, so X is 125 - 75 = 50.
Rect Mix(const Rect& start, const Rect& end, const glm::vec2& anchorPoint, double progress) {
  const auto t = static_cast<float>(progress);
  const float width = start.Width + (end.Width - start.Width) * t;
  const float height = start.Height + (end.Height - start.Height) * t;
  const glm::vec2 from = PointOf(start, anchorPoint), to = PointOf(end, anchorPoint);
  // Only the anchor is clamped: at t 1.1 the width in that example becomes 210 while the anchor
  // stays at 200, so the rectangle swells around its goal without being carried past it.
  const glm::vec2 anchor = from + (to - from) * std::clamp(t, 0.0f, 1.0f);
  return {anchor.x - anchorPoint.x * width, anchor.y - anchorPoint.y * height, width, height};
}

constexpr glm::vec2 middle{0.5f, 0.5f};

}  // namespace

CommandDelegate Commands::ChangeTo(Ref<Rect> rect, const Rect& endRect, double duration,
                                   const glm::vec2& anchorPoint, CommandEase ease) {
  auto start = std::make_shared<Rect>();
  return Sequence(Do([=] { *start = rect.Value(); }),
                  Duration([=](double t) { rect.SetValue(Mix(*start, endRect, anchorPoint, t)); }, duration,
                           std::move(ease)));
}
CommandDelegate Commands::ChangeTo(Ref<Rect> rect, const Rect& endRect, double duration, CommandEase ease) {
  return ChangeTo(std::move(rect), endRect, duration, middle, std::move(ease));
}

CommandDelegate Commands::ChangeFrom(Ref<Rect> rect, const Rect& startRect, double duration,
                                     const glm::vec2& anchorPoint, CommandEase ease) {
  auto end = std::make_shared<Rect>();
  return Sequence(Do([=] { *end = rect.Value(); }),
                  Duration([=](double t) { rect.SetValue(Mix(startRect, *end, anchorPoint, t)); }, duration,
                           std::move(ease)));
}
CommandDelegate Commands::ChangeFrom(Ref<Rect> rect, const Rect& startRect, double duration,
                                     CommandEase ease) {
  return ChangeFrom(std::move(rect), startRect, duration, middle, std::move(ease));
}

}  // namespace Quorvel
