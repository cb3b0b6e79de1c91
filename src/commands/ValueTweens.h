#pragma once

#include "base/Rect.h"
#include "commands/Commands.h"
#include "commands/Ref.h"

// Tweens over references. Each captures the value it starts from (ChangeTo) or returns to (ChangeFrom) when
// it begins to run, not when it is made, and again in every further run. An ease that overshoots reaches the
// value.
namespace Quorvel {

template <class T>
concept Tweenable = std::is_floating_point_v<T> || std::is_same_v<T, glm::vec2> ||
                    std::is_same_v<T, glm::vec3> || std::is_same_v<T, glm::vec4>;
template <class T>
concept TweenableInteger = std::is_integral_v<T> && !std::is_same_v<T, bool>;

// Progress in the value's own precision.
template <class T>
using ProgressOf = std::conditional_t<std::is_same_v<T, double>, double, float>;

// A whole number as a double that keeps its fraction between the steps of a tween. The number is rounded half
// away from zero. It is read only when the reference is made: Commands::ChangeTo and its kin reload it at
// each start.
template <TweenableInteger T>
Ref<double> ToDoubleRef(Ref<T> reference) {
  auto val = std::make_shared<double>(static_cast<double>(reference.Value()));
  return Ref<double>([val] { return *val; },
                     [val, reference](const double& value) {
                       *val = value;
                       const double rounded = std::round(value);
                       if (!(rounded >= static_cast<double>(std::numeric_limits<T>::min()) &&
                             rounded < static_cast<double>(std::numeric_limits<T>::max()) + 1)) {
                         throw std::overflow_error("a tween left the range of its whole number");
                       }
                       reference.SetValue(static_cast<T>(rounded));
                     });
}

namespace Commands {

template <Tweenable T>
CommandDelegate ChangeTo(Ref<T> value, std::type_identity_t<T> end, double duration, CommandEase ease = {}) {
  auto start = std::make_shared<T>();
  return Sequence(
      Do([=] { *start = value.Value(); }),
      Duration([=](double t) { value.SetValue(*start + (end - *start) * static_cast<ProgressOf<T>>(t)); },
               duration, std::move(ease)));
}

template <Tweenable T>
CommandDelegate ChangeFrom(Ref<T> value, std::type_identity_t<T> start, double duration,
                           CommandEase ease = {}) {
  auto end = std::make_shared<T>();
  return Sequence(
      Do([=] { *end = value.Value(); }),
      Duration([=](double t) { value.SetValue(start + (*end - start) * static_cast<ProgressOf<T>>(t)); },
               duration, std::move(ease)));
}

// Adds its share in each tick to the value it finds, so that several of them, or any other change, add up.
template <Tweenable T>
CommandDelegate ChangeBy(Ref<T> value, std::type_identity_t<T> offset, double duration,
                         CommandEase ease = {}) {
  auto lastT = std::make_shared<double>(0);
  return Sequence(Do([=] { *lastT = 0; }), Duration(
                                               [=](double t) {
                                                 const auto step = static_cast<ProgressOf<T>>(t - *lastT);
                                                 value.SetValue(value.Value() + offset * step);
                                                 *lastT = t;
                                               },
                                               duration, std::move(ease)));
}

template <TweenableInteger T, class F>
CommandDelegate ChangeInteger(Ref<T> value, F&& change) {
  const Ref<double> adapter = ToDoubleRef(value);
  return Sequence(Do([=] { adapter.SetValue(static_cast<double>(value.Value())); }), change(adapter));
}
template <TweenableInteger T>
CommandDelegate ChangeTo(Ref<T> value, std::type_identity_t<T> end, double duration, CommandEase ease = {}) {
  return ChangeInteger(value, [&](const Ref<double>& adapter) {
    return ChangeTo(adapter, static_cast<double>(end), duration, std::move(ease));
  });
}
template <TweenableInteger T>
CommandDelegate ChangeFrom(Ref<T> value, std::type_identity_t<T> start, double duration,
                           CommandEase ease = {}) {
  return ChangeInteger(value, [&](const Ref<double>& adapter) {
    return ChangeFrom(adapter, static_cast<double>(start), duration, std::move(ease));
  });
}
template <TweenableInteger T>
CommandDelegate ChangeBy(Ref<T> value, std::type_identity_t<T> offset, double duration,
                         CommandEase ease = {}) {
  return ChangeInteger(value, [&](const Ref<double>& adapter) {
    return ChangeBy(adapter, static_cast<double>(offset), duration, std::move(ease));
  });
}

// Follows a target that moves meanwhile, and arrives where it is at the end.
template <Tweenable T>
CommandDelegate ChangeTo(Ref<T> value, std::type_identity_t<Ref<T>> end, double duration,
                         CommandEase ease = {}) {
  auto start = std::make_shared<T>();
  return Sequence(
      Do([=] { *start = value.Value(); }),
      Duration(
          [=](double t) { value.SetValue(*start + (end.Value() - *start) * static_cast<ProgressOf<T>>(t)); },
          duration, std::move(ease)));
}

// The anchor point (a share of width and height) travels on a straight line while the size follows the ease.
CommandDelegate ChangeTo(Ref<Rect> rect, const Rect& endRect, double duration, const glm::vec2& anchorPoint,
                         CommandEase ease = {});
CommandDelegate ChangeTo(Ref<Rect> rect, const Rect& endRect, double duration, CommandEase ease = {});
CommandDelegate ChangeFrom(Ref<Rect> rect, const Rect& startRect, double duration,
                           const glm::vec2& anchorPoint, CommandEase ease = {});
CommandDelegate ChangeFrom(Ref<Rect> rect, const Rect& startRect, double duration, CommandEase ease = {});

template <class T>
CommandDelegate ChangeTo(std::shared_ptr<IInterpolatable<T>> interpolatable, std::type_identity_t<T> endValue,
                         double duration, CommandEase ease = {}) {
  if (!interpolatable) throw ArgumentNullError("interpolatable");
  auto start = std::make_shared<T>();
  return Sequence(
      Do([=] { *start = interpolatable->GetValue(); }),
      Duration([=](double t) { interpolatable->Interpolate(*start, endValue, t); }, duration, ease));
}
template <class T>
CommandDelegate ChangeFrom(std::shared_ptr<IInterpolatable<T>> interpolatable,
                           std::type_identity_t<T> startValue, double duration, CommandEase ease = {}) {
  if (!interpolatable) throw ArgumentNullError("interpolatable");
  auto end = std::make_shared<T>();
  return Sequence(
      Do([=] { *end = interpolatable->GetValue(); }),
      Duration([=](double t) { interpolatable->Interpolate(startValue, *end, t); }, duration, ease));
}

}  // namespace Commands
}  // namespace Quorvel
