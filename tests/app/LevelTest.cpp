/*
 * Plays the level screen with a finger and compares what it shows with what the rules hold. A test
 * opens a level by its index or a board put together with SpecialBoard, waits until the screen is
 * quiet, taps, and waits again. The waiting matters because the rules move on at the tap, while
 * views, labels and popups follow over many frames. Tests that look at something in flight step a
 * fixed time instead and check the final state afterwards.
 */
#include "app/level/NextMove.h"
#include "engine/render/DrawSystem.h"
#include "engine/text/Label.h"
#include "tests/app/LevelOnScreen.h"
#include "tests/app/SpecialScenes.h"
#include "view/EffectsRoot.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

namespace {

struct LevelTest : testing::Test, LevelOnScreen {
  void TapTheTable() { TapAt(World, glm::vec2(World.System<DrawSystem>().ViewSize()) * 0.5f); }
  // Every card lies where the rules have it.
  void ExpectSameAsRules() {
    Game& level = *Screen->Level();
    // Ids are compared as sets, so the order of the cards goes unchecked, and a view whose object
    // is inactive counts as missing. Call it on a quiet screen only, or cards on their way make
    // the sets differ.
    EXPECT_EQ(IdsOf(level.Board().Cards()), IdsShownBy(Screen->Board()))
        << "level " << Screen->LevelIndex() + 1;
    EXPECT_EQ(IdsOf(level.Stock().Cards()), IdsShownBy(Screen->Stock()));
  }
};

}  // namespace

TEST_F(LevelTest, EveryLevelIsPlayedByTapsFromTheFirstCardToTheLast) {
  int won = 0, undone = 0;
  for (int index = 0; index < 150; ++index) {
    Screen->OpenLevel(index);
    WaitForQuiet();
    Game* level = Screen->Level();
    // The bound of 400 moves stops a level that goes round in circles; such a level adds nothing
    // to the wins and fails the count at the end.
    for (int move = 0; move < 400 && level->State() == GameState::Ongoing; ++move) {
      const Handle<SceneObject> target = NextMove(*Screen);
      if (!target) {
        Wait(1.5);  // until the level asks what to do
        Screen->OnDrawNewCardsButtonClicked();
      } else {
        const std::size_t before = level->Board().Cards().size();
        Tap(*target);
        WaitForQuiet();
        const bool canUndo = level->State() == GameState::Ongoing && level->CanShowUndo();  // no new board
        // Moves 2, 7, 12 and so on are taken back where possible, and the board must then hold as
        // many cards as before the tap. The last check wants more than one undo a level on
        // average, so this branch can't fall silent unnoticed.
        if (move % 5 == 2 && canUndo) {
          Screen->OnUndoButtonClicked();
          WaitForQuiet();
          EXPECT_EQ(level->Board().Cards().size(), before);
          ++undone;
        }
      }
      WaitForQuiet();
      // A failed ASSERT inside WaitForQuiet leaves only that helper, so the test has to ask for it
      // and end itself.
      if (HasFatalFailure()) return;
      if (level->State() == GameState::Ongoing) ExpectSameAsRules();
    }
    won += level->State() == GameState::Won;
  }
  EXPECT_EQ(won, 150);
  EXPECT_GT(undone, 150);
}

// The vase holds 3 and starts with 1 flower, so the 2 seeds fill it and it leaves the board. Undo
// must bring back the state before the tap, with a label of 1/3 and not 0/3 or 3/3.
TEST_F(LevelTest, AVaseThatComesBackStillHoldsItsFirstFlower) {
  SpecialBoard board;
  board.Start(0, -1.6);
  board.Special<SeedCardDefinition>(0, -1.2).SeedsCount = 2;
  board.At(board.Add<VaseCardDefinition>(), 0, 1).FlowersCapacity = 3;
  board.Card(Number::Q, Suit::Club, 2, 1).IceStrength = 1;  // no place for a seed
  Screen->Open(board.Level());
  WaitForQuiet();
  VaseCard* vase = nullptr;
  for (Card* card : Screen->Level()->Board().Cards()) vase = vase ? vase : Cast<VaseCard>(card);
  ASSERT_TRUE(vase);
  vase->FlowersFilled = 1;

  Tap(Screen->Board().GetCard(0)->Object());
  WaitForQuiet();
  ASSERT_FALSE(Screen->Board().HasCard(vase->Id)) << "the seeds filled it";
  Screen->OnUndoButtonClicked();
  WaitForQuiet();
  const auto labels = Screen->Board().GetCard(vase->Id)->Object().AllBelow<Label>(true);
  EXPECT_TRUE(std::ranges::any_of(labels, [](Label* label) { return label->Text() == "1/3"; }));
}

