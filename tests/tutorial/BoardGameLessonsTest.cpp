#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGamePopups.h"
#include "meta/boardgame/DiceBoard.h"
#include "meta/boardgame/PopupBoardGameBoard.h"
#include "meta/boardgame/PopupChapterOverview.h"
#include "tests/kit/RunningBoardGame.h"
#include "tests/tutorial/MapLessons.h"
#include "tutorial/BoardGameFTUEs.h"

using namespace Quorvel;

namespace {

struct BoardGameLessons : MapLessons {
  BoardGameLessons() : Event(BeginBoardGame()) { Open(12); }
  static BoardGameSetting& State() { return *Lookups::Progress().BoardGame; }
  static Setting<int>& Dice() { return Lookups::Wallet()[GoodTypes::Dice]; }
  static PopupBoardGameBoard* Board() { return PopupManager::Instance().GetPopup<PopupBoardGameBoard>(); }
  static std::string Running() { return FTUEManager::Running() ? FTUEManager::Running()->Name() : ""; }
  void OpenBoard() {
    PopupManager::Instance().ShowPopup<PopupBoardGameBoard>();
    Wait(1);
    for (int i = 0; i < 200 && (!Board() || Board()->IsShowingAnimation()); ++i) Wait(0.1);
    Wait(0.5);
  }
  void Throw() {
    for (int i = 0; i < 300 && !Board()->RollDiceButton().IsInteractable(); ++i) Wait(0.1);
    Tap(Board()->RollDiceButton().Object());
    Wait(1);
  }
  std::shared_ptr<const BoardGame> Event;
};

}  // namespace

TEST_F(BoardGameLessons, LeadFromTheFirstThrowToTheChapters) {
  for (const char* lesson :
       {"FTUE_BoardGame_Step1_1", "FTUE_BoardGame_Step1_2", "FTUE_BoardGame_Step2", "FTUE_BoardGame_Step3"})
    Forget(lesson);
  OpenBoard();
  ASSERT_EQ(Running(), "FTUE_BoardGame_Step1_1");
  EXPECT_EQ(Dice().Value(), 2) << "a gift";
  EXPECT_EQ(Follow(), 4);
  EXPECT_TRUE(WasPlayed("FTUE_BoardGame_Step1_1"));
  EXPECT_EQ(State().CurrentTileIndex.Value(), 9);
  ExpectFreeMap();
  EXPECT_FALSE(CanGrantDice()) << "the level's lesson comes first";

  Dice().SetValue(1);
  HaveHad("FTUE_BoardGame_Step1_2");
  Start("FTUE_BoardGame_Step2");
  EXPECT_EQ(Follow(), 4);
  EXPECT_TRUE(WasPlayed("FTUE_BoardGame_Step2"));
  EXPECT_EQ(State().CurrentSubChapterTry.Value(), 1);

  ASSERT_TRUE(Board());
  Board()->OnCloseButtonClicked();
  Wait(1);
  ExpectFreeMap();
  Dice().SetValue(2);
  for (int visit = 0; visit < 2; ++visit) {
    OpenBoard();
    ASSERT_EQ(Running(), "FTUE_BoardGame_Step3") << "also when he only looked in";
    EXPECT_FALSE(FTUEManager::Instance().IsGameBlocked());
    if (visit > 0) break;
    Board()->OnCloseButtonClicked();
    Wait(1);
    EXPECT_EQ(Running(), "");
  }
  for (int i = 0; i < 3; ++i) Throw();
  EXPECT_EQ(Follow(), 2);
  EXPECT_TRUE(WasPlayed("FTUE_BoardGame_Step3"));
  EXPECT_TRUE(IsAllBoardGameFTUECompleted());
  Wait(2);
  EXPECT_TRUE(PopupManager::Instance().GetPopup<PopupChapterOverview>());
}

