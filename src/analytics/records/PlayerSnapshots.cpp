/*
 * Takes three snapshots of the player: goods, progress, and everything else such as device, club
 * and purchases. Each public function hands a lambda to Fill(), which makes the record, runs the
 * lambda on the game's DataFramework and turns an exception into marks on the record. Values are
 * read from the live game at the time of the call. Player data is read only once UserData says
 * that it is initialized; before that, a record stays empty or, for Other(), holds just what does
 * not depend on it. Nested groups are built as Json and merged in under a prefix.
 */
#include "analytics/records/PlayerSnapshots.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "backend/AWSCognitoLambda.h"
#include "backend/logins/FBHandler.h"
#include "base/Log.h"
#include "core/AppVersion.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/StringExtensions.h"
#include "engine/platform/Device.h"
#include "framework/DataFramework.h"
#include "meta/ads/PayerPredictionSetting.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/events/EventManager.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"

namespace Quorvel {
ENUM(StoreTypes, None, AppleAppStore, GooglePlayStore, AmazonAppStore, Editor, Facebook)
}

namespace Quorvel::PlayerSnapshots {
namespace {

// Gives a record in every case but one: something thrown that is not a std::exception passes
// through to the caller. The result points to const, so that a finished snapshot is not changed by
// its readers.
template <class T, class F>
std::shared_ptr<const T> Fill(std::string_view name, F&& fill) {
  // Made outside the try block, so that the handler can still mark it and the keys set before the
  // exception are kept.
  auto record = std::make_shared<T>();
  try {
    // Without a DataFramework the record comes back empty and is not marked as failed.
    if (DataFramework::IsNotNull()) fill(*record, *DataFramework::Instance());
  } catch (const std::exception& error) {
    Log::Error("Failed to fill {}.", name);
    LogException(name);
    record->SetFailedToFill(true);
    record->SetExceptionMessage(error.what());
  }
  return record;
}

// Limits a 64-bit sum to what a 32-bit key can hold: 3000000000 becomes 2147483647, where a bare
// cast would wrap to a negative number.
std::int32_t Capped(std::int64_t value) {
  using Limits = std::numeric_limits<std::int32_t>;
  return static_cast<std::int32_t>(std::clamp<std::int64_t>(value, Limits::min(), Limits::max()));
}

// Ranking may be null; then the group has no rank. The prefix comes from sharedLeague, not from
// type, so two tournaments with the same sharedLeague are merged in under the same prefix.
void AddTournament(AnalyticsPlayerProgressData& record, const TournamentInfo& info,
                   const TournamentsSetting& mine, const LeagueRankingResult* ranking) {
  Json group = Json::MakeObject();
  group.Set("sharedTournamentId", info.sharedTournament);
  group.Set("type", static_cast<int>(info.type));
  group.Set("name", NameOf(info.type));
  group.Set("id", info.tournament);
  group.Set("league", info.league);
  group.Set("division", info.division);
  if (ranking) group.Set("rank", ranking->ownEntry.rank);
  // A score of 0 is left out, so a missing key stands for 0 as well.
  if (const int score = mine.GetTournamentScore(info.type, info.tournament)) group.Set("score", score);
  record.AddAnalyticsData(&group, fmt::format("player.progress.{}", NameOf(info.sharedLeague)));
}

// "+01:00"
std::string TextOfTimezone() {
  // Read once and used for both sides: two readings of the clock could differ and spoil the
  // minutes.
  const DateTime now = UtcNow();
  const auto offset = std::chrono::duration_cast<std::chrono::minutes>(ToLocalTime(now).time_since_epoch() -
                                                                       now.time_since_epoch())
                          .count();
  // The sign is written apart from the digits, since -30 / 60 is 0 and would lose it. An offset of
  // -210 minutes gives "-03:30", one of 0 gives "+00:00".
  return fmt::format("{}{:02}:{:02}", offset < 0 ? '-' : '+', std::abs(offset) / 60, std::abs(offset) % 60);
}

// Those whose goal is still to be reached, counted from 1.
void AddQuests(AnalyticsPlayerOtherData& record) {
  Json quests = Json::MakeObject();
  for (const auto& [me, setting] : MicroEventsManager::Instance().GetActive()) {
    // Skipped events use up no number: if the second of three has reached its target, the third is
    // written as "[2]".
    if (!me->goal || setting->ReachedTarget()) continue;
    const int repeats = me->goal->repeatCount;
    // The size is read before the new entry goes in, hence the + 1 that makes the first key "[1]".
    Json& quest = quests.Set(fmt::format("[{}]", quests.Members().size() + 1), Json::MakeObject());
    quest.Set("id", me->id);
    quest.Set("impressionId", setting->ImpressionId.Value());
    quest.Set("variantId", me->variantId);
    quest.Set("goalTarget", setting->Target.Value());
    quest.Set("goalCurrent", setting->ProgressToTarget.Value());
    quest.Set("goalType", me->goal->goal ? NameOf(*me->goal->goal) : std::string_view());
    quest.Set("goalRepeatTarget", me->goal->target);
    // With a repeatCount of 5 and a stored RepeatCount of 2 this sends 3. A repeatCount of 0 or
    // less sends -1, which keeps it apart from a difference of 0.
    quest.Set("goalRepeat", repeats > 0 ? repeats - setting->RepeatCount.Value() : -1);
  }
  record.AddAnalyticsData(&quests, "me");
}

// Expects initialized player data; Other() checks that before the call. The days and averages are
// worked out at the time of the call, the rest are stored settings.
void AddPurchases(AnalyticsPlayerOtherData& record, const SegmentationSetting& segmentation) {
  record.SetMaxBoughtTier(segmentation.MaxTier.Value());
  record.SetTotalTier(segmentation.TotalTier.Value());
  record.SetLastTier(segmentation.LastTier.Value());
  record.SetAge(segmentation.DaysSinceAccountCreation());
  record.SetDaysSinceLastPurchase(segmentation.DaysSinceLastPurchase());
  record.SetAvgTier3(segmentation.GetAverageTier(3));
  record.SetAvgTier5(segmentation.GetAverageTier(5));
  record.SetAvgTier10(segmentation.GetAverageTier(10));
  record.SetTotalPaymentCount(segmentation.TotalPaymentCount.Value());
  record.SetLastBoughtBundleId(segmentation.LastBoughtBundleId.Value());
  record.SetLastBoughtPiggyId(segmentation.LastBoughtPiggyId.Value());
  record.SetLastBoughtPiggyBundleId(segmentation.LastBoughtPiggyBundleId.Value());
  record.SetFillsSinceLastPurchasePiggy(segmentation.FillsSinceLastPurchasePiggy.Value());
  record.SetDaysSinceLastAlbumOpen(segmentation.DaysSinceLastAlbumOpen());
}

// Without a profile no key is set. If no member of the club is the player, the club's id is sent
// without the weekly numbers.
void AddClub(AnalyticsPlayerOtherData& record, const ClubSettings& club) {
  const auto profile = club.ClubProfile();
  if (!profile) return;
  record.SetClubId(profile->clubId);
  const auto me = std::ranges::find_if(profile->clubMembers, &ClubMemberProfile::IsMine);
  if (me == profile->clubMembers.end()) return;
  record.SetWeeklyLevels(me->weeklyLevels);
  record.SetWeeklyTrophies(me->weeklyTrophies);
  record.SetWeeklyDonations(me->weeklyDonations);
}

}  // namespace

std::shared_ptr<const AnalyticsPlayerInventoryData> Inventory() {
  return Fill<AnalyticsPlayerInventoryData>("AnalyticsPlayerInventoryData", [](auto& record,
                                                                               const auto& game) {
    const UserDataBehaviour& player = game.UserData();
    if (!player.IsInitialized()) return;
    // Summed in 64 bits and capped only at the end, so that many large values cannot overflow on
    // the way.
    std::int64_t total = 0;
    player.Consumables().GoodsDict.ForEach([&](const std::string& name, const Setting<int>& count) {
      const std::int64_t amount = count.Value();
      const auto good = EnumFrom<GoodTypes>(name);
      // Gold is its own value, and other known goods are converted to gold. A name that is no
      // GoodTypes value counts as 0 in the total, but its amount is still sent.
      const std::int64_t value = good == GoodTypes::Gold ? amount
                                 : good                  ? UserConsumables::GoldCostOf(*good, count.Value())
                                                         : 0;
      const std::string key = "player.inventory." + Extension::ToCamelCase(name);
      total += value;
      // The word template is needed because the type of record is only known when the lambda is
      // instantiated. Each good gets two keys, the second with "Value" at its end.
      record.template SetValue<std::int32_t>(key, count.Value());
      record.template SetValue<std::int32_t>(key + "Value", Capped(value));
    });
    record.SetTotalValue(Capped(total));
    const double goldForADollar = game.GameConfig().GameConfiguration()->GetAdjustedDollarValue();
    // The rate is gold for a dollar, so its inverse is the dollars for one gold: 200 gives 0.005.
    // A rate of 0 is answered with infinity instead of a division.
    record.SetDollarValue(goldForADollar == 0 ? std::numeric_limits<double>::infinity() : 1 / goldForADollar);
    record.SetDollarInGoldValue(goldForADollar);
  });
}

std::shared_ptr<const AnalyticsPlayerProgressData> Progress() {
  return Fill<AnalyticsPlayerProgressData>("AnalyticsPlayerProgressData", [](auto& record, const auto& game) {
    UserDataBehaviour& player = game.UserData();
    if (!player.IsInitialized()) return;
    // Comes first: whether worlds are completed with stars depends on the latest answer.
    const auto config = game.GameConfig().GameConfiguration();
    const bool isInCrownRun = config->IsInCrownRun();
    UserProgress& progress = player.Progress();
    record.SetLevelIndex(progress.AnalyticsLevelIndex());
    record.SetWorldIndex(progress.AnalyticsWorldIndex());
    if (player.IsLevelless()) {
      record.SetLevellessIndex(progress.LevellessIndex.Value());
      record.SetLevellessWorldStars(progress.WorldProgressStars.Value());
      record.SetLevellessTotalComboStars(progress.TotalComboStars.Value());
      record.SetLevellessPathIndex(progress.LevellessPathIndex.Value());
    }
    // Uses the answer fetched above, so one snapshot does not mix two answers. CrownRun() and its
    // tournamentInfo are used without a null check and rely on this condition.
    if (isInCrownRun) {
      const TournamentInfo& crownRun = *config->CrownRun()->tournamentInfo;
      // Borrowed from the cache and null while nothing is cached; then neither the crown run rank
      // nor the group's rank is set.
      const LeagueRankingResult* crownRunRanking = game.AwsLambda().CachedCrownRunRanking.get();
      record.SetCrownRunLevelIndex(progress.Tournaments->AnalyticsCrownRunLevelIndex());
      record.SetCrownRunId(crownRun.tournament);
      if (crownRunRanking) record.SetCrownRunRank(crownRunRanking->ownEntry.rank);
      AddTournament(record, crownRun, *progress.Tournaments, crownRunRanking);
    }
    const TournamentData* current = config->GetCurrentActiveTournament();
    // Independent of the crown run: a player in both gets a group for each. A tournament without
    // tournamentInfo is passed over.
    if (current && current->tournamentInfo)
      AddTournament(record, *current->tournamentInfo, *progress.Tournaments,
                    game.AwsLambda().CachedTournamentRanking.get());
    EventManager::FillEventPlayerProgressAnalytics(record);
  });
}

std::shared_ptr<const AnalyticsPlayerOtherData> Other() {
  return Fill<AnalyticsPlayerOtherData>("AnalyticsPlayerOtherData", [](auto& record, const auto& game) {
    record.SetCurrentTimezone(TextOfTimezone());
    record.SetLocalTimestamp(Extension::ToAnalyticsDateString(LocalNow()));
    record.SetStore(std::string(NameOf(AWSCognitoLambda::GetStoreType())));
    record.SetDeviceInfo(game.GetEngine().template System<Device>().GetFacts().Model);
    // Leaves the key unset when the text is empty, so that no empty text is sent as if it were
    // known.
    const auto setKnown = [](const std::string& text, auto set) {
      if (!text.empty()) set(text);
    };
    setKnown(std::string(SourceRevision()), [&](const auto& revision) { record.SetGitShaHash(revision); });
    // The profile is read only after a login, so the id is missing for everyone else.
    if (game.FBHandler().IsLoggedIn())
      setKnown(game.FBHandler().Me().FacebookID, [&](const auto& id) { record.SetFacebookId(id); });
    setKnown(AnalyticsDataDispatcher::AdId.value_or(""),
             [&](const auto& id) { record.SetAdvertizingId(id); });
    const auto config = game.GameConfig().GameConfiguration();
    setKnown(config->myLinkedCognitoId, [&](const auto& id) { record.SetLinkedCognitoId(id); });
    setKnown(game.GameConfig().ExperimentConfiguration().ExperimentsAnalyticsString(),
             [&](const auto& text) { record.SetExperiments(text); });
    AddQuests(record);
    record.SetCurrentTier(config->userInterface.shop.tier);
    // What stands above needs no player data and is sent even this early. Anything that reads
    // UserData() belongs below this line.
    if (!game.UserData().IsInitialized()) return;
    const UserSettings& settings = game.UserData().Settings();
    AddClub(record, *settings.Club);
    AddPurchases(record, settings.Segmentation);
    record.SetPayerPredictionClientPercentile(settings.PayerPrediction->ClientPercentile());
    record.SetTrophies(game.UserData().Progress().Tournaments->GetCrownRunScore());
  });
}

}  // namespace Quorvel::PlayerSnapshots
