/*
 * Debug commands that move the player to another level, reset saved state and steer the payer
 * prediction. The level jumps share MoveTo, which writes the new progress, tells listeners about
 * it and has the server's copy replaced. Commands with an optional argument take it first and fall
 * back to their text field, so buttons and scripts use the same path. Those that need the
 * surrounding DebugMenu look it up from their own object and skip that part when there is none.
 */
#include "debug/commands/DebugProgressCommands.h"

#include "backend/CloudFrontRequest.h"
#include "base/Text.h"
#include "debug/commands/DebugGoodsEditor.h"
#include "debug/DebugMenu.h"
#include "engine/platform/Device.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/ads/PayerPredictionSetting.h"
#include "meta/daily/DailyLogin.h"
#include "meta/daily/DailyLoginSetting.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/StartGold.h"

namespace Quorvel {

COMPONENT(DebugProgressCommands, Component,
          FIELDS(levelText_, predictionText_, autoSyncToggle_, levelToolsToggle_),
          METHODS(FastStart, UnlockLevelsUntil, SetStarsUntil, GetToLastLevel, ClearRewardsTillCurrentLevel,
                  BrowseLevels, WinLevel, ResetSpending, ResetDaily, SkipFTUE, ClearIdentity, SetAutoSync,
                  SetAdvancedZandrelSceneTools, ResetPrediction, UpdateFirebasePrediction,
                  TriggerPredictionDropdown))

namespace {

PayerPredictionSetting& Prediction() { return *Lookups::Settings().PayerPrediction; }

// It comes with the first win, which whoever is moved on never has.
void CreditStartGold() {
  StartGold::Credit();
  StartGold::Release();
}

// A copy that is further would come back with the next sync.
void ReplaceServersCopy() {
  if (!DebugMenu::SkipAutoSync())
    DataFramework::Instance()->AwsLambda().SyncUserAsync(Lookups::Player().ToSyncedJson(), true, false);
}

}  // namespace

void DebugProgressCommands::OnEnabled() {
  // Read from DebugMenu each time the component is enabled, since both values live there and not
  // in the toggles.
  autoSyncToggle_->SetOnQuietly(DebugMenu::SkipAutoSync());
  levelToolsToggle_->SetOnQuietly(DebugMenu::AdvancedZandrelSceneTools);
}

// A given number wins over the typed one. A missing number counts as 0 and fails the lower bound,
// so the dereference after it is reached only with a value. 0 and 100001 give nothing, 1 and
// 100000 pass; at the top, three stars a level make 299997, which fits an int.
std::optional<int> DebugProgressCommands::LevelNumber(std::optional<int> given) const {
  const std::optional<int> number = given ? given : ToNumber<int>(levelText_->Text());
  constexpr int most = 100'000;  // so that its stars can be counted, too
  return number.value_or(0) < 1 || *number > most ? std::nullopt : number;
}

void DebugProgressCommands::MoveTo(int levelNumber, int stars) {
  CreditStartGold();
  UserProgress& progress = Lookups::Progress();
  // Level numbers count from 1 and SetProgress takes one less, so level 12 goes in as 11. This has
  // to come before LastRewardedStep is set, which reads the new LevelIndex.
  progress.SetProgress(levelNumber - 1, stars);
  // Else the map would pay for a step that nobody has won.
  progress.LastRewardedStep.SetValue(progress.LevelIndex());
  Lookups::UserData().ServerProgressApplied.Raise();
  // The upload is handed over as a callback instead of being called here, so that it doesn't
  // overlap with a sync under way.
  Lookups::UserData().WaitForSyncs(ReplaceServersCopy);
}

void DebugProgressCommands::FastStart() {
  auto* menu = Object().GetAbove<DebugMenu>();
  if (!menu) return;
  // Needed here as well: without a valid typed level, UnlockLevelsUntil returns before MoveTo
  // could credit it.
  CreditStartGold();
  if (auto* goods = menu->Object().GetBelow<DebugGoodsEditor>(true)) {
    goods->ChooseGold();
    goods->SetGoldTo({});
  }
  // The empty argument makes it read the typed level. If that isn't valid the player stays put,
  // and the steps below still run.
  UnlockLevelsUntil({});
  WinLevel();
  for (const Handle<DebugMenuTab>& tab : menu->Tabs()) tab->FastStart();
}

void DebugProgressCommands::UnlockLevelsUntil(std::optional<int> level) {
  const std::optional<int> number = LevelNumber(level);
  if (!number) return;
  // One star for each level passed: level 12 comes with 11 stars.
  MoveTo(*number, *number - 1);
  ClearRewardsTillCurrentLevel();
}

void DebugProgressCommands::SetStarsUntil(std::optional<int> level) {
  // Level 12 comes with 33 stars, three for each of the 11 levels before it. The map's animations
  // and rewards stay as they are, unlike in UnlockLevelsUntil.
  if (const std::optional<int> number = LevelNumber(level)) MoveTo(*number, 3 * (*number - 1));
}

void DebugProgressCommands::GetToLastLevel() {
  const int count = Lookups::Configuration()->GetReleasedLevelsCount();
  // With no released level, MoveTo would get level 0 and pass on a progress of -1.
  if (count < 1) return;
  MoveTo(count, count - 1);
  ClearRewardsTillCurrentLevel();
  DebugMenu::CloseAbove(*this);
}

void DebugProgressCommands::ClearRewardsTillCurrentLevel() {
  UserProgress& progress = Lookups::Progress();
  const int level = progress.CurrentLevelNumber();
  int first = 1, index = 0;
  for (const ProgressMap::Path& path : Lookups::Configuration()->progressMap.paths) {
    // first is the number of the path's first level. With paths of 20 and 30 levels it runs 1, 21,
    // 51, so at level 25 the first two paths are reached and the third isn't.
    const bool isReached = level >= first;
    // Saved paths are matched to configured ones by position alone, so both lists must keep the
    // same order.
    InitialStepSetting& step = progress.ProgressMap.Paths[index++].InitialStep;
    step.ShowedUnlockAnimation.SetValue(isReached);
    step.SilverRewards.ForEach([&](RewardSetting& reward) {
      // A claimed reward stays claimed on a reached path and is taken back on one ahead. Unclaimed
      // ones are left alone, so nothing is marked as claimed that the player never took.
      if (reward.Claimed.Value()) reward.Claimed.SetValue(isReached);
    });
    first += path.levelCount;
  }
}

void DebugProgressCommands::BrowseLevels() {
  if (auto* menu = Object().GetAbove<DebugMenu>()) menu->BrowseLevels();
}

void DebugProgressCommands::WinLevel() {
  // A running lesson is finished first, even when there is no menu above to announce the win.
  if (FTUEBehaviour* lesson = FTUEManager::Running()) lesson->SetFTUEFinished("End");
  auto* menu = Object().GetAbove<DebugMenu>();
  if (!menu) return;
  menu->OnWinLevel.Raise();
  menu->CloseDebugMenu();
}

void DebugProgressCommands::ResetSpending() { Lookups::Progress().LevelSpendings.SetValue(0); }

void DebugProgressCommands::ResetDaily() {
  // Puts the saved login 48 hours back and stamps the last request with the present before the
  // daily login is updated.
  Lookups::Progress().DailyLogin->Timestamp.SetValue(ToTicks(UtcNow() - std::chrono::days(2)));
  CloudFrontRequest::LastRequestDate = UtcNow();
  UpdateDailyLogin();
}

void DebugProgressCommands::SkipFTUE() {
  if (FTUEManager::IsNotNull()) FTUEManager::Instance().AbortCurrentFTUE(false);
}

void DebugProgressCommands::ClearIdentity() { Lookups::UserData().ClearIdentity(); }

void DebugProgressCommands::SetAutoSync(bool isOn) {
  PreferenceFile& preferences = GetEngine().System<Device>().Prefs();
  preferences.Set(DebugMenu::AutoSyncKey, isOn ? "1" : "0");
  // Written out at once, so the choice doesn't depend on a later flush. The result is dropped on
  // purpose.
  static_cast<void>(preferences.Flush());
}

void DebugProgressCommands::SetAdvancedZandrelSceneTools(bool isOn) {
  // Set before the event is raised, so that listeners already read the new value.
  DebugMenu::AdvancedZandrelSceneTools = isOn;
  if (auto* menu = Object().GetAbove<DebugMenu>()) menu->OnZandrelToolsMenuToggle.Raise();
}

void DebugProgressCommands::ResetPrediction() { Prediction().Reset(); }
void DebugProgressCommands::UpdateFirebasePrediction(std::optional<double> prediction) {
  // Tests whether an argument is there, not its value, so a given 0 counts and doesn't fall back
  // to the field.
  const std::optional<double> value = prediction ? prediction : ToNumber<double>(predictionText_->Text());
  // The scale runs from 0 to 1: a typed 0.75 stays, while 75 becomes 1. Text that is no number
  // changes nothing.
  if (value) Prediction().UpdateFirebasePercentile(std::clamp(*value, 0.0, 1.0));
}
void DebugProgressCommands::TriggerPredictionDropdown() { Prediction().DropClientPercentileDown(); }

}  // namespace Quorvel
