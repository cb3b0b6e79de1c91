/*
 * Starts the board's lessons and tells the popup when one has a say in what happens. They belong
 * to the very first board: its try 0 gets the first lesson, its try 1 the chapter lesson.
 * EnablePossibleFTUE asks the player's progress before it starts one, so a lesson already had
 * isn't begun again. WaitForLessons holds the board back while the reward or chapter lesson is
 * still running.
 */
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameFTUEData.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/PopupBoardGameBoard.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "tutorial/BoardGameFTUEs.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/MenuFTUEBehaviour.h"
#include "tutorial/PlayedFTUEs.h"
#include "ui/map/MapsPage.h"

// What the board does for its lessons.
namespace Quorvel {
namespace {

using FirstLesson = FTUE_BoardGame_Step1_1;
using RewardLesson = FTUE_BoardGame_Step2;
using ChapterLesson = FTUE_BoardGame_Step3;

template <class Lesson>
bool IsDue() {
  return !WasFTUEHad<Lesson>(Lookups::Progress());
}

// False when MapsPage has no step for the lesson or the manager doesn't start it.
template <class Lesson>
bool TryStart(std::function<void()> after = {}) {
  MenuFTUEBehaviour* step = MapsPage::FindFTUE<Lesson>();
  return step && FTUEManager::Instance().TryStartFTUE(step, false, std::move(after));
}

}  // namespace

bool PopupBoardGameBoard::IsInFTUE() const {
  const BoardGameSetting& state = DiceBoard::Current().State();
  return !IsAllBoardGameFTUECompleted() && state.CurrentChapter.Value() == 0 &&
         state.CurrentSubChapter.Value() == 0 && state.CurrentSubChapterTry.Value() <= 1;
}

std::span<const FTUE_Step> PopupBoardGameBoard::LessonSteps() const {
  if (!IsInFTUE()) return {};
  return BoardGameFTUEData::StepsOf(DiceBoard::Current().State().CurrentSubChapterTry.Value());
}

// Looks at the steps of try 0 whatever the current try is; an index past their end gives false.
bool PopupBoardGameBoard::IsBeforeStep(std::size_t step) const {
  const auto steps = BoardGameFTUEData::StepsOf(0);
  return step < steps.size() && steps[step].prevTileIndex == DiceBoard::Current().CurrentTileIndex();
}

void PopupBoardGameBoard::EnablePossibleFTUE() {
  const BoardGameSetting& state = DiceBoard::Current().State();
  if (state.CurrentChapter.Value() != 0 || state.CurrentSubChapter.Value() != 0) return;
  const int attempt = state.CurrentSubChapterTry.Value();
  if (attempt == 0 && IsDue<FirstLesson>()) StartFTUE1();
  if (attempt == 1 && IsDue<ChapterLesson>()) StartFTUE3();
}

void PopupBoardGameBoard::StartFTUE1() {
  if (!TryStart<FirstLesson>()) return;
  DiceBoard board = DiceBoard::Current();
  const int dice = Lookups::Wallet().CountOf(GoodTypes::Dice);
  // Dice are only topped up on the start tile, so coming back in mid-path grants none. With a
  // default of 5, say, a player who has 2 would get 3.
  if (dice >= BoardGameFTUEData::DefaultDiceAmount || board.CurrentTileIndex() != 0) return;
  board.GiveDice(BoardGameFTUEData::DefaultDiceAmount - dice);
  UpdateDiceAmount();
  UpdateDiceButtons();
}

void PopupBoardGameBoard::StartFTUE3() {
  TryStart<ChapterLesson>(WhileAlive(*this, [this] { StartRoutine(ShowOverviewLater()); }));
}
Routine PopupBoardGameBoard::ShowOverviewLater() {
  while (IsShowingAnimation()) co_yield {};
  co_yield {};
  co_yield Trip();
}

void PopupBoardGameBoard::AbortChapterLesson() {
  if (FTUEManager::IsRunning<ChapterLesson>()) FTUEManager::Instance().AbortCurrentFTUE();
}

// They speak of what lies on the stone before the board goes on.
CommandDelegate PopupBoardGameBoard::WaitForLessons() const {
  // The wait ends as soon as the lesson is had or stops running. The chapter lesson also needs
  // IsInFinshedLine to hold the board.
  return Commands::WaitWhile([this] {
    return (FTUEManager::IsRunning<ChapterLesson>() && IsDue<ChapterLesson>() && IsInFinshedLine()) ||
           (FTUEManager::IsRunning<RewardLesson>() && IsDue<RewardLesson>());
  });
}

}  // namespace Quorvel
