/*
 * Builds a text report that sets the present player against one segment, a line for each
 * criterion. FillSegmentations looks the segment up and walks through the reported names.
 * MeasureCriterion seeks each name in the tables of numbers, ids and numeric ids and leaves the
 * rest to MeasureOther. Both end in a Measure overload, which writes out the configured ranges and
 * decides whether the player fits them.
 */
#include "debug/SegmentReport.h"

#include "framework/config/GameConfiguration.h"
#include "framework/config/SegmentCriteria.h"
#include "meta/social/clubs/ClubRecords.h"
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

// These defaults are the answer for a criterion without ranges, so a missing list and an empty one
// read alike.
struct Line {
  std::string Ranges = "[]";
  std::string_view Verdict = "Not set";
};
std::string_view VerdictOf(bool fits) { return fits ? "True" : "False"; }

// An empty version is written as null, like a missing number below: a range from 5 without an
// upper bound reads "5-null".
std::string Bound(const std::string& version) { return version.empty() ? "null" : version; }
template <class T>
std::string Bound(const std::optional<T>& bound) {
  return bound ? fmt::format("{}", *bound) : "null";
}

template <class R, class Fits>
Line Measure(const std::optional<std::vector<R>>& ranges, Fits&& fits) {
  // Ranges are alternatives, and fitting one is enough: with 1-5 and 10-20 a value of 12 gives
  // "[1-5,10-20]" and "True".
  if (!ranges || ranges->empty()) return {};
  std::string text;
  for (const R& range : *ranges)
    text += fmt::format("{}{}-{}", text.empty() ? "" : ",", Bound(range.min), Bound(range.max));
  return {fmt::format("[{}]", text), VerdictOf(std::ranges::any_of(*ranges, fits))};
}

Line Measure(const std::optional<IdRange>& range, bool isCaseSensitive, std::span<const std::string> ids) {
  if (!range || range->ids.empty()) return {};
  return {fmt::format("[{}]", fmt::join(range->ids, ",")), VerdictOf(range->Matches(isCaseSensitive, ids))};
}
// An empty id counts as having no id at all, not as one that is blank. The span points at the
// caller's string, which lives until the call ends.
Line Measure(const std::optional<IdRange>& range, bool isCaseSensitive, const std::string& id) {
  return Measure(range, isCaseSensitive, id.empty() ? std::span<const std::string>() : std::span(&id, 1));
}

// Countries count as they are written here, and gold as it is; whether somebody belongs to the group is
// decided without the case, and by the number of entry fees that the gold pays.
Line MeasureOther(std::string_view name, const Segment& segment,
                  const GameConfigurationWrapper& configuration) {
  // Name and field differ here: dynamicTier is kept in currentTier and compared with the tier of
  // the shop.
  if (name == "dynamicTier")
    return Measure(segment.currentTier, [&](const Range& range) {
      return range.IsInRange(configuration.userInterface.shop.tier);
    });
  if (name == "countries") return Measure(segment.countries, true, configuration.country);
  if (name == "versions")
    return Measure(segment.versions, [&](const VersionsRange& range) {
      return range.IsInRange(configuration.Player().AppVersion());
    });
  if (name == "clubs")
    return Measure(segment.clubs, false, configuration.clubProfile ? configuration.clubProfile->clubId : "");
  // Whatever name got this far is taken for belowEntryCoins. A name added to the reported ones
  // therefore needs a row in a table or a branch above.
  return Measure(segment.belowEntryCoins, [](const EntryFeesRange& range) {
    return range.IsInRange(static_cast<float>(Lookups::Wallet().CountOf(GoodTypes::Gold)));
  });
}

// Null when the table lacks the name. The row is returned as a pointer, so the table's iterators
// have to be pointers, as those of an array are.
template <class Table>
const auto* Find(const Table& table, std::string_view name) {
  const auto* row =
      std::ranges::find_if(table, [&](const auto& criterion) { return criterion.Name == name; });
  return row == std::end(table) ? nullptr : row;
}

Line MeasureCriterion(std::string_view name, const Segment& segment,
                      const GameConfigurationWrapper& configuration) {
  const PlayerFacts& player = configuration.Player();
  // A row holds a pointer to a member of Segment, so one expression reads whichever field belongs
  // to the name. The player's value is taken once, before the ranges are tried.
  if (const auto* number = Find(numbers, name))
    return Measure(segment.*number->Ranges,
                   [value = number->Value(player)](const Range& range) { return range.IsInRange(value); });
  if (const auto* id = Find(ids, name))
    return Measure(segment.*id->Range, id->IsCaseSensitive, player.IdsOf(id->Of));
  if (const auto* numeric = Find(numericIds, name))
    return Measure(segment.*numeric->Ranges, [owned = player.IdsOf(numeric->Of)](const Range& range) {
      // One owned id in one range is enough: 7 and 40 fit the ranges 1-5 and 30-50 because of 40.
      return std::ranges::any_of(owned, [&](int one) { return range.IsInRange(one); });
    });
  return MeasureOther(name, segment, configuration);
}

}  // namespace

std::string FillSegmentations(const std::string& segmentationId) {
  const auto configuration = Lookups::Configuration();
  const auto& segments = configuration->core.segmentations;
  const auto found = std::ranges::find(segments, segmentationId, &SegmentationData::id);
  // An unknown or empty id is measured against a default Segment, so the report still has a line
  // for each name.
  const Segment none, &segment = segmentationId.empty() || found == segments.end() ? none : *found;
  std::string report = "Segmentations:\n";
  for (const std::string_view name : reported) {
    const Line line = MeasureCriterion(name, segment, *configuration);
    report += fmt::format("- {} {}: {}\n", name, line.Ranges, line.Verdict);
  }
  return report;
}

}  // namespace Quorvel
