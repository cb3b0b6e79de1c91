/*
 * Builds the commands for the popups that the map shows by itself. RowsOf picks the constant list
 * that belongs to a group, and ShowPopups turns its rows into one sequence, in the order of the
 * list. The functions above the lists share one signature, so that they fit into a row: each looks
 * at the player's state when its turn comes and gives back either something to show or
 * Commands::None(). No state is kept here; what is due is asked of the managers, the progress and
 * the map's own widgets.
 */
#include "meta/inbox/PopupTable.h"

#include "commands/Commands.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/account/PopupRateMe.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGamePopups.h"
#include "meta/boardgame/PopupBoardGameBoard.h"
#include "meta/clubs/chest/PopupClubChest.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/daily/DailyLoginSetting.h"
#include "meta/events/EventManager.h"
#include "meta/events/WinStreakSetting.h"
#include "meta/inbox/InboxHelper.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/tournaments/TournamentMoments.h"
#include "meta/triggers/TriggerManager.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/flow/ShowAndWait.h"
#include "tutorial/AlbumFTUEs.h"
#include "tutorial/BoardGameFTUEs.h"
#include "tutorial/FTUE_BattlePass.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/MenuFTUEBehaviour.h"
#include "tutorial/PlayedFTUEs.h"
#include "ui/map/BattlePassContainer.h"
#include "ui/map/MapsPage.h"
#include "ui/map/StarChestContainer.h"
#include "ui/map/WinStreakContainer.h"

