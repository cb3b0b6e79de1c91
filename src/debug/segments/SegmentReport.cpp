#include "debug/segments/SegmentReport.h"

#include "backend/records/ClubRecords.h"
#include "debug/tabs/BaseInfoItem.h"
#include "framework/config/GameConfiguration.h"
#include "framework/config/SegmentCriteria.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"

namespace Quorvel {
namespace {

using namespace SegmentCriteria;

// In this order. Those that the tables of the segments lack are measured below.
constexpr std::string_view reported[] = {"level",
                                         "levelsLast1d",
                                         "levelsLast3d",
                                         "levelsLast7d",
                                         "totalTier",
                                         "maxTier",
                                         "lastTier",
                                         "dynamicTier",
                                         "age",
                                         "daysSinceLastPurchase",
                                         "totalPaymentCount",
                                         "lastBoughtBundleId",
                                         "boughtBundleId",
                                         "boughtOfferId",
                                         "seenOfferId",
                                         "lastBoughtPiggyId",
                                         "lastBoughtPiggyBundleId",
                                         "boughtPiggyBundleId",
                                         "fillsSinceLastBoughtPiggy",
                                         "countries",
                                         "versions",
                                         "ruvexs",
                                         "clubs",
                                         "levelsWonRow",
                                         "belowEntryCoins",
                                         "seenOfferNumericId",
                                         "seenMEnumericId",
                                         "finishedMEnumericId",
                                         "boughtOfferNumericId"};

struct Line {
  std::string Ranges = "[]";
  std::string_view Verdict = "Not set";
  std::string Has = {};  // the player, where it is asked for
};

std::string Bound(const std::string& version) { return version.empty() ? "null" : version; }
template <class T>
std::string Bound(const std::optional<T>& bound) {
  return bound ? fmt::format("{}", *bound) : "null";
}

template <class R, class Fits>
Line Measure(const std::optional<std::vector<R>>& ranges, std::string has, Fits&& fits) {
  if (!ranges || ranges->empty()) return {};
  std::string text;
  for (const R& range : *ranges)
    text += fmt::format("{}{}-{}", text.empty() ? "" : ",", Bound(range.min), Bound(range.max));
  return {fmt::format("[{}]", text), FlagText(std::ranges::any_of(*ranges, fits)), std::move(has)};
}

Line Measure(const std::optional<IdRange>& range, bool isCaseSensitive, std::span<const std::string> ids) {
  if (!range || range->ids.empty()) return {};
  return {fmt::format("[{}]", fmt::join(range->ids, ",")), FlagText(range->Matches(isCaseSensitive, ids)),
          fmt::format("{}", fmt::join(ids, ","))};
}
Line Measure(const std::optional<IdRange>& range, bool isCaseSensitive, const std::string& id) {
  return Measure(range, isCaseSensitive, id.empty() ? std::span<const std::string>() : std::span(&id, 1));
}

// Countries count as they are written here, and gold as it is; whether somebody belongs to the group is
// decided without the case, and by the number of entry fees that the gold pays.
Line MeasureOther(std::string_view name, const Segment& segment,
                  const GameConfigurationWrapper& configuration) {
  if (name == "dynamicTier") {
    const int tier = configuration.userInterface.shop.tier;
    return Measure(segment.currentTier, fmt::format("{}", tier),
                   [tier](const Range& range) { return range.IsInRange(tier); });
  }
  if (name == "countries") return Measure(segment.countries, true, configuration.country);
  if (name == "versions") {
    const PlayerFacts& player = configuration.Player();
    return Measure(segment.versions, std::string(player.AppVersionText()),
                   [&](const VersionsRange& range) { return range.IsInRange(player.AppVersion()); });
  }
  if (name == "clubs") return Measure(segment.clubs, false, configuration.ClubId());
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  return Measure(segment.belowEntryCoins, fmt::format("{}", gold),
                 [gold](const EntryFeesRange& range) { return range.IsInRange(static_cast<float>(gold)); });
}

template <class Table>
const auto* Find(const Table& table, std::string_view name) {
  const auto* row =
      std::ranges::find_if(table, [&](const auto& criterion) { return criterion.Name == name; });
  return row == std::end(table) ? nullptr : row;
}

Line MeasureCriterion(std::string_view name, const Segment& segment,
                      const GameConfigurationWrapper& configuration) {
  const PlayerFacts& player = configuration.Player();
  if (const auto* number = Find(numbers, name)) {
    const int value = number->Value(player);
    return Measure(segment.*number->Ranges, fmt::format("{}", value),
                   [value](const Range& range) { return range.IsInRange(value); });
  }
  if (const auto* id = Find(ids, name))
    return Measure(segment.*id->Range, id->IsCaseSensitive, player.IdsOf(id->Of));
  if (const auto* numeric = Find(numericIds, name)) {
    const auto owned = player.IdsOf(numeric->Of);
    return Measure(segment.*numeric->Ranges, fmt::format("{}", fmt::join(owned, ",")),
                   [&](const Range& range) {
                     return std::ranges::any_of(owned, [&](int one) { return range.IsInRange(one); });
                   });
  }
  return MeasureOther(name, segment, configuration);
}

std::vector<Line> MeasureAll(const std::string& segmentationId) {
  const auto configuration = Lookups::Configuration();
  const auto& segments = configuration->core.segmentations;
  const auto found = std::ranges::find(segments, segmentationId, &SegmentationData::id);
  const Segment none, &segment = segmentationId.empty() || found == segments.end() ? none : *found;
  std::vector<Line> lines;
  for (const std::string_view name : reported)
    lines.push_back(MeasureCriterion(name, segment, *configuration));
  return lines;
}

}  // namespace

std::string FillSegmentations(const std::string& segmentationId) {
  std::string report = "Segmentations:\n";
  const std::vector<Line> lines = MeasureAll(segmentationId);
  for (std::size_t i = 0; i < lines.size(); ++i)
    report += fmt::format("- {} {}: {}\n", reported[i], lines[i].Ranges, lines[i].Verdict);
  return report;
}

std::string PlayerReport(const std::string& segmentationId) {
  std::string report = "Player:\n";
  const std::vector<Line> lines = MeasureAll(segmentationId);
  for (std::size_t i = 0; i < lines.size(); ++i) {
    if (lines[i].Verdict != Line().Verdict) report += fmt::format("- {}: {}\n", reported[i], lines[i].Has);
  }
  return report;
}

}  // namespace Quorvel
