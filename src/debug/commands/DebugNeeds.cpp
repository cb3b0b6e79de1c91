/*
 * Ties a command's button to the thing the command works on. The table gives for a Thing the text
 * to show when it is lacking and a function that tells whether it is there. Look asks that
 * function, on enabling and in every frame while the data is loaded, and sets the button's text
 * and whether it can be pressed.
 */
#include "debug/commands/DebugNeeds.h"

#include "core/extension/DateTimeExtension.h"
#include "debug/sampling/DebugSamplingCommands.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "level/GameController.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/clubs/chest/ClubChestSettings.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/events/WinStreak.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/missions/MissionsSetting.h"
#include "meta/piggy/PiggyBankSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

ENUM(DebugNeeds::Thing, Streak, PiggyBank, BattlePass, DiceBoard, Missions, Quest, Album, ClubChest, Lesson,
     Level, EditedLevel, NewWorld)
COMPONENT(DebugNeeds, Component, FIELDS(thing_, text_))

namespace {

using Thing = DebugNeeds::Thing;

bool HasQuestWithGoal() {
  // The same condition by which FinishActiveME picks its quests, so a quest without a goal doesn't
  // count.
  return std::ranges::any_of(MicroEventsManager::Instance().GetActive(),
                             [](const auto& item) { return item.first->goal && item.first->goal->goal; });
}
bool HasWorldToCome() {
  const std::int64_t now = Extension::ToUnixMS(UtcNow());
  // Strictly later: a path released at this very millisecond is no longer to come.
  return std::ranges::any_of(Lookups::Configuration()->progressMap.paths,
                             [now](const ProgressMap::Path& path) { return path.releaseTimestamp > now; });
}
bool HasLevel() {
  const auto* level = Engine::Current().FindFirst<GameController>();
  // A controller without a model doesn't count as a level.
  return level && level->Model();
}

struct Need {
  Thing What;
  const char* Lack;
  // A plain function pointer, which lambdas without captures convert to, so the table can be
  // constexpr.
  bool (*IsThere)();
};
// Every Thing needs a row here. Look dereferences what it finds without checking for the end, so a
// new value in the enum has to come with its row.
constexpr Need needs[] = {
    {Thing::Streak, "no streak runs", [] { return IsWinStreakActive(); }},
    {Thing::PiggyBank, "no piggy bank",
     [] { return Lookups::Progress().PiggyBank->IsConfigurableActive.Value(); }},
    {Thing::BattlePass, "no pass runs", [] { return IsBattlePassActive(); }},
    {Thing::DiceBoard, "no dice board", [] { return IsBoardGameActive(); }},
    {Thing::Missions, "no missions yet",
     [] { return Lookups::Progress().Missions->ActiveMissions.Count() > 0; }},
    {Thing::Quest, "no quest runs", &HasQuestWithGoal},
    {Thing::Album, "no album runs", [] { return Album::Configured() && Album::Saved().Sets.Count() > 0; }},
    {Thing::ClubChest, "no club chest", [] { return Lookups::Club().ClubChests->HasChest(); }},
    {Thing::Lesson, "no lesson runs", [] { return FTUEManager::Running() != nullptr; }},
    {Thing::Level, "no level is played", &HasLevel},
    {Thing::EditedLevel, "none is edited", [] { return DebugSamplingCommands::CurrentLevel != nullptr; }},
    {Thing::NewWorld, "none is to come", &HasWorldToCome},
};

}  // namespace

void DebugNeeds::Look() {
  // The checks below read the player's data, so until that is loaded the button stays as it is.
  if (DataFramework::IsNull()) return;
  const Need& need = *std::ranges::find(needs, thing_, &Need::What);
  if (std::exchange(isThere_, need.IsThere()) == isThere_) return;
  // The text is taken before the next line replaces it, so that the lack never becomes part of the
  // saved command.
  if (!isThere_) command_ = text_->Text();
  // A button "Rank up" without a streak reads "Rank up" with "no streak runs" beneath it in
  // smaller letters.
  text_->SetText(isThere_ ? command_ : fmt::format("{}\n<size=70%>{}</size>", command_, need.Lack));
  Object().Get<UiButton>()->SetInteractable(isThere_);
}

}  // namespace Quorvel
