#include "model/dealing/CardAssigner.h"
#include "tests/model/Play.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

namespace {

// A luck that never changes its mind: an upper edge below 0 always holds back, a lower one above every
// clearance always helps.
TestGame& Force(TestGame& test, ArtForceType type) {
  ArtParameter& luck = test.Parameters.artParameter;
  luck.ArtTuning = ArtTuning{.FALL_MIN_CHANCE = 1, .CHANGE_FALL_TO_CLIMB_CHANCE = 0, .CLIMB_MIN_CHANCE = 1};
  luck.IsUpperBoundActive = type == ArtForceType::Fall;
  luck.IsLowerBoundActive = type == ArtForceType::Climb;
  luck.TargetValue = type == ArtForceType::Fall ? -1 : 1e6;
  return test;
}

BoardBuilder OpenCards(std::initializer_list<Number> numbers) {
  BoardBuilder board;
  for (const Number number : numbers) board.Value(number);
  return board;
}

// How many of the next draws can be played onto by some board card.
int CountHelpfulDraws(Game& game, int draws) {
  int helpful = 0;
  for (int i = 0; i < draws; ++i) {
    game.DrawStockCard();
    const Card* drawn = game.Waste().Top();
    helpful += std::ranges::any_of(game.Board().Cards(),
                                   [&](const Card* card) { return card->CanBePlayedWith(*drawn); });
  }
  return helpful;
}

}  // namespace

TEST(Dealing, RepeatsNoValueBeforeAll52WereDealt) {
  BoardBuilder board;
  for (int i = 0; i < 14; ++i) board.Add();
  for (int i = 0; i < 6; ++i) board.Value(static_cast<Number>(i));  // fixed ones come first
  TestGame test(board.Board);
  test.Parameters.stockCut = 0;
  test.Parameters.minStockLeft = 60;
  Game& game = test.Start();
  std::set<int> dealt;
  for (const Card* card : game.Board().Cards()) dealt.insert(Cast<ValueCard>(card)->ValueData.Index());
  const std::set<int> onBoard = dealt;
  const auto top = [&] { return Cast<ValueCard>(game.Waste().Top())->ValueData.Index(); };
  std::vector<int> drawn{top()};
  for (int i = 1; i < 60; ++i) {
    if (i <= 32) EXPECT_TRUE(dealt.insert(drawn.back()).second) << "draw " << i;
    game.DrawStockCard();
    // Afterwards what the board shows and the last draws stay apart.
    EXPECT_FALSE(onBoard.contains(top()));
    for (std::size_t back = 1; back <= std::min<std::size_t>(3, drawn.size()); ++back)
      EXPECT_NE(top(), drawn[drawn.size() - back]);
    drawn.push_back(top());
  }
  EXPECT_EQ(dealt.size(), 52u);
}

TEST(Dealing, TheTopCardItselfIsTakenWhereTheDeckHoldsItTwice) {
  CardArena arena;
  CardAssigner assigner(arena, {}, {}, GameConstraints::None);
  const ValueCardData five(Suit::Heart, Number::N5), king(Suit::Club, Number::K);
  CardAssigner::Values deck{five, king, five};
  EXPECT_EQ(assigner.NextCard(deck, nullptr, std::nullopt), five);
  EXPECT_EQ(deck, (CardAssigner::Values{five, king}));  // else the next card would be the same one again
}

TEST(Dealing, TheStockHelpsOrHoldsBackAsTheLuckWants) {
  TestGame helped(OpenCards({Number::N3, Number::N8}).Board);
  EXPECT_EQ(CountHelpfulDraws(Force(helped, ArtForceType::Climb).Start(), 8), 8);
  TestGame heldBack(OpenCards({Number::N3, Number::N8, Number::K}).Board);
  EXPECT_EQ(CountHelpfulDraws(Force(heldBack, ArtForceType::Fall).Start(), 8), 0);
}

TEST(Dealing, WhoMissedAMatchIsPunishedForAsManyDrawsAsTheTableHas) {
  for (int repeat = 0; repeat < 20; ++repeat) {
    TestGame test(OpenCards({Number::N3, Number::N8}).Board, {{Suit::Club, Number::N2}});
    test.Parameters.levelTuning.missedCardPunishmentChances = {1, 0};
    Game& game = test.Start();
    ASSERT_TRUE(game.Board().HasPlayableMatch());
    EXPECT_EQ(CountHelpfulDraws(game, 1), 0);
    EXPECT_EQ(CountHelpfulDraws(game, 1), 1);
  }
  TestGame innocent(OpenCards({Number::N3, Number::N8}).Board, {{Suit::Club, Number::N5}});
  innocent.Parameters.levelTuning.missedCardPunishmentChances = {1};
  EXPECT_EQ(CountHelpfulDraws(Force(innocent, ArtForceType::Climb).Start(), 1), 1);
}

