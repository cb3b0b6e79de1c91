#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/Color.h"
#include "base/Routine.h"
#include "core/types/SpriteAsset.h"

namespace Quorvel {
struct Sprite;
}

// Rich texts, the rounding of rewards, curves and colours.
namespace Quorvel::Extension {

// --- Rich text

std::string AsGoldString(int value);  // groups of three with narrow gaps between them
// With the picture behind it, or in front. No line break can part them.
std::string AsAssetString(std::string_view value, SpriteAsset asset, bool inFront = false);
std::string AsAssetString(int value, SpriteAsset asset, bool inFront = false);
std::string AsGoldCoinString(int value, bool inFront = false);
std::string AsScoreString(int value, bool inFront = false);
std::string AsDiamondString(int value, bool inFront = false);

std::string WithSize(std::string_view text, int percentageValue = 115);
std::string WithTextMaterial(std::string_view text,
                             std::string_view material = "AmsiProCond-Ultra SDF - Default");
std::string AsHighlightedName(std::string_view name, std::string_view color = "F1E571", bool bold = true);
// Shows what stands between <h> and </h> in the given material. Markers that don't pair are logged and
// removed.
std::string AsTextWithHighlights(
    std::string_view formattedMessage,
    std::string_view highlightMaterial = "AmsiProCond-Ultra SDF - FTUE Highlight");

// --- Rounding

// Rewards above 100 get round numbers, the coarser the larger they are, or multiples of customRounder.
int RoundToFinalAmount(int notRoundedGold, std::optional<int> customRounder = {});
int RoundToFinalAmount(float notRounded, std::optional<int> customRounder = {});
// To steps of 5, 10 or 25; up only from more than two thirds of a step.
int RoundPercentage(double percentage);

// --- Points

// Of length 1, or 0 for what hardly has a direction.
template <int N>
glm::vec<N, float> Normalized(const glm::vec<N, float>& vector) {
  const float length = glm::length(vector);
  return length > 0.00001f ? vector / length : glm::vec<N, float>(0);
}
// The cubic curve from start to end. The time is not clamped.
glm::vec3 Bezier4(const glm::vec3& start, const glm::vec3& controlPoint1, const glm::vec3& controlPoint2,
                  const glm::vec3& end, float time);

enum class RotationDirection { Left, Right };
// About the z axis through the pivot, in degrees. Left is clockwise.
glm::vec3 RotateAroundPivot(const glm::vec3& target, const glm::vec3& pivot, float angle,
                            RotationDirection direction = RotationDirection::Left);

// --- Colours

Color HexToColor(std::uint32_t rgba);  // 0xRRGGBBAA
bool Approximately(const Color& self, const Color& other);
glm::vec4 ToHSV(const Color& color);        // hue, saturation, value from 0 to 1, and alpha
glm::vec4 ToSimpleHSV(const Color& color);  // the hue alone

// --- Pictures from the network

// Gives the picture to the action once it has arrived. Failures are logged, and the action isn't called.
Routine LoadPicture(std::string url, std::function<void(std::shared_ptr<const Sprite>)> action);

}  // namespace Quorvel::Extension