TEST_F(BoardGameLessons, EndAlsoForWhoLeftInTheMiddleWithoutADie) {
  Forget("FTUE_BoardGame_Step1_1");
  State().CurrentTileIndex.SetValue(9);
  Dice().SetValue(0);
  OpenBoard();
  EXPECT_EQ(Follow(), 2);
  EXPECT_TRUE(WasPlayed("FTUE_BoardGame_Step1_1")) << "else he never gets dice again";
}

TEST_F(BoardGameLessons, BeginBehindTheAnnouncementAndNothingComesBetween) {
  Forget("FTUE_BoardGame_Step1_1");
  State().Reset();
  EventManager& events = DataFramework::Instance()->EventManager();
  const RoutineHandle start =
      events.StartRoutine(events.ActivateEvent(State(), Event, Placements::Foreground, "Test", true));
  Wait(2);
  auto* announcement = PopupManager::Instance().GetPopup<PopupBoardGameEvent>();
  ASSERT_TRUE(announcement);
  announcement->OnCloseButtonClicked();
  for (int i = 0; i < 150 && Running().empty(); ++i) Wait(0.1);
  EXPECT_TRUE(start.IsRunning());
  EXPECT_EQ(Follow(), 4);
  EXPECT_TRUE(WasPlayed("FTUE_BoardGame_Step1_1"));
  Wait(1);
  EXPECT_FALSE(start.IsRunning());
}

TEST_F(BoardGameLessons, BeginOnTheMapWithTheBetWhereStarsCount) {
  Lookups::Configuration()->core.globalConfig.emplace().useLevellessProgress = true;
  Lookups::Progress().LevellessPathIndex.SetValue(5);
  MapsPage::Instance()->UpdateContent();
  Dice().SetValue(1);
  Forget("FTUE_BoardGame_Step1_3");
  Forget("FTUE_BoardGame_Step2");
  Commands::RunOn(TeachBoardGameOnMap(), *MapsPage::Instance());
  Wait(0.5);
  EXPECT_EQ(Running(), "FTUE_BoardGame_Step1_3");
  EXPECT_EQ(Follow(1), 1);
  Wait(1);
  EXPECT_EQ(Running(), "FTUE_BoardGame_Step2");
  FTUEManager::Instance().AbortCurrentFTUE();
  ExpectFreeMap();
}

TEST_F(BoardGameLessons, LeaveTheBoardUsableWhereverTheyBreakOff) {
  const auto breakOff = [&](const std::string& lesson, int taps) {
    SCOPED_TRACE(fmt::format("{} after {} taps", lesson, taps));
    EXPECT_EQ(Follow(taps), taps);
    EXPECT_EQ(Running(), lesson);
    Wait(0.7);
    FTUEManager::Instance().AbortCurrentFTUE();
    Wait(0.1);
    EXPECT_FALSE(FTUEManager::Instance().IsGameBlocked());
    Wait(12);  // a throw ends, and the board offers the lesson again
    if (!Running().empty()) FTUEManager::Instance().AbortCurrentFTUE();
    Wait(0.1);
    if (Board()) Board()->OnCloseButtonClicked();
    Wait(1);
    EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
    ExpectFreeMap();
  };
  for (int taps = 0; taps < 4; ++taps) {
    State().Activate(*Event, Placements::None, "Test");
    Forget("FTUE_BoardGame_Step1_1");
    OpenBoard();
    breakOff("FTUE_BoardGame_Step1_1", taps);
  }
  HaveHad("FTUE_BoardGame_Step1_1");
  for (int taps = 0; taps < 4; ++taps) {
    State().Activate(*Event, Placements::None, "Test");
    Dice().SetValue(1);
    Start("FTUE_BoardGame_Step2");
    breakOff("FTUE_BoardGame_Step2", taps);
  }
  HaveHad("FTUE_BoardGame_Step2");
  for (int taps = 0; taps < 2; ++taps) {
    State().Activate(*Event, Placements::None, "Test");
    State().RestartPath();
    State().CurrentTileIndex.SetValue(10);
    Dice().SetValue(1);
    Forget("FTUE_BoardGame_Step3");
    OpenBoard();
    Throw();
    Wait(8);
    breakOff("FTUE_BoardGame_Step3", taps);
  }
}
