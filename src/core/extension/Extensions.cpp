#include "core/extension/Extensions.h"

#include "base/Types.h"
#include "base/Web.h"
#include "core/Assert.h"
#include "core/extension/StringExtensions.h"
#include "core/Logger.h"
#include "core/services/PictureDownloads.h"

namespace Quorvel::Extension {
namespace {

constexpr std::string_view noBreakSpace = "\u00A0";

// Halves go to the even neighbour.
int RoundToStep(int amount, int step) {
  const double steps = std::nearbyint(static_cast<double>(amount) / step);
  return static_cast<int>(std::clamp(steps * step, -2147483648.0, 2147483647.0));
}

bool Approximately(float a, float b) {
  constexpr float epsilon = std::numeric_limits<float>::denorm_min();
  return std::abs(b - a) < std::max(0.000001f * std::max(std::abs(a), std::abs(b)), epsilon * 8);
}

// Pairs each opening marker with the first closing one behind it.
bool HighlightsPair(std::vector<int> opening, std::vector<int> closing) {
  if (opening.size() != closing.size()) return false;
  for (const int begin : opening) {
    const auto end = std::ranges::find_if(closing, [begin](int position) { return position > begin; });
    if (end == closing.end()) return false;
    closing.erase(end);
  }
  return true;
}

}  // namespace

std::string AsGoldString(int value) {
  const std::string digits = fmt::format("{}", std::abs(static_cast<std::int64_t>(value)));
  std::string text = value < 0 ? "-" : "";
  for (std::size_t i = 0; i < digits.size(); ++i) {
    if (i > 0 && (digits.size() - i) % 3 == 0) text += fmt::format("<size=80%>{}</size>", noBreakSpace);
    text += digits[i];
  }
  return text;
}

std::string AsAssetString(std::string_view value, SpriteAsset asset, bool inFront) {
  const std::string icon = AsSpriteTag(asset);
  return inFront ? fmt::format("{}{}{}", icon, noBreakSpace, value)
                 : fmt::format("{}{}{}", value, noBreakSpace, icon);
}
std::string AsAssetString(int value, SpriteAsset asset, bool inFront) {
  return AsAssetString(AsGoldString(value), asset, inFront);
}
std::string AsGoldCoinString(int value, bool inFront) {
  return AsAssetString(value, SpriteAsset::GoldCoin, inFront);
}
std::string AsScoreString(int value, bool inFront) {
  return AsAssetString(value, SpriteAsset::Score, inFront);
}
std::string AsDiamondString(int value, bool inFront) {
  return AsAssetString(value, SpriteAsset::Diamond, inFront);
}

std::string WithSize(std::string_view text, int percentageValue) {
  return fmt::format("<size={}%>{}</size>", percentageValue, text);
}

std::string WithTextMaterial(std::string_view text, std::string_view material) {
  return fmt::format("<material=\"{}\">{}</material>", material, text);
}

std::string AsHighlightedName(std::string_view name, std::string_view color, bool bold) {
  return fmt::format("<color=#{}>{}{}{}</color>", color, bold ? "<B>" : "", name, bold ? "</B>" : "");
}

std::string AsTextWithHighlights(std::string_view formattedMessage, std::string_view highlightMaterial) {
  constexpr std::string_view begin = "<h>", end = "</h>";
  std::string beginTag = fmt::format("<material=\"{}\">", highlightMaterial);
  std::string endTag = "</material>";
  if (!HighlightsPair(AllIndicesOf(formattedMessage, begin), AllIndicesOf(formattedMessage, end))) {
    Logger::Log(
        LogCode::FTUEFormattingError, "Message has an incorrect formatting",
        fmt::format("The Message {} does not have valid highlight tags, all highlight tags were removed",
                    formattedMessage));
    beginTag.clear();
    endTag.clear();
  }
  return ReplaceAll(ReplaceAll(formattedMessage, begin, beginTag), end, endTag);
}

int RoundToFinalAmount(int notRoundedGold, std::optional<int> customRounder) {
  if (notRoundedGold <= 100) return notRoundedGold;
  const int step = customRounder                ? *customRounder
                   : notRoundedGold < 10'000    ? 5
                   : notRoundedGold < 100'000   ? 10
                   : notRoundedGold < 1'000'000 ? 50
                                                : 100;
  Assert::AreNotEqual(0, step);
  return step == 0 ? notRoundedGold : RoundToStep(notRoundedGold, step);
}
int RoundToFinalAmount(float notRounded, std::optional<int> customRounder) {
  const double whole = std::clamp(std::trunc(static_cast<double>(notRounded)), -2147483648.0, 2147483647.0);
  return RoundToFinalAmount(std::isnan(whole) ? 0 : static_cast<int>(whole), customRounder);
}

int RoundPercentage(double percentage) {
  const int step = percentage < 100 ? 5 : percentage < 200 ? 10 : 25;
  const double remainder = std::fmod(percentage, step);
  return static_cast<int>(percentage - remainder) + (remainder * 3 > step * 2 ? step : 0);
}

glm::vec3 Bezier4(const glm::vec3& start, const glm::vec3& controlPoint1, const glm::vec3& controlPoint2,
                  const glm::vec3& end, float time) {
  return start + time * (3.0f * (controlPoint1 - start) +
                         time * (3.0f * (start + controlPoint2) - 6.0f * controlPoint1 +
                                 time * (end + 3.0f * (controlPoint1 - controlPoint2) - start)));
}

glm::vec3 RotateAroundPivot(const glm::vec3& target, const glm::vec3& pivot, float angle,
                            RotationDirection direction) {
  const float turn = glm::radians(direction == RotationDirection::Left ? -angle : angle);
  return pivot + glm::angleAxis(turn, glm::vec3(0, 0, 1)) * (target - pivot);
}

Color HexToColor(std::uint32_t rgba) {
  const auto part = [rgba](int shift) { return static_cast<float>((rgba >> shift) & 0xFF) / 255.0f; };
  return {part(24), part(16), part(8), part(0)};
}

bool Approximately(const Color& self, const Color& other) {
  return Approximately(self.A, other.A) && Approximately(self.R, other.R) && Approximately(self.G, other.G) &&
         Approximately(self.B, other.B);
}

glm::vec4 ToHSV(const Color& color) {
  const float value = std::max({color.R, color.G, color.B});
  const float range = value - std::min({color.R, color.G, color.B});
  if (range <= 0) return {0, 0, value, color.A};
  float sixths = 0;
  if (value == color.R) {
    sixths = (color.G - color.B) / range;
  } else if (value == color.G) {
    sixths = 2 + (color.B - color.R) / range;
  } else {
    sixths = 4 + (color.R - color.G) / range;
  }
  return {(sixths < 0 ? sixths + 6 : sixths) / 6, range / value, value, color.A};
}

glm::vec4 ToSimpleHSV(const Color& color) { return {ToHSV(color).x, 0, 0, 0}; }

Routine LoadPicture(std::string url, std::function<void(std::shared_ptr<const Sprite>)> action) {
  IPictureDownloads* downloads = Service<IPictureDownloads>::Get();
  Assert::IsNotNull(downloads, "picture downloads");
  if (!downloads) co_return;
  const std::shared_ptr<const PictureDownload> download = downloads->Start(url);
  while (!download->IsDone) co_yield nullptr;
  if (!download->Error.empty()) {
    const auto address = WebAddress::Parse(url);  // the whole one can name a player
    Logger::Log(LogCode::WWWLoadSpriteError, "Error: " + download->Error,
                "requested from: " + (address ? address->Host : ""));
  } else if (action) {
    action(download->Picture);
  }
}

}  // namespace Quorvel::Extension