TEST(Dealing, ARefillBringsACardThatHelps) {
  for (int repeat = 0; repeat < 30; ++repeat) {
    TestGame test(OpenCards({Number::N3, Number::N8}).Board);
    test.Parameters.levelTuning.hitOnCardDraw = {1};
    Game& game = test.Start();
    while (!game.Stock().IsEmpty()) game.DrawStockCard();
    game.DrawNewCards(false, false);
    EXPECT_GT(CountHelpfulDraws(game, 5), 0);
  }
}

TEST(Dealing, ColourRulesGoBeforeLuck) {
  for (const auto& [rule, color] : {std::pair(MatchingRestriction::BlackColor, CardColor::Black),
                                    {MatchingRestriction::RedColor, CardColor::Red},
                                    {MatchingRestriction::SameColor, CardColor::Red}}) {
    BoardBuilder board;
    for (int i = 0; i < 12; ++i) board.Add<ValueCardDefinition>().MatchingRestrictions = rule;
    TestGame test(board.Board);
    for (const Card* card : test.Start().Board().Cards()) EXPECT_EQ(Cast<ValueCard>(card)->Color(), color);
  }
}

TEST(Dealing, LongerChainsComeWithTheBoardCombos) {
  const auto pairs = [](int limit) {
    CardAssigner::BoardComboBaseInitialValue = limit;
    int neighbours = 0;
    for (int repeat = 0; repeat < 50; ++repeat) {
      BoardBuilder board;
      for (int i = 0; i < 6; ++i) board.Add(i < 3 ? std::vector{i + 3} : std::vector<int>());
      TestGame test(board.Board);
      Game& game = test.Start();
      game.AddWildcard();
      game.PlayBoardCard(3);  // uncovers a card, which is dealt now
      const Card* shown = game.Board().FindCard(0);
      neighbours += std::ranges::any_of(game.Board().PlayableCards(), [&](const Card* card) {
        return card != shown && card->CanBePlayedWith(*shown);
      });
    }
    CardAssigner::BoardComboBaseInitialValue = 0;
    return neighbours;
  };
  EXPECT_EQ(pairs(3), 50);
  EXPECT_LT(pairs(0), 40);
}

TEST(Dealing, AForcedWandBecomesAnArrowWhereWandsAreBarred) {
  for (const auto& [barred, type] :
       {std::pair(GameConstraints::NoMagicWandInStock, ClearCardsType::SuitClearer),
        {GameConstraints::NoSuitArrowInStock, ClearCardsType::MagicWand}}) {
    TestGame test(OpenCards({Number::N3, Number::N8, Number::K, Number::N5}).Board);
    test.Parameters.constraints = barred;
    Game& game = test.Start();
    game.Stock().DefineForcedSpecialCardIndex(false, true);
    while (!game.Stock().IsEmpty() && game.State() == GameState::Ongoing) game.DrawStockCard();
    const auto special = test.Find<Result::ClearCards>();
    ASSERT_TRUE(special);
    EXPECT_EQ(Cast<ClearCardsCard>(special->SpecialCard)->Type, type);
  }
}

TEST(Dealing, AForcedArrowComesOnceAndTakesOneSuit) {
  BoardBuilder board;
  for (const Suit suit : {Suit::Heart, Suit::Spade})
    board.Value(Number::N3, suit), board.Value(Number::N8, suit);
  TestGame test(board.Board);
  Game& game = test.Start();
  game.Stock().DefineForcedSpecialCardIndex(true, false);
  while (!game.Stock().IsEmpty()) game.DrawStockCard();
  EXPECT_EQ(game.Board().CardCount(), 2);
}

TEST(Dealing, AForcedWandGoesOnWithWhatItUncovers) {
  BoardBuilder board;
  for (int card = 0; card < 5; ++card) board.Value(Number::K, Suit::Heart, {card + 1});
  board.Board->Cards.back()->BlockingMyselfCardIds.clear();
  TestGame test(board.Board);
  test.Parameters.constraints = GameConstraints::NoSuitArrowInStock;
  Game& game = test.Start();
  game.Stock().DefineForcedSpecialCardIndex(false, true);
  while (!game.Stock().IsEmpty()) game.DrawStockCard();
  EXPECT_EQ(game.Board().CardCount(), 5 - ClearCardsCard::CardsPerWand);
}
