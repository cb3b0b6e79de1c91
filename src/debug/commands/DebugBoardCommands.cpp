/*
 * Moves the saved board game to a neighbouring chapter or board by starting it anew and completing
 * everything before the target, so that going back works like going forward. ChangeChapter and
 * ChangeSubChapter get the target from NextPlace, pass it to GoTo and then refresh the label.
 * Without a running board event they leave the progress alone. Saved places count from 0, the
 * label from 1.
 */
#include "debug/commands/DebugBoardCommands.h"

#include "debug/commands/ForcedEvents.h"
#include "debug/DebugMenu.h"
#include "framework/DataFramework.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/DiceBoard.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(DebugBoardCommands, Component, FIELDS(boardGameText_),
          METHODS(ChapterUp, ChapterDown, SubChapterUp, SubChapterDown, JumpToWin, StartBoardGame))

namespace {

BoardGameSetting& Saved() { return *Lookups::Progress().BoardGame; }
// None while none runs.
std::shared_ptr<const BoardGame> BoardEvent() { return GetActiveEvent<BoardGame>(Saved()); }

// The neighbour of a place among so many; none at the end.
std::optional<int> NextPlace(int from, bool up, std::size_t count) {
  // Of 3 places, 1 goes up to 2, while 2 is clamped back to 2 and yields none. The inner max keeps
  // the upper bound at 0 for an empty list, as clamp needs bounds in order.
  const int next = std::clamp(from + (up ? 1 : -1), 0, std::max(0, static_cast<int>(count) - 1));
  return next == from ? std::nullopt : std::optional(next);
}

// Begins the board anew and goes there.
void GoTo(const BoardGame& event, int chapter, int subChapter) {
  // Chapters are completed before boards, since the boards belong to the chapter reached. Chapter
  // 1, board 2 takes one CompleteChapter and two CompleteSubChapter calls.
  Saved().Activate(event, Placements::DebugMenu, "");
  for (int i = 0; i < chapter; ++i) Saved().CompleteChapter();
  for (int i = 0; i < subChapter; ++i) Saved().CompleteSubChapter();
}

}  // namespace

void DebugBoardCommands::UpdateBoardGame() {
  boardGameText_->SetText(BoardEvent()
                              ? fmt::format("chapter {}, board {}", Saved().CurrentChapter.Value() + 1,
                                            Saved().CurrentSubChapter.Value() + 1)
                              : "chapter -, board -");
}

void DebugBoardCommands::ChangeChapter(bool up) {
  const auto event = BoardEvent();
  if (!event) return;
  const auto chapter = NextPlace(Saved().CurrentChapter.Value(), up, event->chapterIds.size());
  if (!chapter) return;
  GoTo(*event, *chapter, 0);
  UpdateBoardGame();
}

void DebugBoardCommands::ChangeSubChapter(bool up) {
  const auto event = BoardEvent();
  const DiceBoard board = DiceBoard::Current();
  // Without an event this stays null, so the one check below covers both a missing event and a
  // missing chapter.
  const BoardGame::Chapter* chapter = event ? board.Chapter() : nullptr;
  if (!chapter) return;
  const auto subChapter = NextPlace(Saved().CurrentSubChapter.Value(), up, chapter->subChapters.size());
  if (!subChapter) return;
  // The chapter is passed by value, so it is read before GoTo starts the board anew.
  GoTo(*event, Saved().CurrentChapter.Value(), *subChapter);
  UpdateBoardGame();
}

void DebugBoardCommands::JumpToWin() {
  if (BoardEvent()) Saved().StepOnPath(100);
}

void DebugBoardCommands::StartBoardGame() {
  ForcedEvents::StartHidden(EventTypes::BoardGame);
  DebugMenu::CloseAbove(*this);
}

}  // namespace Quorvel
