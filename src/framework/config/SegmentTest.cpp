#include "core/Assert.h"
#include "framework/config/GameConfiguration.h"
#include "framework/config/SegmentCriteria.h"
#include "model/board/Board.h"

// Who belongs to a group of players. An absent criterion holds for everybody; a list means any of its ranges.
namespace Quorvel {
namespace {

using namespace SegmentCriteria;

template <class R, class T>
bool Any(const std::vector<R>& ranges, const T& value) {
  return std::ranges::any_of(ranges, [&](const R& range) { return range.IsInRange(value); });
}
template <class R, class T>
bool Every(const std::vector<R>& ranges, const T& value) {
  return std::ranges::all_of(ranges, [&](const R& range) { return range.IsInRange(value); });
}
// An id that the player doesn't have equals nothing.
bool IsOneId(const std::optional<IdRange>& range, const std::string& id) {
  return !range || range->Matches(false, id.empty() ? std::span<const std::string>() : std::span(&id, 1));
}

bool FitsPlayer(const Segment& segment, const PlayerFacts& player) {
  for (const NumberCriterion& criterion : numbers) {
    const auto& ranges = segment.*criterion.Ranges;
    if (ranges && !Any(*ranges, criterion.Value(player))) return false;
  }
  for (const IdCriterion& criterion : ids) {
    const auto& range = segment.*criterion.Range;
    if (range && range->Matches(criterion.IsCaseSensitive, player.IdsOf(criterion.Of)) != criterion.MustMatch)
      return false;
  }
  for (const NumericIdCriterion& criterion : numericIds) {
    const auto& ranges = segment.*criterion.Ranges;
    if (ranges && std::ranges::any_of(player.IdsOf(criterion.Of), [&](int id) { return Any(*ranges, id); }) !=
                      criterion.MustMatch)
      return false;
  }
  return !segment.battlePassHasGoldenTicket ||
         *segment.battlePassHasGoldenTicket == player.HasGoldenBattlePass();
}

}  // namespace

bool GameConfigurationWrapper::IsInRange(const SegmentationData& segment) const {
  return FitsPlayer(segment, Player()) && IsInVersionRange(segment) && FitsConfiguration(segment) &&
         FitsAlbum(segment) && FitsTournaments(segment);
}

bool GameConfigurationWrapper::IsInVersionRange(const SegmentationData& segment) const {
  return !segment.versions || Any(*segment.versions, Player().AppVersion());
}

// What is measured against the configuration's own values.
bool GameConfigurationWrapper::FitsConfiguration(const SegmentationData& segment) const {
  if (segment.currentTier && !Any(*segment.currentTier, userInterface.shop.tier)) return false;
  if (!IsOneId(segment.countries, country) || !IsOneId(segment.clubs, ClubId())) return false;
  const auto gold = static_cast<float>(Player().CountOf(GoodTypes::Gold));
  if (segment.belowEntryCoins) {
    const int entry = GetCurrentGoldCosts();
    if (entry != 0 && !Every(*segment.belowEntryCoins, gold / static_cast<float>(entry))) return false;
  }
  return !segment.inventoryGold ||
         Any(*segment.inventoryGold, gold / static_cast<float>(GetAdjustedGoldByMultiplier(1)));
}

bool GameConfigurationWrapper::FitsAlbum(const SegmentationData& segment) const {
  const PlayerFacts& player = Player();
  if (!(segment.daysSinceLastAlbumOpen || segment.leftSetCards || segment.allLeftSetCards) ||
      !player.CanShowCollectablesEvent())
    return true;
  if (segment.daysSinceLastAlbumOpen &&
      !Any(*segment.daysSinceLastAlbumOpen, static_cast<float>(player.DaysSinceLastAlbumOpen())))
    return false;
  if (missingCards_.For != player.Frame() || player.Frame() < 0) {
    missingCards_ = {player.Frame(), {}};
    for (const Json& set : collectables["sets"].Items()) {
      const int id = static_cast<int>(set["id"].Int());
      missingCards_.Value.emplace_back(id, static_cast<int>(set["cards"].Size()) - player.OwnedCards(id));
    }
  }
  const auto& missing = missingCards_.Value;
  if (segment.leftSetCards) {
    for (const auto& [id, ranges] : *segment.leftSetCards) {
      const auto set = std::ranges::find(missing, id, &std::pair<int, int>::first);
      if (set == missing.end() || !Every(ranges, set->second)) return false;
    }
  }
  int all = 0;
  for (const auto& [id, count] : missing) all += count;
  return !segment.allLeftSetCards || Every(*segment.allLeftSetCards, all);
}

// Criteria about tournaments are for those who take part.
bool GameConfigurationWrapper::FitsTournaments(const SegmentationData& segment) const {
  const PlayerFacts& player = Player();
  const bool isAsked = segment.allowedLeagues || segment.leagueRank;
  if (const TournamentData* mine = isAsked ? JoinedTournament() : nullptr) {
    const auto& league = mine->leagueDefinition;
    if (segment.allowedLeagues &&
        !(league && Any(*segment.allowedLeagues, static_cast<LeagueType>(league->leagueId))))
      return false;
    const auto rank = player.OwnRankInTournament();
    if (segment.leagueRank && rank && !Any(*segment.leagueRank, *rank)) return false;
  }
  if (!segment.crownRunRank || !IsInCrownRun()) return true;
  const auto rank = player.OwnRankInCrownRun();
  return !rank || Any(*segment.crownRunRank, *rank);
}

bool GameConfigurationWrapper::IsInSegment(std::string_view segmentationId) const {
  if (segmentationId.empty()) return true;
  const SegmentationData* segment = GetSegmentationDataById(segmentationId);
  return segment && IsInRange(*segment);
}

const SegmentationData* GameConfigurationWrapper::GetSegmentationDataById(
    std::string_view segmentationId) const {
  const auto found = segmentationsById_.find(segmentationId);
  const bool isThere = found != segmentationsById_.end();
  Assert::IsTrue(isThere, [&] { return fmt::format("no segment \"{}\"", segmentationId); });
  return isThere ? found->second : nullptr;
}

const ConfigValues& GameConfigurationWrapper::CurrentConfig() const {
  static const ConfigValues none;
  const std::int64_t frame = Player().Frame();
  if (currentConfig_.Value && frame >= 0 && currentConfig_.For == frame) return *currentConfig_.Value;
  if (isChoosingConfig_) return none;
  isChoosingConfig_ = true;
  const ConfigValues* chosen = nullptr;
  for (const ConfigValues& values : core.config) {
    const auto segment = std::ranges::find(core.segmentations, values.segmentation, &SegmentationData::id);
    if (segment != core.segmentations.end() && IsInRange(*segment)) chosen = &values;
  }
  isChoosingConfig_ = false;
  Assert::IsNotNull(chosen, "the configuration has values for every player");
  currentConfig_ = {frame, chosen ? chosen : &none};
  return *currentConfig_.Value;
}

int GameConfigurationWrapper::ActionCountToFlameMove() const {
  return CurrentConfig().level.flameFeatureActionCount.value_or(Board::ActionCountToFlameMoveDefaultValue);
}

}  // namespace Quorvel