TEST_F(LevelTest, GoldShowsOnOpenCardsAndFliesOffWhenTheyArePlayed) {
  Screen->OpenLevel(20);
  int played = 0;
  for (int move = 0; move < 40 && played < 3; ++move) {
    WaitForQuiet();
    Wait(0.5);
    std::map<const SceneObject*, int> gold;
    for (const Card* card : Screen->Level()->Board().Cards()) {
      const View::CardView& view = *Screen->Board().GetCard(card->Id);
      const SceneObject& coin = *view.GoldOnCard();
      // A coin counts as shown when it is active and larger than 0.9 of its size, so one that is
      // still growing or shrinking counts as hidden. It must show exactly on cards that lie face
      // up and carry gold.
      EXPECT_EQ(coin.IsActive() && coin.LocalScale().x > 0.9f, !view.ShowsBack() && card->DistributedGold > 0)
          << "card " << card->Id << " with " << card->DistributedGold;
      gold[&view.Object()] = card->DistributedGold;
    }
    SceneObject* target = NextMove(*Screen);
    ASSERT_TRUE(target);
    Tap(*target);
    Wait(0.1);
    // The index operator gives 0 for an object that was not on the board, so a tap on the stock is
    // passed over like a card without gold. After the tap target serves as a key only and is not
    // dereferenced.
    if (gold[target] == 0) continue;
    ++played;
    EXPECT_TRUE(View::EffectsRoot(World).Find("coin"));
  }
  EXPECT_EQ(played, 3);
}

TEST_F(LevelTest, ATapEndsTheDealing) {
  Screen->OpenLevel(20);
  Wait(0.7);
  // Proves that the dealing still runs after 0.7 seconds; otherwise the tap would have nothing to
  // end and the test would pass for nothing.
  EXPECT_FALSE(Screen->IsQuiet());
  TapTheTable();
  Wait(0.1);
  EXPECT_TRUE(Screen->IsQuiet());
  ExpectSameAsRules();
}

TEST_F(LevelTest, TheWasteIsSeenWhileTheLastCardOfABoardFliesThere) {
  SpecialBoard board;
  board.Start();
  const auto level = board.Level();
  SpecialBoard next;
  next.Card(Number::K, Suit::Club, 0, 0);
  level->Board->NextBoard = next.Board;
  Screen->Open(level);
  WaitForQuiet();
  const auto& waste = *World.FindFirst<LevelWaste>();
  // The card that lies on the waste before the tap. It has to stay visible while the last card
  // flies, and be gone once the next board has brought its own waste.
  const Handle<View::CardView> below = waste.GetAllCards().back();
  Tap(Screen->Board().GetCard(0)->Object());
  Wait(0.3);
  EXPECT_TRUE(below && below->Object().IsActive());
  WaitForQuiet();
  EXPECT_EQ(waste.GetAllCards().size(), 1u);
  EXPECT_FALSE(below);
}

TEST_F(LevelTest, BombsThatSetEachOtherOffShakeOnlyTheCamera) {
  SpecialBoard board;
  board.Start();
  board.Special<BombCardDefinition>();  // bursts what covers the next one
  board.Card(Number::K, Suit::Club, 1, 0);
  board.At(board.Add<BombCardDefinition>({2}), 1, 0.4).View.DrawingOrder = -1;
  board.Card(Number::K, Suit::Heart, 2, 0.4);
  board.Card(Number::K, Suit::Diamond, -4, 0);
  Screen->Open(board.Level());
  WaitForQuiet();
  Camera& camera = *Camera::Main(World);
  const SceneObject& table = World.FindFirst<LevelTable>()->Object();
  const float size = camera.Size(), scale = table.LocalScale().x;
  float least = size;
  Tap(Screen->Board().GetCard(0)->Object());
  while (!Screen->IsQuiet()) {
    Wait(1.0 / 60);
    // The size is sampled in every frame, as it is back at its old value when the screen is quiet.
    // The comparison at the end is exact: the size must be restored, not merely approached.
    least = std::min(least, camera.Size());
    EXPECT_EQ(table.LocalScale().x, scale);
  }
  EXPECT_LT(least, size);
  EXPECT_EQ(camera.Size(), size);
  EXPECT_EQ(Screen->Level()->Board().Cards().size(), 1u);
}