namespace Quorvel {

ENUM(PopupGroup, SceneTransition, Launch, Idle, MenuFocus, AfterLevel, AfterContainers, NewWorld)

namespace {

using enum LevelEndgame::EndgameState;
using Moment = const PopupMoment&;

// Groups without a case of their own share Foreground. Launch and MenuFocus thus ask for the same
// configured popups and events, while AfterLevel and NewWorld ask for others.
Placements PlacementOf(PopupGroup group) {
  switch (group) {
    case PopupGroup::AfterLevel:
      return Placements::MenuOnetime;
    case PopupGroup::NewWorld:
      return Placements::OnNewWorld;
    default:
      return Placements::Foreground;
  }
}

// Asks only after a won level, only while RateMeShown isn't set, and only from minLevelIndex on:
// with a minimum of 20, index 19 brings nothing and index 20 asks.
CommandDelegate AskForRating(Moment moment) {
  const UserInterface::RateMe rateMe = Lookups::Configuration()->userInterface.rateMe;
  const UserProgress& progress = Lookups::Progress();
  // LevelEnd is empty in moments without a level. An empty optional is unequal to Won, so those
  // end here as well.
  if (moment.LevelEnd != Won || progress.RateMeShown.Value() || progress.LevelIndex() < rateMe.minLevelIndex)
    return Commands::None();
  // The full question has precedence; the lite one comes only where the full one isn't allowed.
  if (rateMe.allowed) return ShowAndWait<PopupRateMe>();
  return rateMe.liteAllowed ? ShowAndWait<PopupRateMeLite>() : Commands::None();
}

TriggerManager& Triggers() { return DataFramework::Instance()->TriggerManager(); }

// Reads LevelEnd without a check, so its row may stand only in a list that is run with the level's
// result, as afterLevel is.
CommandDelegate OfferOnReturn(Moment moment) {
  // Both lambdas capture it by value, because they are still needed after this function has
  // returned.
  const Answer<bool> isShown;
  // Starts at once instead of giving back a command. That is in order because ShowPopups calls a
  // row's function only when its turn has come. The row then ends when the callback has given the
  // answer.
  Triggers().ShowAfterBackFromGame(*moment.LevelEnd, [isShown] { isShown.Give(true); });
  // For the player, who may take his time.
  return Commands::WaitWhile([isShown] { return !isShown.HasCome(); });
}
CommandDelegate Offer(Moment) { return Triggers().QueueForegroundTrigger(false); }
CommandDelegate OfferWithoutReminder(Moment) { return Triggers().QueueForegroundTrigger(true); }

CommandDelegate PayGoals(Moment) { return Triggers().MicroEventsManager().ShowPossibleCompleteGoals(); }
CommandDelegate PayGoalsOfLevels(Moment) {  // a world has its own moment
  return Triggers().MicroEventsManager().ShowPossibleCompleteGoalsExcept({MicroEvent::Goal::CompleteWorlds});
}

CommandDelegate PayDay(Moment) { return DataFramework::Instance()->InboxHelper().ConfirmServerDaily(); }
// For a window that stays open for days. Who rests there waits for no server: the inbox asks once a minute.
CommandDelegate PayDayThatHasCome(Moment moment) {
  return Lookups::Progress().DailyLogin->Claimed.Value() ? Commands::None() : PayDay(moment);
}

CommandDelegate ClaimStarChest(Moment) {
  auto* chest = MapsPage::Find<StarChestContainer>();
  // A configuration without this value counts as one where the chest doesn't open by itself.
  const bool opensItself =
      Lookups::Config().GetConfigValue(&ConfigurationDelta::useNewFunnel).value_or(false);
  if (!chest || !opensItself || !chest->CanClaimStarChest()) return Commands::None();
  return chest->ClaimStarChest();
}

// An album that is over takes its leave, the next one begins with a pack.
CommandDelegate ChangeAlbum(Moment) {
  // Defer holds the middle step back until LearnOfNext has ended, so that it acts on what was
  // learned there and not on the state at the time the sequence was built.
  return Commands::Sequence(AlbumSwitch::LearnOfNext(),
                            Commands::Defer(&AlbumSwitch::ShowCollectablesEndAndTrySwitchToNewEventConfig),
                            AlbumSwitch::CallCollectablesStart());
}

// The second argument is true only after a won level; a moment without a result gives false.
CommandDelegate ShowAutoPopups(Moment moment) {
  return PopupManager::Instance().ShowAutoPopups(PlacementOf(moment.Group), moment.LevelEnd == Won);
}
CommandDelegate RemindOfEvents(Moment) { return ShowReminderEvents(); }
CommandDelegate StartEvents(Moment moment) {
  return DataFramework::Instance()->EventManager().TryActivateEvents(PlacementOf(moment.Group));
}

// What a level did to the streak. The button on the map tells it at the same time.
CommandDelegate ShowStreak(Moment) {
  const WinStreakSetting& streak = *Lookups::Progress().WinStreak;
  const MapPopup popup = IOnMap<WinStreakOnMap>::AskPopup();
  // Without a popup class the streak isn't even asked for its next rank, as the condition stops at
  // its first half.
  if (!popup.Class || !streak.ShowNextRank()) return Commands::None();
  // The button follows half a second after the popup begins, and the row ends when both have
  // ended. The button is looked up inside the action because the map may have changed in that half
  // second.
  return Commands::Parallel(ShowAndWait(*popup.Class), Commands::DelayedAction(0.5, [] {
                              auto* button = MapsPage::Find<WinStreakContainer>();
                              if (button) button->TryActivateAndUpdate(false);
                            }));
}

CommandDelegate StartTournament(Moment) { return ActivateTournaments(false); }
CommandDelegate TellOfChest(Moment) { return TellOfClubChest(); }
CommandDelegate TellNewName(Moment) { return ShowPossibleChampionsLeagueToCrownRunTransition(); }
CommandDelegate TellNewLeader(Moment) { return ShowPossibleCrownRunChange(); }

// A lesson of the map that is there and still to come. Nobody waits for its end: while it runs, what asks for
// it is skipped.
template <class Lesson>
CommandDelegate Teach() {
  // Starts the lesson as a side effect and gives back None, so the next row follows at once. At
  // launch, a lesson of the pass that has just started keeps the album's and the missions' rows
  // behind it from starting theirs while it is the current one.
  FTUEManager& manager = FTUEManager::Instance();
  MenuFTUEBehaviour* step = MapsPage::FindFTUE<Lesson>();
  if (step && !manager.CurrentFTUE()) manager.TryStartFTUE(step);
  return Commands::None();
}
CommandDelegate TeachAlbum(Moment) { return Teach<FTUE_ExplainCollectables>(); }
CommandDelegate TeachMissions(Moment) { return Teach<FTUE_ExplainMissions>(); }

CommandDelegate TeachPass(Moment) {
  return IsBattlePassActive() ? Teach<FTUE_BattlePass>() : Commands::None();
}

// New levels of the pass are seen where they light up.
CommandDelegate ShowBattlePass(Moment) {
  // The current pass is asked only when one is active, so the order of the two conditions matters.
  if (!IsBattlePassActive() || !BattlePassManager::Current().RequiresToShowPassPage())
    return Commands::None();
  auto* button = MapsPage::Find<BattlePassContainer>();
  return button ? Commands::Coroutine([button] { return button->ShowPassPagePopup(); }) : Commands::None();
}

// Who hasn't begun finds the board itself.
CommandDelegate TeachBoardGame(Moment) {
  if (!IsBoardGameActive() || FTUEManager::Running()) return Commands::None();
  // Until the first lesson was had, the board itself opens; after that come the lessons on the
  // map.
  if (!WasFTUEHad<FTUE_BoardGame_Step1_1>(Lookups::Progress())) return ShowAndWait<PopupBoardGameBoard>();
  const CommandDelegate lessons = TeachBoardGameOnMap();
  // TeachBoardGameOnMap may give back an empty delegate. None stands in for it, so that the
  // sequence gets a command it can run.
  return lessons ? lessons : Commands::None();
}

// --- the lists, each in the order in which its popups come

// clang-format off: a line for each row
constexpr PopupRow sceneTransition[] = {
    {"daily reward", PayDay},
    {"new name of the crown run", TellNewName},
};
// The daily reward has no row here, because the scene transition's list runs ahead of this one and
// has it.
constexpr PopupRow launch[] = {
    {"reached goals", PayGoals},  // what is due comes first, lessons last
    {"star chest", ClaimStarChest},
    {"quests and offers", Offer},
    {"album", ChangeAlbum},
    {"end of the dice board", RemindOfEvents},
    {"configured popups", ShowAutoPopups},
    {"live events", StartEvents},
    {"club chest", TellOfChest},
    {"tournament", StartTournament},
    {"lesson of the pass", TeachPass},
    {"lessons of the dice board", TeachBoardGame},
    {"lesson of the album", TeachAlbum},
    {"lesson of the missions", TeachMissions},
};
// Takes the quieter variants of two rows: a daily reward that is claimed already asks no server,
// and the offers come without their reminder.
constexpr PopupRow idle[] = {
    {"daily reward", PayDayThatHasCome},
    {"quests and offers", OfferWithoutReminder},
    {"leader of the crown run", TellNewLeader},
    {"album", ChangeAlbum},
};
// Coming back to the program changes no scene, so the two rows of the scene transition stand here
// too.
constexpr PopupRow menuFocus[] = {
    {"reached goals", PayGoals},
    {"daily reward", PayDay},
    {"new name of the crown run", TellNewName},
    {"end of the dice board", RemindOfEvents},
    {"configured popups", ShowAutoPopups},
    {"live events", StartEvents},
    {"club chest", TellOfChest},
    {"tournament", StartTournament},
    {"album", ChangeAlbum},
};
// Needs a moment with LevelEnd set, for OfferOnReturn reads it. The goals leave out
// CompleteWorlds.
constexpr PopupRow afterLevel[] = {
    {"rating", AskForRating},
    {"quests and offers on return", OfferOnReturn},
    {"quests and offers", OfferWithoutReminder},
    {"configured popups", ShowAutoPopups},
    {"reached goals", PayGoalsOfLevels},
    {"star chest", ClaimStarChest},
    {"live events", StartEvents},
    {"club chest", TellOfChest},
    {"tournament", StartTournament},
    {"album", ChangeAlbum},
    {"win streak", ShowStreak},
};
constexpr PopupRow afterContainers[] = {
    {"battle pass", ShowBattlePass},
};
constexpr PopupRow newWorld[] = {
    {"configured popups", ShowAutoPopups},
};
// clang-format on

}  // namespace

// The spans point to constant arrays that live as long as the program, so they may be kept. A new
// group needs a case here; without one it gets an empty list and shows nothing, with no error.
std::span<const PopupRow> RowsOf(PopupGroup group) {
  switch (group) {
    case PopupGroup::SceneTransition:
      return sceneTransition;
    case PopupGroup::Launch:
      return launch;
    case PopupGroup::Idle:
      return idle;
    case PopupGroup::MenuFocus:
      return menuFocus;
    case PopupGroup::AfterLevel:
      return afterLevel;
    case PopupGroup::AfterContainers:
      return afterContainers;
    case PopupGroup::NewWorld:
      return newWorld;
    default:
      return {};
  }
}

CommandDelegate ShowPopups(const PopupMoment& moment) {
  return Commands::ForEachSequence(RowsOf(moment.Group), [&](const PopupRow& row) {
    // MayFail encloses the Defer, so a failure while a row decides is caught as well as one while
    // it shows. The moment is captured by value, since the command runs after this function has
    // returned.
    return Commands::MayFail(row.Name, Commands::Defer([show = row.Show, moment] {
                               // Asked anew before each row: once the player is on his way to a
                               // level, the remaining rows pass without calling their functions.
                               // Without a map page nobody counts as away, and the row runs.
                               const MapsPage* map = MapsPage::Instance();
                               // Who doesn't wait for it goes on to his level. It is still due after that.
                               return map && map->IsPlayerAway() ? Commands::None() : show(moment);
                             }));
  });
}

}  // namespace Quorvel
