/*
 * Changes the saved state of missions, quests, garden, win streak, piggy bank and battle pass
 * through their own settings and managers. The streak commands first fetch the running event, warn
 * and stop if there is none, and end with UpdateStreak so that the label follows. FinishMissions
 * serves both mission commands, which differ in the value they write and in the count of completed
 * missions.
 */
#include "debug/commands/DebugEventCommands.h"

#include "framework/DataFramework.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/events/WinStreak.h"
#include "meta/events/WinStreakSetting.h"
#include "meta/garden/RefillReward.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/missions/MissionsSetting.h"
#include "meta/piggy/PiggyBankSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(DebugEventCommands, Component, FIELDS(streakText_),
          METHODS(ResetActiveMissions, FinishActiveMissions, FinishActiveMissionsTillReward, FinishActiveME,
                  SetShortGoldenGarden, IncreaseWinStreakRank, DecreaseWinStreakRank, ResetWinStreakRank,
                  SetPiggyToBeBuyable, FillPiggy, FillPiggyToMinimum, BattlePassCollectPoints,
                  BattlePassFinishStage))

namespace {

WinStreakSetting& Streak() { return *Lookups::Progress().WinStreak; }
// None while none runs.
std::shared_ptr<const WinStreak> StreakEvent() { return GetActiveEvent<WinStreak>(Streak()); }
std::shared_ptr<const WinStreak> StreakEventOrWarning() {
  auto event = StreakEvent();
  if (!event) Log::Warning("No Active Streak Event!");
  return event;
}

void FinishMissions(int value) {
  auto& missions = Lookups::Progress().Missions->ActiveMissions;
  for (int i = 0; i < missions.Count(); ++i) missions[i].CurrentValue.SetValue(value);
}

}  // namespace

void DebugEventCommands::ResetActiveMissions() { Lookups::Progress().Missions->NextDayHasCome(); }
void DebugEventCommands::FinishActiveMissions() { FinishMissions(std::numeric_limits<int>::max()); }
void DebugEventCommands::FinishActiveMissionsTillReward() {
  FinishMissions(std::numeric_limits<int>::max() / 2);
  MissionsSetting& missions = *Lookups::Progress().Missions;
  // One short of the target: with a target of 5 this writes 4. The max keeps a target of 0 from
  // giving -1.
  missions.CurrentlyCompleted.SetValue(std::max(0, missions.CurrentTarget.Value() - 1));
}

void DebugEventCommands::FinishActiveME() {
  for (const auto& [me, setting] : MicroEventsManager::Instance().GetActive()) {
    // Quests without a goal are passed over. The whole target is added as progress, whatever was
    // reached before, and it is reported for the goal rather than for this one quest.
    if (me->goal && me->goal->goal) MicroEventSetting::ProgressFor(*me->goal->goal, setting->Target.Value());
  }
}

void DebugEventCommands::SetShortGoldenGarden() {
  RefillReward::Current().UpdateRefillRewardTimestamps(20'000);
}

void DebugEventCommands::UpdateStreak() {
  // OnEnabled leads here too, so the data is checked before Streak() reaches for the player's
  // progress. Without data or an event the label shows placeholders.
  const auto event = DataFramework::IsNotNull() ? StreakEvent() : nullptr;
  if (!event) return streakText_->SetText("rank #, wins #, boosts #, tier #");
  const auto rewards = IsWinStreakActiveForRewards();
  const int wins = Streak().CurrentWinStreak.Value();
  // Ranks count from 0 and -1 stands for none, so a streak below the first rank reads "rank 0".
  // Without active rewards the boosts are 0.
  streakText_->SetText(fmt::format("rank {}, wins {}, boosts {}, tier {}",
                                   event->GetRankByWinStreak(wins) + 1, wins, rewards ? rewards->size() : 0,
                                   Streak().CurrentWinChanceTier.Value()));
}

void DebugEventCommands::IncreaseWinStreakRank() {
  const auto event = StreakEventOrWarning();
  if (!event) return;
  const int wins = Streak().CurrentWinStreak.Value(), rank = event->GetRankByWinStreak(wins);
  const int lastRank = static_cast<int>(event->rankedRewards.size()) - 1;
  const int nextRank = event->GetRankByWinStreak(wins + 1);
  // True when one more win reaches a higher rank. A FlyingHigh streak also gets true when the rank
  // stays the same, unless that is the last one: with 4 ranked rewards, a further win at rank 3
  // passes false.
  Streak().Win(nextRank > rank || (event->streakType == WinStreakType::FlyingHigh && nextRank != lastRank));
  UpdateStreak();
}

void DebugEventCommands::DecreaseWinStreakRank() {
  const auto event = StreakEventOrWarning();
  if (!event) return;
  const int wins = Streak().CurrentWinStreak.Value();
  // Below the first rank nothing is taken. Otherwise 5 wins are passed on as 4.
  if (event->GetRankByWinStreak(wins) != -1) Streak().Lost(wins - 1, false);
  UpdateStreak();
}

void DebugEventCommands::ResetWinStreakRank() {
  if (!StreakEventOrWarning()) return;
  // Both values are 0 before ShowedNextRank is called, so it meets the streak already reset.
  Streak().CurrentWinStreak.SetValue(0);
  Streak().CurrentWinChanceTier.SetValue(0);
  Streak().ShowedNextRank();
  UpdateStreak();
}

void DebugEventCommands::SetPiggyToBeBuyable(bool full) {
  PiggyBankSetting& piggy = *Lookups::Progress().PiggyBank;
  // The limits below are read only while a piggy bank is active; otherwise its gold stays as it
  // is.
  if (!piggy.IsConfigurableActive.Value()) return Log::Warning("No Active Piggy Bank Event!");
  piggy.CurrentAmountOfGold.SetValue(full ? piggy.FullGold.Value() : piggy.MinPurchaseGold.Value());
}

void DebugEventCommands::BattlePassCollectPoints() {
  // Without a running pass the tap does nothing, and unlike the streak commands it writes no
  // warning.
  if (IsBattlePassActive()) BattlePassManager::Current().AddCollectedPoints(1);
}
void DebugEventCommands::BattlePassFinishStage() {
  if (IsBattlePassActive()) BattlePassManager::Current().FinishCurrentStage();
}

}  // namespace Quorvel
