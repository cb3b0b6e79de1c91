#include "base/Text.h"
#include "meta/boardgame/BoardStepIndicator.h"
#include "meta/boardgame/DieFaces.h"
#include "meta/boardgame/PopupBoardGameBoard.h"
#include "meta/shop/PopupShop.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/HastyFinger.h"
#include "tests/meta/boardgame/RunningBoard.h"

using namespace Quorvel;

namespace {

struct BoardPopup : RunningBoard {
  BoardPopup() { Lookups::Wallet()[GoodTypes::Dice].SetValue(20); }
  PopupBoardGameBoard* Show() {
    auto* board = PopupManager::Instance().ShowPopup<PopupBoardGameBoard>();
    Wait(1);
    return board;
  }
  void WaitForRest(const PopupBoardGameBoard& board) {
    for (int i = 0; i < 300 && board.IsShowingAnimation(); ++i) Wait(0.1);
    EXPECT_FALSE(board.IsShowingAnimation());
  }

  void CloseAll() {
    for (int i = 0; i < 100; ++i) {
      Wait(0.5);
      if (PopupBase* popup = PopupManager::Instance().GetCurrentPopup()) popup->OnCloseButtonClicked();
    }
  }
  static void ExpectNumbersAboveStones(const PopupBoardGameBoard& board, int from) {
    const BoardPathView& path = *board.Object().GetBelow<BoardPathView>();
    for (const BoardStepIndicator* number : path.Object().AllBelow<BoardStepIndicator>()) {
      const auto step = ToNumber<int>(number->Object().GetBelow<Label>()->Text());
      ASSERT_TRUE(step);
      const glm::vec2 above =
          number->Object().LocalPosition() - path.AtStep(from + *step).Object().LocalPosition();
      EXPECT_NEAR(above.x, 0, 30);
      EXPECT_NEAR(above.y, 230, 30);
    }
  }
  static int FaceUp(const PopupBoardGameBoard& board) {
    const std::vector<UiImage*> faces = board.Object().GetBelow<DieFaces>()->Object().AllBelow<UiImage>();
    const auto height = [](const UiImage* face) { return face->Object().Position().y; };
    return static_cast<int>(std::ranges::max_element(faces, {}, height) - faces.begin()) + 1;
  }
};

}  // namespace

TEST_F(BoardPopup, OpensAndThrowsTheDieThatThePlayerSees) {
  PopupBoardGameBoard* board = Show();
  Look("opening");
  WaitForRest(*board);
  Picture("board");

  for (int turn = 0; turn < 3; ++turn) {
    const int from = State().TotalRolledDices.Value() == 0 ? 0 : State().CurrentTileIndex.Value();
    const int dice = Lookups::Wallet().CountOf(GoodTypes::Dice);
    Tap(board->RollDiceButton().Object());
    EXPECT_LT(Lookups::Wallet().CountOf(GoodTypes::Dice), dice);
    const int roll = State().CurrentTileIndex.Value() - from;
    Tap(board->RollDiceButton().Object());  // a second finger throws nothing
    EXPECT_EQ(State().TotalRolledDices.Value(), turn + 1);
    Wait(3);
    EXPECT_EQ(FaceUp(*board), roll);
    for (int i = 0; i < 15; ++i) {
      Wait(0.1);
      ExpectNumbersAboveStones(*board, from);
    }
    WaitForRest(*board);
    EXPECT_EQ(
        board->Object().Find("safe/slideBottom/diceAmountIndicator/badge/amountText")->Get<Label>()->Text(),
        fmt::format("{}", Lookups::Wallet().CountOf(GoodTypes::Dice)));
  }
}

TEST_F(BoardPopup, LeadsWhoeverHasNoDiceToTheShopWhereItSellsThem) {
  const GameConfigurationWrapper& configuration = *Lookups::Configuration();
  const auto product =
      configuration.GetProductByStoreId(configuration.GetCurrentShop().products.begin()->first);
  configuration.GetBundleByProductId(product->id)->goods[GoodTypes::Dice] = 3;
  Lookups::Wallet()[GoodTypes::Dice].SetValue(0);
  PopupBoardGameBoard* board = Show();
  WaitForRest(*board);
  EXPECT_FALSE(board->RollDiceButton().Object().IsActive());
  Tap(*board->Object().Find("safe/slideBottom/buyDiceButton"));
  Wait(1);
  auto* shop = PopupManager::Instance().GetPopup<PopupShop>();
  ASSERT_TRUE(shop);
  Lookups::Wallet()[GoodTypes::Dice].SetValue(3);
  shop->OnCloseButtonClicked();
  Wait(1);
  Tap(board->RollDiceButton().Object());
  EXPECT_LT(Lookups::Wallet().CountOf(GoodTypes::Dice), 3);
}

