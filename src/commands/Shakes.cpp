/*
 * Builds commands that swing a value about a base, by random points, a fixed list of factors or
 * sine waves. Where the base is the value at the start of the run, a Defer or a leading Do reads
 * it, because the value may still change after the command is made. What the later steps need is
 * kept behind shared pointers or in Ref cells that the closures capture. The more complex commands
 * are put together from the simpler ones, such as Wiggle from Oscillate and the squashes from
 * Wobble.
 */
#include "commands/Shakes.h"

#include <numbers>

#include "core/extension/Extensions.h"

namespace Quorvel {
namespace {

constexpr float twoPi = 2 * std::numbers::pi_v<float>;

// One leg of the rhythm: the multiple of the base size to reach, and the time for it in sixtieths
// of a second.
struct ShakeStep {
  float Factor;
  int Frames;
};
// The factors swing below and above 1 by ever smaller amounts and end on exactly 1, so the last
// step lands on the base size. The frames add up to 27, or 0.45 seconds.
constexpr std::array<ShakeStep, 11> shakeRhythm{{{0.75f, 1},
                                                 {1.25f, 2},
                                                 {0.78f, 2},
                                                 {1.09f, 2},
                                                 {0.92f, 2},
                                                 {1.04f, 3},
                                                 {0.975f, 3},
                                                 {1.01f, 3},
                                                 {0.99f, 3},
                                                 {1.005f, 3},
                                                 {1, 3}}};

void CheckNumShakes(int numShakes) {
  if (numShakes < 1) throw ArgumentOutOfRangeError("numBounces", "Must be larger than 0.");
}

// Twelve shakes a second, rounded up: 0.45 seconds give 5.4 and so 6. A duration of 0 gives 0,
// which CheckNumShakes refuses.
int ShakesIn(double duration) { return static_cast<int>(std::ceil(static_cast<float>(duration) * 12)); }

float RandomBetween(float low, float high) { return Random::Shared().Range(low, high); }

// Inside the unit disc or ball.
template <class V>
V RandomPoint() {
  V point;
  for (int i = 0; i < V::length(); ++i) point[i] = RandomBetween(-1, 1);
  const float length = glm::length(point);
  // The draw is from a square or cube, whose corners lie outside the disc or ball. Such a point
  // keeps its direction and gets a new random length of at most 1.
  return length > 1 ? point / length * RandomBetween(0, 1) : point;
}

template <class V>
CommandDelegate ShakeVector(Ref<V> vector, V amount, int numShakes, double duration) {
  CheckNumShakes(numShakes);
  // One step more than there are shakes, for the way back: 4 shakes in 0.5 seconds make 5 steps of
  // 0.1 seconds.
  const double step = duration / (numShakes + 1);
  return Commands::Defer([=] {
    const V base = vector.Value();
    CommandList steps;
    for (int i = 0; i < numShakes; ++i) {
      // Each target is measured from the base and not from the last point, so the shakes don't
      // drift away.
      steps.push_back(Commands::ChangeTo(vector, base + RandomPoint<V>() * amount, step));
    }
    steps.push_back(Commands::ChangeTo(vector, base, step));
    return Commands::Sequence(std::move(steps));
  });
}

// A random turn of at most `amount` degrees. Three angles within the limit can add up to a larger
// turn, so the total is measured and cut back.
glm::quat RandomRotation(float amount) {
  const glm::quat identity = glm::identity<glm::quat>();
  glm::quat drawn = FromEulerAngles(
      {RandomBetween(-amount, amount), RandomBetween(-amount, amount), RandomBetween(-amount, amount)});
  if (drawn.w < 0) drawn = -drawn;  // the short way from the identity
  const float dot = drawn.w;
  // Rounding can push w above 1, where acos has no result, hence the min. Turns too small to
  // measure count as 0.
  const float angle = dot > 0.999999f ? 0 : 2 * glm::degrees(std::acos(std::min(dot, 1.0f)));
  // With an amount of 30 and a drawn turn of 45 degrees, the mix goes at most 30 / 45 of the way
  // from the identity.
  return angle > amount ? MixRotations(identity, drawn, RandomBetween(0, amount / angle)) : drawn;
}

}  // namespace

CommandDelegate Commands::ShakeBy(Ref<float> reference, float baseSize, bool limitMin) {
  CommandList steps;
  for (const ShakeStep& step : shakeRhythm) {
    // With limitMin the factors below 1 become 1, so the value only swells. For a base size of 2
    // the first target is then 2 and not 1.5.
    const float factor = std::max(step.Factor, limitMin ? 1.0f : 0.0f);
    steps.push_back(ChangeTo(reference, baseSize * factor, step.Frames / 60.0, Ease::InOutSin()));
  }
  return Sequence(std::move(steps));
}

CommandDelegate Commands::ShakeTransform(TransformTarget t, bool limitMin) {
  const Ref<glm::vec3> scale = ToScaleRef(t);
  // Treats the scale as one number: x is read, and a write sets all three axes to the same value.
  const Ref<float> uniform([=] { return scale.Value().x; },
                           [=](const float& value) { scale.SetValue(glm::vec3(value)); });
  // The base size is read here, while the command is being made, and not when it starts.
  return ShakeBy(uniform, uniform.Value(), limitMin);
}

CommandDelegate Commands::Shake(Ref<glm::vec2> vector, const glm::vec2& amount, int numShakes,
                                double duration) {
  return ShakeVector(std::move(vector), amount, numShakes, duration);
}
CommandDelegate Commands::Shake(Ref<glm::vec2> vector, const glm::vec2& amount, double duration) {
  return ShakeVector(std::move(vector), amount, ShakesIn(duration), duration);
}
CommandDelegate Commands::Shake(Ref<glm::vec2> vector, float amount, double duration) {
  return Shake(std::move(vector), glm::vec2(amount), duration);
}
CommandDelegate Commands::Shake(Ref<glm::vec3> vector, const glm::vec3& amount, int numShakes,
                                double duration) {
  return ShakeVector(std::move(vector), amount, numShakes, duration);
}
CommandDelegate Commands::Shake(Ref<glm::vec3> vector, const glm::vec3& amount, double duration) {
  return ShakeVector(std::move(vector), amount, ShakesIn(duration), duration);
}
CommandDelegate Commands::Shake(Ref<glm::vec3> vector, float amount, int numShakes, double duration) {
  return ShakeVector(std::move(vector), glm::vec3(amount), numShakes, duration);
}
CommandDelegate Commands::Shake(Ref<glm::vec3> vector, float amount, double duration) {
  return Shake(std::move(vector), glm::vec3(amount), duration);
}

CommandDelegate Commands::Shake(Ref<glm::quat> rotation, float amount, int numShakes, double duration) {
  // Written as a negated range so that NaN is refused too.
  if (!(amount > 0 && amount <= 180)) throw ArgumentOutOfRangeError("amount", "Must be larger than 0.");
  CheckNumShakes(numShakes);
  const double step = duration / (numShakes + 1);
  return Defer([=] {
    // Read when the shake starts. The random turns are multiplied on its right, so they are about
    // the axes of the rotated object.
    const glm::quat base = rotation.Value();
    CommandList steps;
    for (int i = 0; i < numShakes; ++i)
      steps.push_back(RotateTo(rotation, base * RandomRotation(amount), step));
    steps.push_back(RotateTo(rotation, base, step));
    return Sequence(std::move(steps));
  });
}
CommandDelegate Commands::Shake(Ref<glm::quat> rotation, float amount, double duration) {
  return Shake(std::move(rotation), amount, ShakesIn(duration), duration);
}

// One full sine wave on top of the starting value. From 50 with an amount of 10 and even progress,
// it reaches 60 at a quarter, 50 at half, 40 at three quarters and 50 at the end.
CommandDelegate Commands::Oscillate(Ref<float> single, float amount, double duration, CommandEase ease) {
  auto base = std::make_shared<float>(0);
  return Sequence(
      Do([=] { *base = single.Value(); }),
      Duration([=](double t) { single.SetValue(*base + std::sin(static_cast<float>(t) * twoPi) * amount); },
               duration, std::move(ease)));
}

// Lets Oscillate swing a plain angle in degrees and turns each value into a rotation about `axis`,
// which may have any length but 0.
CommandDelegate Commands::Wiggle(Ref<glm::quat> rotation, float amount, double duration,
                                 const glm::vec3& axis) {
  struct State {
    glm::quat Start;
    float Angle = 0;
  };
  auto state = std::make_shared<State>();
  const Ref<float> angle(
      [state] { return state->Angle; },
      [=](const float& value) {
        state->Angle = value;
        // Built from the starting rotation each time, so rounding errors don't pile up over the
        // frames.
        rotation.SetValue(state->Start * glm::angleAxis(glm::radians(value), glm::normalize(axis)));
      });
  // This must come before Oscillate, which takes the current angle as its base; a leftover angle
  // from an earlier run would shift the whole swing.
  return Sequence(Do([=] { *state = {rotation.Value(), 0}; }),
                  Oscillate(angle, amount, duration, Ease::Smooth()));
}

CommandDelegate Commands::Wobble(Ref<float> single, float amount, double duration) {
  // Dies down to a hundredth, whatever the amount. Without a positive one there is nothing to wobble.
  const float decay = amount > 0 ? std::log(100 * amount) : 0;
  const float swing = std::max(amount, 0.0f);
  auto base = std::make_shared<float>(0);
  return Sequence(Do([=] { *base = single.Value(); }),
                  Duration(
                      [=](double progress) {
                        const auto t = static_cast<float>(progress);
                        // Three sine waves under a falling envelope. For an amount of 0.5 the
                        // divisor grows from 1 to 50, so the envelope shrinks from 0.5 to 0.01.
                        single.SetValue(*base + swing * std::sin(3 * t * twoPi) / std::exp(decay * t));
                      },
                      duration),
                  Do([=] { single.SetValue(*base); }));
}

// Wobbles x and sets y so that x * y keeps its starting value. From a scale of (1, 1), an x of
// 1.25 gives a y of 0.8. The last step puts the exact starting scale back.
CommandDelegate Commands::SquashAndStretch(Ref<glm::vec2> scale, float amplitude, double duration) {
  auto start = std::make_shared<glm::vec2>();
  return Sequence(Do([=] { *start = scale.Value(); }),
                  Parallel(Wobble(MakePartRef(scale, &glm::vec2::x), amplitude, duration),
                           Duration(
                               [=](double) {
                                 glm::vec2 size = scale.Value();
                                 // No y can keep the area at a width of 0, so the scale stays as
                                 // it is for that moment.
                                 if (size.x == 0) return;
                                 size.y = start->x * start->y / size.x;
                                 scale.SetValue(size);
                               },
                               duration)),
                  Do([=] { scale.SetValue(*start); }));
}

CommandDelegate Commands::SquashAndStretch(Ref<glm::vec3> scale, float amplitude, double duration,
                                           const glm::vec3& normal, const glm::vec3& tangent) {
  // Checked before normalizing, as a vector without length has no direction.
  if (glm::length(normal) == 0) throw InvalidOperationError("Normal must have non-zero magnitude.");
  if (glm::length(tangent) == 0) throw InvalidOperationError("Tangent must have non-zero magnitude.");
  const glm::vec3 up = Extension::Normalized(normal), side = Extension::Normalized(tangent),
                  rest = glm::cross(up, side);
  // Shows the 3D scale as a 2D one, with the part along the tangent as x and the part along the
  // normal as y. Reading and writing back gives the same scale only if normal and tangent are
  // perpendicular.
  const Ref<glm::vec2> plane(
      [=] {
        const glm::vec3 value = scale.Value();
        return glm::vec2(glm::dot(value, side), glm::dot(value, up));
      },
      [=](const glm::vec2& size) {
        // The part along the third axis is taken from the current scale and put back unchanged. It
        // doesn't matter which way `rest` points, since its sign cancels out.
        scale.SetValue(side * size.x + up * size.y + rest * glm::dot(scale.Value(), rest));
      });
  return SquashAndStretch(plane, amplitude, duration);
}

CommandDelegate Commands::ScaleSquashAndStretchTo(Ref<glm::vec3> scale, const glm::vec3& endScale,
                                                  float amplitude, double duration, const glm::vec3& normal,
                                                  const glm::vec3& tangent) {
  // The squash is a factor around 1 and the base is the scale without it. In cells of their own
  // they can be animated separately, and only their product is written to the real scale: a base
  // of 2 and a squash of 1.1 give 2.2. The base arrives after a quarter of the duration, while the
  // squash goes on to the end.
  const auto squash = Ref<glm::vec3>::Create(glm::vec3(1)), base = Ref<glm::vec3>::Create(glm::vec3(0));
  return Sequence(
      Do([=] { base.SetValue(scale.Value()); }),
      Parallel(SquashAndStretch(squash, amplitude, duration, normal, tangent),
               ChangeTo(base, endScale, duration * 0.25, Ease::Smooth()),
               Duration([=](double) { scale.SetValue(squash.Value() * base.Value()); }, duration)));
}

CommandDelegate Commands::ScaleSquashAndStretchFrom(Ref<glm::vec3> scale, const glm::vec3& startScale,
                                                    float amplitude, double duration, const glm::vec3& normal,
                                                    const glm::vec3& tangent) {
  auto target = std::make_shared<glm::vec3>();
  return Sequence(
      Do([=] {
        *target = scale.Value();
        // The old scale must be saved first, since this overwrites it.
        scale.SetValue(startScale);
      }),
      Defer([=] { return ScaleSquashAndStretchTo(scale, *target, amplitude, duration, normal, tangent); }));
}

}  // namespace Quorvel
