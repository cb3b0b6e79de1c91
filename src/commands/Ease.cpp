/*
 * Makes easing functions as closures over their parameters. The In shapes come from powers, a
 * cubic formula or the EaseIn functions, and OutEase and InOutEase derive the other forms by
 * mirroring and joining them. The composites take finished eases and average them, chain them or
 * give each a share of the time. Parameters are captured by value, so a returned ease doesn't
 * depend on the arguments it was made from.
 */
#include "commands/Ease.h"

#include "base/EaseIn.h"
#include "base/Errors.h"

namespace Quorvel {
namespace {

// Called while the ease is being made, so a bad count throws there and not in the middle of a
// running command. The step eases divide by this count.
void CheckNumStepsGreaterThanZero(int numSteps) {
  if (numSteps < 1) throw ArgumentOutOfRangeError("numSteps", numSteps, "numStep must be > 0");
}

}  // namespace

CommandEase Ease::Linear() {
  return [](double t) { return t; };
}
CommandEase Ease::InPolynomial(double power) {
  return [power](double t) { return std::pow(t, power); };
}
CommandEase Ease::OutPolynomial(double power) { return OutEase(InPolynomial(power)); }
CommandEase Ease::InOutPolynomial(double power) {
  return InOutEase(InPolynomial(power), OutPolynomial(power));
}
CommandEase Ease::InQuad() { return InPolynomial(2); }
CommandEase Ease::OutQuad() { return OutPolynomial(2); }
CommandEase Ease::InOutQuad() { return InOutPolynomial(2); }
CommandEase Ease::InCubic() { return InPolynomial(3); }
CommandEase Ease::OutCubic() { return OutPolynomial(3); }
CommandEase Ease::InOutCubic() { return InOutPolynomial(3); }
CommandEase Ease::InQuart() { return InPolynomial(4); }
CommandEase Ease::OutQuart() { return OutPolynomial(4); }
CommandEase Ease::InOutQuart() { return InOutPolynomial(4); }
CommandEase Ease::InQuint() { return InPolynomial(5); }
CommandEase Ease::OutQuint() { return OutPolynomial(5); }
CommandEase Ease::InOutQuint() { return InOutPolynomial(5); }

CommandEase Ease::InSin() { return EaseIn::Sin; }
CommandEase Ease::InExpo() { return EaseIn::Expo; }
CommandEase Ease::InCirc() { return EaseIn::Circ; }
CommandEase Ease::Elastic(double amplitude, double period) {
  return [amplitude, period](double t) { return EaseIn::Elastic(t, amplitude, period); };
}
CommandEase Ease::InElastic() { return Elastic(); }
CommandEase Ease::InBack(double amplitude) {
  return [amplitude](double t) { return EaseIn::Back(t, amplitude); };
}
CommandEase Ease::OutBack(double amplitude) { return OutEase(InBack(amplitude)); }
CommandEase Ease::InOutBack(double amplitude) {
  // InOutEase halves what each half returns, and the doubled amplitude counters that.
  return InOutEase(InBack(2 * amplitude), OutEase(InBack(2 * amplitude)));
}

CommandEase Ease::InBounce() { return EaseIn::Bounce; }
CommandEase Ease::OutSin() { return OutEase(InSin()); }
CommandEase Ease::InOutSin() { return InOutEase(InSin(), OutEase(InSin())); }
CommandEase Ease::OutExpo() { return OutEase(InExpo()); }
CommandEase Ease::InOutExpo() { return InOutEase(InExpo(), OutEase(InExpo())); }
CommandEase Ease::OutCirc() { return OutEase(InCirc()); }
CommandEase Ease::InOutCirc() { return InOutEase(InCirc(), OutEase(InCirc())); }
CommandEase Ease::OutElastic() { return OutEase(Elastic()); }
CommandEase Ease::InOutElastic() { return InOutEase(Elastic(), OutEase(Elastic())); }
CommandEase Ease::OutBounce() { return OutEase(InBounce()); }
CommandEase Ease::InOutBounce() { return InOutEase(InBounce(), OutEase(InBounce())); }

// The first two terms run from 0 to 1 with flat ends. Each tangent term is 0 at both ends and adds
// slope at one of them only, so the tangents never move the end points. With the tangents 0 and 1,
// t = 0.5 gives 0.5 - 0.125 = 0.375.
CommandEase Ease::InHermite(double startTangent, double endTangent) {
  return [=](double t) {
    const double t2 = t * t, t3 = t2 * t;
    return 3 * t2 - 2 * t3 + startTangent * (t3 - 2 * t2 + t) + endTangent * (t3 - t2);
  };
}
// Mirroring swaps the ends: the result starts with the slope endTangent and ends with
// startTangent.
CommandEase Ease::OutHermite(double startTangent, double endTangent) {
  return OutEase(InHermite(startTangent, endTangent));
}
CommandEase Ease::InOutHermite(double startTangent, double endTangent) {
  return InHermite(startTangent, endTangent);
}
CommandEase Ease::Smooth() { return InHermite(0, 0); }

CommandEase Ease::RoundStep(int numSteps) {
  CheckNumStepsGreaterThanZero(numSteps);
  // With 2 steps, t = 0.25 is rounded from 0.5 to 0, and t = 0.75 from 1.5 to 2, which gives 1.
  return [numSteps](double t) { return std::nearbyint(numSteps * t) / numSteps; };
}
CommandEase Ease::CeilStep(int numSteps) {
  CheckNumStepsGreaterThanZero(numSteps);
  // Already on the first step just after 0: with 4 steps, t = 0.1 gives 0.25.
  return [numSteps](double t) { return std::ceil(numSteps * t) / numSteps; };
}
CommandEase Ease::FloorStep(int numSteps) {
  CheckNumStepsGreaterThanZero(numSteps);
  // Reaches 1 only at the very end: with 4 steps, t = 0.99 still gives 0.75.
  return [numSteps](double t) { return std::floor(numSteps * t) / numSteps; };
}

CommandEase Ease::OutEase(CommandEase inEase) {
  // Runs the ease backwards and upside down. InQuad at t = 0.25 becomes 1 - 0.75 * 0.75 = 0.4375.
  return [inEase = std::move(inEase)](double t) { return 1 - inEase(1 - t); };
}

CommandEase Ease::InOutEase(CommandEase inEase, CommandEase outEase) {
  return [inEase = std::move(inEase), outEase = std::move(outEase)](double t) {
    // Each half gets its own full 0 to 1. The halves meet without a jump only if inEase ends at 1
    // and outEase starts at 0.
    return t < 0.5 ? 0.5 * inEase(2 * t) : 0.5 * outEase(2 * (t - 0.5)) + 0.5;
  };
}

CommandEase Ease::AverageComposite(std::vector<CommandEase> eases) {
  return [eases = std::move(eases)](double t) {
    double sum = 0;
    for (const CommandEase& ease : eases) sum += ease(t);
    return sum / static_cast<double>(eases.size());
  };
}

CommandEase Ease::SequentialComposite(std::vector<CommandEase> eases) {
  return [eases = std::move(eases)](double t) {
    const auto count = static_cast<double>(eases.size());
    const double slice = std::trunc(count * t);
    // At t = 1 the slice equals the count and would index past the end. An empty list also leaves
    // here, with 1.
    if (slice >= count) return 1.0;
    if (slice < 0) return 0.0;
    // With two eases, t = 0.75 falls in slice 1, halfway through it, so the result is
    // (eases[1](0.5) + 1) / 2.
    return (eases[static_cast<std::size_t>(slice)]((t - slice / count) / (1 / count)) + slice) / count;
  };
}

CommandEase Ease::ChainComposite(std::vector<CommandEase> eases) {
  return [eases = std::move(eases)](double t) {
    // The order matters, and an empty list hands t back unchanged.
    for (const CommandEase& ease : eases) t = ease(t);
    return t;
  };
}

CommandEase Ease::WeightedComposite(double weightOne, CommandEase easeOne, double weightTwo,
                                    CommandEase easeTwo, double weightThree, CommandEase easeThree) {
  // The weights set each curve's share of the time; it covers a third of the way in that share.
  const double sum = weightOne + weightTwo + weightThree;
  // With the weights 1, 2 and 1, t = 0.5 lies at 2 of 4, halfway through the second share, and
  // gives (easeTwo(0.5) + 1) / 3.
  return [=](double t) {
    const double at = sum * t;
    const auto third = [](const CommandEase& ease, double place, double length, int index) {
      // A share without length counts as finished, which avoids 0 / 0 when weightThree is 0 and t
      // is 1.
      return (ease(length > 0 ? place / length : 1) + index) / 3;
    };
    if (at < weightOne) return third(easeOne, at, weightOne, 0);
    if (at < weightOne + weightTwo) return third(easeTwo, at - weightOne, weightTwo, 1);
    return third(easeThree, at - weightOne - weightTwo, weightThree, 2);
  };
}

}  // namespace Quorvel
