/*
 * Builds commands that move, turn and scale scene objects over time. The overloads that take a
 * transform make a reference from it and pass that on, to the value tweens for positions and
 * scales and to the reference overloads here for rotations. The rotation tweens begin with a Do
 * step that stores or resets what the run starts from, in memory shared with the Duration step
 * that follows and writes a value for each progress it is given.
 */
#include "commands/TransformTweens.h"

namespace Quorvel {
namespace {

// The two axes in parallel. Each write reads the position afresh, so they never undo each other.
CommandDelegate MoveSeparately(TransformTarget object, const glm::vec3& end, double duration,
                               CommandEase easeX, CommandEase easeY, bool isLocalSpace) {
  // end.z is not used: z keeps whatever value it has at each write.
  return Commands::Parallel(
      Commands::ChangeTo(ToPositionXRef(object, isLocalSpace), end.x, duration, std::move(easeX)),
      Commands::ChangeTo(ToPositionYRef(object, isLocalSpace), end.y, duration, std::move(easeY)));
}

}  // namespace

glm::quat MixRotations(const glm::quat& from, const glm::quat& to, double t) {
  const auto b = static_cast<float>(t), a = 1 - b;
  // Mixing by component does not turn at an even speed: from identity to 180 degrees about z, t
  // 0.25 gives (0.75, 0, 0, 0.25) before normalising, which is about 37 degrees and not 45.
  const glm::quat mixed(from.w * a + to.w * b, from.x * a + to.x * b, from.y * a + to.y * b,
                        from.z * a + to.z * b);
  const float length = std::sqrt(glm::dot(mixed, mixed));
  // Opposite quaternions such as q and -q cancel out at t 0.5, and dividing by a length of 0 would
  // give no rotation at all.
  return length < 1e-6f ? from : mixed / length;
}

CommandDelegate Commands::MoveTo(TransformTarget transform, const glm::vec3& endPosition, double duration,
                                 CommandEase ease, bool isLocalSpace) {
  return ChangeTo(ToPositionRef(transform, isLocalSpace), endPosition, duration, std::move(ease));
}
CommandDelegate Commands::MoveTo(TransformTarget transform, Ref<glm::vec3> target, double duration,
                                 CommandEase ease, bool isLocalSpace) {
  // The target is not converted, so it must give positions in the space that isLocalSpace selects.
  return ChangeTo(ToPositionRef(transform, isLocalSpace), std::move(target), duration, std::move(ease));
}
CommandDelegate Commands::MoveBy(TransformTarget transform, const glm::vec3& offset, double duration,
                                 CommandEase ease, bool isLocalSpace) {
  return ChangeBy(ToPositionRef(transform, isLocalSpace), offset, duration, std::move(ease));
}
CommandDelegate Commands::MoveFrom(TransformTarget transform, const glm::vec3& startPosition, double duration,
                                   CommandEase ease, bool isLocalSpace) {
  return ChangeFrom(ToPositionRef(transform, isLocalSpace), startPosition, duration, std::move(ease));
}
CommandDelegate Commands::MoveToSeparateEase(TransformTarget sceneObject, const glm::vec3& endPosition,
                                             double duration, CommandEase easeX, CommandEase easeY) {
  return MoveSeparately(sceneObject, endPosition, duration, std::move(easeX), std::move(easeY), false);
}
CommandDelegate Commands::MoveToSeparateEaseLocal(TransformTarget sceneObject, const glm::vec3& endPosition,
                                                  double duration, CommandEase easeX, CommandEase easeY) {
  return MoveSeparately(sceneObject, endPosition, duration, std::move(easeX), std::move(easeY), true);
}

CommandDelegate Commands::RotateTo(TransformTarget transform, const glm::quat& endRotation, double duration,
                                   CommandEase ease, bool isLocalSpace) {
  return RotateTo(ToRotationRef(transform, isLocalSpace), endRotation, duration, std::move(ease));
}
// Despite its name, endRotation is the turn to add, not the rotation to arrive at.
CommandDelegate Commands::RotateBy(TransformTarget transform, const glm::quat& endRotation, double duration,
                                   CommandEase ease, bool isLocalSpace) {
  return RotateBy(ToRotationRef(transform, isLocalSpace), endRotation, duration, std::move(ease));
}
CommandDelegate Commands::RotateFrom(TransformTarget transform, const glm::quat& startRotation,
                                     double duration, CommandEase ease, bool isLocalSpace) {
  return RotateFrom(ToRotationRef(transform, isLocalSpace), startRotation, duration, std::move(ease));
}

// The sign of endRotation matters: q and -q are the same orientation, but MixRotations reaches
// them by opposite ways round.
CommandDelegate Commands::RotateTo(Ref<glm::quat> rotation, const glm::quat& endRotation, double duration,
                                   CommandEase ease) {
  // The lambdas hold copies of what they capture, so the start lives behind a shared pointer for
  // Do to fill and Duration to read. All runs of one command use the same slot.
  auto start = std::make_shared<glm::quat>();
  return Sequence(
      Do([=] { *start = rotation.Value(); }),
      Duration([=](double t) { rotation.SetValue(MixRotations(*start, endRotation, t)); }, duration, ease));
}
CommandDelegate Commands::RotateFrom(Ref<glm::quat> rotation, const glm::quat& startRotation, double duration,
                                     CommandEase ease) {
  auto end = std::make_shared<glm::quat>();
  return Sequence(
      Do([=] { *end = rotation.Value(); }),
      Duration([=](double t) { rotation.SetValue(MixRotations(startRotation, *end, t)); }, duration, ease));
}

CommandDelegate Commands::RotateBy(Ref<glm::quat> rotation, const glm::quat& offsetRotation, double duration,
                                   CommandEase ease) {
  auto lastT = std::make_shared<double>(0);
  // Without this reset a second run would begin by undoing the turn of the first, as its first
  // step would lead from 1 back to about 0.
  return Sequence(Do([=] { *lastT = 0; }),
                  Duration(
                      [=](double t) {
                        const auto turned = [&](double share) {
                          return MixRotations(glm::identity<glm::quat>(), offsetRotation, share);
                        };
                        // Leaves just the step since the last tick: for an offset of 90 degrees,
                        // going from t 0.5 to 1 adds 90 - 45 = 45. All shares turn about one axis,
                        // so the steps add up to the offset. The step is applied to the rotation
                        // found now, so other changes survive; as the right factor it turns about
                        // the rotation's own axes.
                        rotation.SetValue(rotation.Value() * (turned(t) * glm::inverse(turned(*lastT))));
                        *lastT = t;
                      },
                      duration, std::move(ease)));
}

CommandDelegate Commands::RotateTo(Ref<float> rotation, float endRotation, double duration, CommandEase ease,
                                   RotationType type) {
  auto start = std::make_shared<float>(rotation.Value());
  return Sequence(Do([=] { *start = rotation.Value(); }),
                  Duration(
                      [=](double progress) {
                        const auto t = static_cast<float>(std::clamp(progress, 0.0, 1.0));
                        float way = endRotation - *start;
                        if (type == RotationType::Right) {
                          throw InvalidOperationError("RotationType.Right not implemented yet!");
                        }
                        if (type == RotationType::Shortest) {
                          // Brings the difference into 0 to 360: from 350 to 10 it is -340, floor
                          // gives -1, and -340 + 360 = 20. The clamp catches rounding at the ends.
                          way = std::clamp(way - std::floor(way / 360) * 360, 0.0f, 360.0f);
                          // From 10 to 350 the 340 becomes -20, so the angle ends at -10. Exactly
                          // 180 is kept, so a half turn always counts upwards.
                          if (way > 180) way -= 360;
                        }
                        rotation.SetValue(*start + way * t);
                      },
                      duration, std::move(ease)));
}

CommandDelegate Commands::ScaleTo(TransformTarget transform, float endScale, double duration,
                                  CommandEase ease) {
  return ScaleTo(transform, glm::vec3(endScale), duration, std::move(ease));
}
CommandDelegate Commands::ScaleTo(TransformTarget transform, const glm::vec3& endScale, double duration,
                                  CommandEase ease) {
  return ChangeTo(ToScaleRef(transform), endScale, duration, std::move(ease));
}
CommandDelegate Commands::ScaleFrom(TransformTarget transform, float startScale, double duration,
                                    CommandEase ease) {
  return ScaleFrom(transform, glm::vec3(startScale), duration, std::move(ease));
}
CommandDelegate Commands::ScaleFrom(TransformTarget transform, const glm::vec3& startScale, double duration,
                                    CommandEase ease) {
  return ChangeFrom(ToScaleRef(transform), startScale, duration, std::move(ease));
}
CommandDelegate Commands::ScaleBy(TransformTarget transform, float scaleFactor, double duration,
                                  CommandEase ease) {
  return ScaleBy(transform, glm::vec3(scaleFactor), duration, std::move(ease));
}
// The factor grows from 1 and each tick multiplies by its growth: a scale of 3 with factor 2 is
// 4.5 at t 0.5, then times 2 / 1.5 makes 6.
CommandDelegate Commands::ScaleBy(TransformTarget transform, const glm::vec3& scaleFactor, double duration,
                                  CommandEase ease) {
  return ScaleBy(ToScaleRef(transform), scaleFactor, duration, std::move(ease));
}

CommandDelegate Commands::PulsateScale(Ref<glm::vec3> scale, float amount, double duration) {
  auto back = std::make_shared<CommandDelegate>();
  // The way back is made before the scale grows, as its end value is read right here. Defer
  // fetches it only when its turn comes; passing *back directly would copy the delegate while it
  // is still empty.
  return Sequence(Do([=] { *back = ChangeTo(scale, scale.Value(), duration * 0.5, Ease::Smooth()); }),
                  ScaleBy(scale, glm::vec3(1 + amount), duration * 0.5, Ease::Smooth()),
                  Defer([back] { return *back; }));
}
// Here amount is added: 0.2 takes 2 to 2.2, where the vector overload would reach 2.4.
CommandDelegate Commands::PulsateScale(Ref<float> scale, float amount, double duration) {
  auto back = std::make_shared<CommandDelegate>();
  return Sequence(Do([=] { *back = ChangeTo(scale, scale.Value(), duration * 0.5, Ease::Smooth()); }),
                  ChangeBy(scale, amount, duration * 0.5, Ease::Smooth()), Defer([back] { return *back; }));
}

CommandDelegate Commands::SwitchState(TransformTarget go, bool dissolve, float appearTime, float dissolveTime,
                                      float scale, CommandEase ease) {
  const Ref<glm::vec3> size = ToScaleRef(go);
  if (!ease) ease = dissolve ? Ease::OutSin() : Ease::OutBounce();
  return Sequence(
      Do([=] {
        // The object may be destroyed between making and running. The size reference copes with
        // that by itself, but the calls below bypass it.
        if (!go) return;
        // Done when dissolving too, so that an inactive object is switched on before it shrinks.
        go->SetActive(true);
        // Must come before ChangeTo, which takes its start from the scale it finds. The scale the
        // object had before plays no part.
        go->SetLocalScale(glm::vec3(dissolve ? scale : 0));
      }),
      ChangeTo(size, glm::vec3(dissolve ? 0 : scale), dissolve ? dissolveTime : appearTime, ease));
}

// With the defaults the scale goes to 1.1, 0.95 and 1, taking 0.1 for each. It ends at scale, not
// at the size the object had before. The parameters are taken by value because the coroutine still
// needs them after the call has returned.
Routine Commands::PlayScaleHighlight(TransformTarget transform, float time, float scale) {
  co_yield ScaleTo(transform, scale * 1.1f, time / 3, Ease::InOutSin());
  co_yield ScaleTo(transform, scale * 0.95f, time / 3, Ease::InOutSin());
  co_yield ScaleTo(transform, scale, time / 3, Ease::InOutSin());
}

}  // namespace Quorvel
