#include "meta/wheel/LuckyWheelAddressable.h"

#include "base/Text.h"
#include "core/Assert.h"
#include "meta/wheel/LuckyWheel.h"

namespace Quorvel {
namespace {

// In the order of the enumeration.
constexpr std::string_view pictures[] = {"WheelBack",    "Background",    "Frame",     "Center",  "BackGlow",
                                         "Header",       "LampOn",        "LampOff",   "Pointer", "Stoppers",
                                         "WedgeJackpot", "WedgeGlow",     "WheelGlow", "PU_Glow", "Rays_Back",
                                         "PU_Rays",      "Glow_Explosion"};
static_assert(std::size(pictures) == LuckyWheelAddressable::PictureCount);

}  // namespace

LuckyWheelAddressable::LuckyWheelAddressable(const std::string& skin)
    : SkinnedEventAddressable(skin, BasePath, false) {
  Assert::IsTrue(!IsBlank(skin), "a skin");
}

std::shared_ptr<LuckyWheelAddressable> LuckyWheelAddressable::Get(const LuckyWheel& wheel) {
  return wheel.skin.empty() ? nullptr : std::make_shared<LuckyWheelAddressable>(wheel.skin);
}

std::string LuckyWheelAddressable::KeyOf(Picture picture) const {
  return fmt::format("{}[{}]", WheelPath(), pictures[static_cast<std::size_t>(picture)]);
}
std::string LuckyWheelAddressable::Wedge(int index) const {
  return fmt::format("{}[wedge_{}]", WheelPath(), index);
}

std::string LuckyWheelAddressable::InfoBackgroundAddress() const { return InfoPath() + "[Panel]"; }
std::string LuckyWheelAddressable::InfoNextArrowAddress() const { return InfoPath() + "[ArrowYellow]"; }
std::string LuckyWheelAddressable::GetInfoStep(int page, int step) const {
  return fmt::format("{}[{}_{}]", InfoPath(), page, step);
}

std::vector<std::string> LuckyWheelAddressable::AssetAddresses() const {
  std::vector<std::string> keys;
  for (int i = 0; i < PictureCount; ++i) keys.push_back(KeyOf(static_cast<Picture>(i)));
  return keys;
}
std::vector<std::string> LuckyWheelAddressable::AdditionalAddresses() const {
  return {WheelPath(), InfoPath(), MascotPath()};
}

}  // namespace Quorvel
