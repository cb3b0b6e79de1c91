#include "meta/clubs/chest/ClubChestMeter.h"

namespace Quorvel {

float ClubChestMeter::ShareOf(float levels) const {
  return To > From
             ? std::clamp((levels - static_cast<float>(From)) / static_cast<float>(To - From), 0.0f, 1.0f)
             : 1;
}

ClubChestMeter MeterAt(const std::vector<int>& tiers, int levels) {
  const auto next = std::ranges::find_if(tiers, [levels](int tier) { return tier > levels; });
  const auto reached = static_cast<std::size_t>(next - tiers.begin());
  const std::size_t shown = std::min(reached, tiers.size() - 1);
  return {.Reached = static_cast<int>(reached),
          .Next = static_cast<int>(shown) + 1,
          .From = shown > 0 ? tiers[shown - 1] : 0,
          .To = tiers[shown]};
}

std::vector<int> StopsBetween(const std::vector<int>& tiers, int seen, int levels) {
  std::vector<int> stops;
  for (const int tier : tiers) {
    if (tier > seen && tier <= levels) stops.push_back(tier);
  }
  if (levels > seen && (stops.empty() || stops.back() != levels)) stops.push_back(levels);
  return stops;
}

}  // namespace Quorvel
