#pragma once

#include <functional>
#include <initializer_list>
#include <vector>

namespace Quorvel {

// Maps the linear progress of a command (0 to 1) to the progress that is applied. It may leave 0..1 on the
// way.
using CommandEase = std::function<double(double)>;

// All curves of the game. An In curve starts slowly, its Out form ends slowly, InOut does both.
namespace Ease {

CommandEase Linear();
CommandEase InPolynomial(double power);
CommandEase OutPolynomial(double power);
CommandEase InOutPolynomial(double power);
CommandEase InQuad();
CommandEase OutQuad();
CommandEase InOutQuad();
CommandEase InCubic();
CommandEase OutCubic();
CommandEase InOutCubic();
CommandEase InQuart();
CommandEase OutQuart();
CommandEase InOutQuart();
CommandEase InQuint();
CommandEase OutQuint();
CommandEase InOutQuint();
CommandEase InSin();
CommandEase OutSin();
CommandEase InOutSin();
CommandEase InExpo();
CommandEase OutExpo();
CommandEase InOutExpo();
CommandEase InCirc();
CommandEase OutCirc();
CommandEase InOutCirc();
CommandEase Elastic(double amplitude = 1, double period = 0.3);
CommandEase InElastic();
CommandEase OutElastic();
CommandEase InOutElastic();
// Pulls back before it goes. Each half of InOutBack swings with twice the amplitude.
CommandEase InBack(double amplitude = 0.2);
CommandEase OutBack(double amplitude = 0.2);
CommandEase InOutBack(double amplitude = 0.2);
CommandEase InBounce();
CommandEase OutBounce();
CommandEase InOutBounce();
// Cubic curves by their slopes at both ends. InOutHermite is not mirrored.
CommandEase InHermite(double startTangent = 0, double endTangent = 1);
CommandEase OutHermite(double startTangent = 0, double endTangent = 1);
CommandEase InOutHermite(double startTangent = 0, double endTangent = 0);
CommandEase Smooth();
CommandEase RoundStep(int numSteps = 1);  // halves go to the even step
CommandEase CeilStep(int numSteps = 1);
CommandEase FloorStep(int numSteps = 1);

CommandEase OutEase(CommandEase inEase);
CommandEase InOutEase(CommandEase inEase, CommandEase outEase);
CommandEase AverageComposite(std::vector<CommandEase> eases);
CommandEase SequentialComposite(std::vector<CommandEase> eases);  // each has its own slice of time and way
CommandEase ChainComposite(std::vector<CommandEase> eases);  // each works on the result of the one before
CommandEase WeightedComposite(double weightOne, CommandEase easeOne, double weightTwo, CommandEase easeTwo,
                              double weightThree, CommandEase easeThree);

}  // namespace Ease
}  // namespace Quorvel
