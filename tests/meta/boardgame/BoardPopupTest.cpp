#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/PopupBoardGameBoard.h"
#include "meta/events/EventKinds.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/MenuScene.h"

using namespace Quorvel;

namespace {

// The map with the board that the game comes with, begun by hand.
struct BoardPopup : testing::Test, MenuScene {
  BoardPopup() {
    for (const Json& entry : Lookups::Configuration()->events.Items()) {
      if (entry["type"] == "BoardGame")
        Event = std::dynamic_pointer_cast<const BoardGame>(FindEventKind(EventTypes::BoardGame)->Read(entry));
    }
    Open(10);
    DataFramework::Instance()->EventManager().AddEvent(Event);
    State().Assign(*Event);
    State().Activate(*Event, Placements::None, "Test");
    Lookups::Wallet()[GoodTypes::Dice].SetValue(20);
  }
  static BoardGameSetting& State() { return *Lookups::Progress().BoardGame; }
  PopupBoardGameBoard* Show() {
    auto* board = PopupManager::Instance().ShowPopup<PopupBoardGameBoard>();
    Wait(1);
    return board;
  }
  void WaitForRest(const PopupBoardGameBoard& board) {
    for (int i = 0; i < 300 && board.IsShowingAnimation(); ++i) Wait(0.1);
    EXPECT_FALSE(board.IsShowingAnimation());
  }

  std::shared_ptr<const BoardGame> Event;
  Complaints Heard;
};

}  // namespace

TEST_F(BoardPopup, OpensWithItsStonesAndWaitsForTheDie) {
  PopupBoardGameBoard* board = Show();
  Look("opening");
  WaitForRest(*board);
  Picture("board");
  Tap(board->RollDiceButton().Object());
  for (int i = 0; i < 14; ++i) {
    Wait(0.4);
    Look(fmt::format("roll{:02}", i));
  }
}