// The popup goes at any moment of a turn, as when the player is called away. The next opening ends what was
// begun, once.
TEST_F(BoardPopup, GoesOnWhereItWasLeft) {
  Random random(3);
  for (int turn = 0; turn < 25; ++turn) {
    Lookups::Wallet()[GoodTypes::Dice].SetValue(20);
    PopupBoardGameBoard* board = Show();
    WaitForRest(*board);
    const DiceBoard now = DiceBoard::Current();
    EXPECT_TRUE(board->Object().AllBelow<BoardStepIndicator>(true).empty())
        << "a number that was left behind";
    EXPECT_FALSE(now.IsInFinshedLine());
    EXPECT_FALSE(now.Rewards().contains(now.CurrentTileIndex())) << "paid by now";
    EXPECT_FALSE(State().NeedToPlaceMoreRewards.Value());
    ASSERT_TRUE(board->RollDiceButton().IsInteractable());
    Tap(board->RollDiceButton().Object());
    Wait(random.Range(0, 9));
    PopupManager::Instance().Hide(board);
    Wait(1);
    // The overview of a finished chapter stays until it has shown it.
    for (int i = 0; i < 100 && PopupManager::Instance().GetCurrentPopup(); ++i) Wait(0.2);
    ASSERT_FALSE(PopupManager::Instance().GetCurrentPopup());
    EXPECT_EQ(Lookups::Wallet().GetGoodOnHold(GoodTypes::Gold), 0);
  }
}

TEST_F(BoardPopup, LetsItselfBePlayedByHastyFingers) {
  Random random(11);
  for (int tap = 0; tap < 120; ++tap) {
    Lookups::Wallet()[GoodTypes::Dice].SetValue(random.Next(1, 5));
    PopupManager& popups = PopupManager::Instance();
    PopupBase* top = popups.GetCurrentPopup();
    if (!top && !popups.IsShowPending()) top = popups.ShowPopup<PopupBoardGameBoard>();
    if (top) TapAnyButton(top->Object(), random);
    Wait(random.Next(3) == 0 ? random.Range(1, 12) : random.Range(0, 0.4f));
  }
  CloseAll();
  Lookups::Wallet()[GoodTypes::Dice].SetValue(3);
  PopupBoardGameBoard* board = Show();
  if (!DiceBoard::Current().IsPlayable()) return;  // they came to the end
  WaitForRest(*board);
  EXPECT_TRUE(board->RollDiceButton().IsInteractable());
}

// The figure is back on the first stone, also when no new reward finds a place.
TEST_F(BoardPopup, BeginsAnewFromWithinTheFinish) {
  PopupBoardGameBoard* board = Show();
  WaitForRest(*board);
  board->OnCloseButtonClicked();
  Wait(1);
  State().CurrentTileIndex.SetValue(12);
  WaitForRest(*Show());
  Wait(1);
  EXPECT_EQ(State().CurrentSubChapterTry.Value(), 1);
  const SceneObject& figure = *board->Object().Find("safe/pathBoard/player/playerSprites/figure");
  EXPECT_TRUE(figure.IsActive());
  EXPECT_FLOAT_EQ(figure.Get<CanvasGroup>()->Alpha(), 1);
}

TEST_F(BoardPopup, ClosesWhenItsEventGoes) {
  PopupBoardGameBoard* board = Show();
  WaitForRest(*board);
  Tap(board->RollDiceButton().Object());
  Wait(1);
  State().Deactivate(*Event, Placements::None, "Test");
  Wait(15);
  EXPECT_FALSE(board->IsOpen());
  EXPECT_TRUE(Lookups::Progress().LastBoardGame->ShowBoardGameEndPopup.Value()) << "the map tells of it";
}

// The player lands on the last stone of all: chapter, event and the dice that are left are paid at once, and
// one popup after another tells of them.
TEST_F(BoardPopup, ClosesBehindTheLastBoardOfAll) {
  State().CurrentChapter.SetValue(2);
  State().CurrentSubChapter.SetValue(1);
  State().CurrentTileIndex.SetValue(DiceBoard::Current().Path().LastStep());
  State().NeedToPlaceMoreRewards.SetValue(false);
  State().RolledDicesOnSubChapter.SetValue(9);
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  Show();
  Wait(6);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Dice), 0);
  EXPECT_GT(Lookups::Wallet().CountOf(GoodTypes::Gold), gold + 7000) << "chapter, event and dice";
  CloseAll();
  EXPECT_FALSE(State().IsConfigurableActive.Value());
  EXPECT_FALSE(Lookups::Progress().LastBoardGame->ShowBoardGameEndPopup.Value()) << "nothing is left to tell";
  EXPECT_EQ(Lookups::Wallet().GetGoodOnHold(GoodTypes::Gold), 0);
  EXPECT_FALSE(PopupManager::Instance().ShowPopup<PopupBoardGameBoard>()->IsOpen());
}