TEST_F(LevelTest, TheGoldOfADieCountsOnlyWhenItHasLanded) {
  SpecialBoard board;
  board.Start();
  board.Special<MagicDieCardDefinition>().RollResult = MagicDieRollResult::Gold;
  board.Card(Number::K, Suit::Club, 2, 0);
  Screen->Open(board.Level());
  WaitForQuiet();
  const Label& amount = *Screen->Object().Find("hud/safe/chest/amount")->Get<Label>();
  Tap(Screen->Board().GetCard(0)->Object());
  // The rules credit the chest at the tap, but three seconds later the label must still read less
  // than 100. Only after the die has landed do both agree.
  ASSERT_GE(Screen->Level()->Chest().Gold(), 200);
  Wait(3);
  EXPECT_LT(std::stoi(amount.Text()), 100);
  WaitForQuiet();
  Wait(2);
  EXPECT_EQ(std::stoi(amount.Text()), Screen->Level()->Chest().Gold());
}

TEST_F(LevelTest, AsksWhatToDoWhenNothingCanBePlayed) {
  SpecialBoard board;
  board.Card(Number::K, Suit::Club, 0, 0).IceStrength = 1;  // and no hammer
  board.Card(Number::A, Suit::Heart, 0, 0.4, {0});
  Screen->Open(board.Level());
  WaitForQuiet();
  const auto popup = [&] { return World.FindFirst<LevelPopup>(); };
  // Each round draws from the stock, and the question must not come while a card is left there.
  // Undo then answers it, which puts a card back and closes the popup.
  while (Screen->Stock().HasAnyCard()) {
    EXPECT_FALSE(popup());
    Tap(*NextMove(*Screen));
    WaitForQuiet();
  }
  ASSERT_TRUE(popup());
  popup()->OnUndoButtonClicked();
  WaitForQuiet();
  Wait(1);
  EXPECT_FALSE(popup());
  EXPECT_TRUE(Screen->Stock().HasAnyCard());
}

TEST_F(LevelTest, BoardsKeepClearOfTheHudOnEveryScreen) {
  // Heights of about 1.8, 2.2 and 1.3 times the width. Every seventh level from 0 to 147 is opened
  // on each, 22 a screen, and the middle of each card is tested, not its outline.
  for (const glm::ivec2 size : {glm::ivec2(375, 667), {1080, 2400}, {1536, 2048}}) {
    World.System<DrawSystem>().SetViewSize(size);
    Wait(0.05);
    const Rect area = Screen->Object().Find("hud/safe/boardArea")->Get<UiRect>()->WorldRect();
    for (int level = 0; level < 150; level += 7) {
      Screen->OpenLevel(level);
      Wait(0.6);
      TapTheTable();
      WaitForQuiet();
      for (const View::CardView* card : Screen->Board().GetAllCards()) {
        const glm::vec2 place(card->Object().Position());
        EXPECT_TRUE(area.Contains(place)) << "level " << level + 1 << " at " << size.x << " x " << size.y;
      }
    }
  }
}

TEST_F(LevelTest, GivesUpNoGameWithoutAsking) {
  WaitForQuiet();
  Tap(*NextMove(*Screen));
  WaitForQuiet();
  const Game* game = Screen->Level();
  SceneObject& button = *Screen->Object().Find("hud/safe/againButton");
  Tap(button);
  Wait(0.5);
  ASSERT_TRUE(World.FindFirst<LevelPopup>());
  Tap(*World.FindFirst<LevelPopup>()->Object().Find("panel/closeButton"));
  Wait(0.5);
  EXPECT_FALSE(World.FindFirst<LevelPopup>());
  // The same pointer shows that no new game was begun, and the undo that is still offered shows
  // that the move was kept.
  EXPECT_EQ(Screen->Level(), game);
  EXPECT_TRUE(game->CanShowUndo());
}
