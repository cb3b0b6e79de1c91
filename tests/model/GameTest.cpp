#include <thread>

#include "model/cards/SpecialCards.h"
#include "model/dealing/CardAssigner.h"
#include "tests/model/Play.h"

using namespace Quorvel;
using namespace Quorvel::Testing;
using enum Number;
using enum Suit;

namespace {

using Names = std::vector<std::string>;
constexpr ValueCardData five(Club, N5);

std::shared_ptr<BoardDefinition> Plain(std::initializer_list<Number> numbers) {
  BoardBuilder board;
  for (const Number number : numbers) board.Value(number);
  return board.Board;
}

}  // namespace

TEST(Game, AnAuthoredLevelGoesThroughItsOnlyLine) {
  const Complaints complaints;
  BoardBuilder board;
  board.Value(K, Heart, {2, 3});
  board.Value(N2, Diamond, {4, 5});
  board.Value(N10, Club, {6, 7});
  board.Value(Q, Spade, {7, 8});
  board.Value(A, Spade, {8, 9});
  board.Value(N2, Heart, {9, 10});
  board.Value(N9, Heart);
  board.Value(N8, Spade);
  board.Value(J, Diamond);
  board.Value(N4, Diamond);
  board.Value(N3, Spade);
  TestGame test(board.Board, {{Diamond, N7}, {Club, N5}});
  test.Parameters.constraints = GameConstraints::ForcedFixedCombos;  // none that adds stock cards
  Game& game = test.Start();
  for (const int tap : {7, 6, 2, 8, 3, 0, -1, 9, 10, 5, 4, 1}) {
    CardList open = game.Board().SamplerPlayableCards();
    std::erase_if(open, [&](const Card* card) { return !game.Waste().Top()->CanBePlayedWith(*card); });
    if (tap < 0) {
      EXPECT_TRUE(open.empty());
      game.HandleCard(game.Stock().Top()->Id);
      continue;
    }
    ASSERT_EQ(open.size(), 1u) << "before card " << tap;
    EXPECT_EQ(open[0]->Id, tap);
    game.HandleCard(tap);
  }
  EXPECT_EQ(game.State(), GameState::Won);
  // 2 to 7 before the draw and 2 to 6 after it, then 10, 15, 20 ... for the waste card and the stock.
  const auto end = test.Find<LevelEndgame>();
  ASSERT_TRUE(end);
  const int left = end->RewardedCardsCount + 1;
  EXPECT_EQ(end->Score, 27 + 20 + left * 10 + 5 * left * (left - 1) / 2);
}

TEST(Game, IgnoresEverythingAfterAWin) {
  BoardBuilder board;
  board.Value(N6);
  board.Value(N7).IsOptional = true;
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  game.HandleCard(0);
  EXPECT_EQ(game.State(), GameState::Won);
  test.View->Clear();
  game.HandleCard(1);
  game.AddWildcard();
  game.Undo();
  game.AbortLevel(true);
  EXPECT_EQ(test.Records(), Names());
}

TEST(Game, ReportsAPlayInTheOrderThatUndoRelyOn) {
  TestGame test(Plain({N6, N7, K}), {five});
  Game& game = test.Start();
  game.HandleCard(0);
  EXPECT_EQ(test.Records(), (Names{"UpdateFlameCards", "AddGold", "MatchCard", "IncreaseCombo",
                                   "RevealPlayables", "Interaction", "UndoAllowed"}));
  game.HandleCard(2);
  EXPECT_EQ(test.Records(), (Names{"CardNotPlayable", "UndoAllowed"}));
  game.Undo();
  EXPECT_EQ(test.Records(),
            (Names{"ReverseIncreaseCombo", "ReverseMatchCard", "RevealPlayables", "ReverseAddGold",
                   "ReverseUpdateFlameCards", "UndoNotAllowed", "UndoNotAllowed", "Interaction"}));
  EXPECT_EQ(game.LocalMissionsCounter->CardMatchedHearts, 0);
}

TEST(Game, RefusesDrawsUnderAGoldWildcardAndWhileAMatchMustBePlayed) {
  TestGame test(Plain({N6, K}), {five});
  Game& game = test.Start();
  const int stockCard = game.Stock().Top()->Id;
  game.AllowDrawWhilePlayableExists = false;
  game.HandleCard(stockCard);
  EXPECT_EQ(test.Records(), Names{"DeclinedCardDraw"});
  EXPECT_EQ(game.LastInteractionAt, 0);
  game.AllowDrawWhilePlayableExists = true;
  game.AddWildcard();
  EXPECT_FALSE(game.CanAddWildcard());
  test.Records();
  game.HandleCard(stockCard);
  EXPECT_EQ(test.Records(), Names{"DeclinedCardDraw"});
}

// --- Following boards

TEST(NextBoard, KeepsAllItsCardsRopesAndClouds) {
  const Complaints complaints;
  BoardBuilder next;
  next.Value(N6);
  next.Value(N5);
  next.Value(N4);
  const int wind = next.Add<WindCardDefinition>({0}).Id;
  next.Value(N3).SpecialCoveredIds = {wind};
  next.Board->ConnectedCardsChain.push_back({{0, 1, 2}, {}});
  next.Board->Clouds.push_back({wind, {}});
  BoardBuilder first;
  first.Value(N6);
  first.Value(N7);
  first.Board->ConnectedCardsChain.push_back({{0, 1}, {}});
  first.Board->NextBoard = next.Board;
  TestGame test(first.Board, {five});
  Game& game = test.Start();
  game.HandleCard(0);  // the rope, 7 on top
  const auto rope = test.Find<Result::ShowConnectionChain>();
  ASSERT_TRUE(rope);
  EXPECT_EQ(rope->chainId, 1);
  EXPECT_EQ(rope->cardIds, (std::vector{2, 3, 4}));
  EXPECT_EQ(game.Board().CardCount(), 5);
  EXPECT_TRUE(game.Board().IsCardBlocked(*game.Board().FindCard(6)));
  EXPECT_FALSE(game.CanShowUndo());
  game.HandleCard(2);
  const auto blown = test.Find<Result::Wind>();
  ASSERT_TRUE(blown);
  EXPECT_EQ(blown->CloudsIdsToHide, std::vector{0});
  EXPECT_EQ(game.Board().PlayableCards().size(), 1u);
}

TEST(NextBoard, LeavesTheDefinitionAsItWas) {
  BoardBuilder first, next;
  next.Value(N6).FlameStrength = 1;
  first.Value(N6);
  first.Value(K);
  first.Board->NextBoard = next.Board;
  TestGame test(first.Board, {five});
  const Json before = ToJson(test.Definition, SolitaireJsonSettings::Setting());
  Log::SetEcho(false);  // on so small a board a combo's gold sometimes finds no card
  std::vector<std::jthread> players;
  for (int i = 0; i < 4; ++i) {
    players.emplace_back([parameters = test.Parameters]() mutable {
      parameters.viewQueue = nullptr;
      for (int k = 0; k < 50; ++k) {
        Random size(3);
        parameters.stockCardCountRandom = &size;
        Game game(parameters);
        game.HandleCard(0);
        while (!game.Stock().IsEmpty()) game.HandleCard(game.Stock().Top()->Id);
      }
    });
  }
  players.clear();
  Log::SetEcho(true);
  EXPECT_EQ(ToJson(test.Definition, SolitaireJsonSettings::Setting()), before);
}

// --- Ropes, constraints and what counts as a match

TEST(Board, PlaysARopeFromEitherEndOnly) {
  BoardBuilder board;
  board.Value(N6);
  board.Value(N6);
  board.Value(N6);
  board.Value(K);
  board.Board->ConnectedCardsChain.push_back({{0, 1, 2}, {}});
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  game.HandleCard(1);
  EXPECT_EQ(test.Records().front(), "CardNotPlayable");
  game.HandleCard(2);
  const auto rope = test.Find<Result::PlayConnectionChain>();
  ASSERT_TRUE(rope);
  EXPECT_TRUE(rope->isReversed);
  ASSERT_EQ(rope->matches.size(), 3u);
  EXPECT_EQ(rope->matches[0].match->CardId, 2);
  EXPECT_EQ(game.Waste().Top()->Id, 0);
  EXPECT_EQ(game.Score().CurrentScore, 4);  // once, after the third card
}

TEST(Board, AConstraintUsesTheWasteCardUpAndTheStockFollows) {
  const Complaints complaints;
  BoardBuilder board;
  board.Value(K).Curtain = CardDefinition::CurtainType::SingleBlackColor;
  board.Value(N9);
  TestGame test(board.Board, {five, {Heart, Q}});
  Game& game = test.Start();
  game.HandleCard(0);
  EXPECT_EQ(game.Board().CardCount(), 2);
  EXPECT_EQ(Cast<ValueCard>(game.Waste().Top())->Number(), Q);
  EXPECT_EQ(game.Waste().CardCount(), 1);
  game.HandleCard(0);
  EXPECT_EQ(game.Waste().Top()->Id, 0);
  game.Undo();
  game.Undo();
  EXPECT_EQ(Cast<ValueCard>(game.Waste().Top())->Number(), N5);
  EXPECT_TRUE(game.Board().FindCard(0)->HasUncompletedConstraint());
}

TEST(Board, SeesNoMatchWhereNothingCanBePlayed) {
  BoardBuilder board;
  board.Value(K);
  board.Value(N6);
  board.Value(K);
  board.Board->ConnectedCardsChain.push_back({{0, 1, 2}, {}});
  board.Add<BearCardDefinition>();
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  EXPECT_FALSE(game.Board().HasPlayableMatch());  // the 6 hangs in the middle of the rope
  EXPECT_FALSE(game.Board().CheckMissedMatches());
  board.Board->Cards.erase(board.Board->Cards.begin(), board.Board->Cards.begin() + 3);
  board.Board->ConnectedCardsChain.clear();
  test.Parameters.constraints = GameConstraints::NoGoldOnCards;
  Game& lonely = test.Start();
  lonely.AddWildcard();
  EXPECT_FALSE(lonely.Board().HasPlayableMatch());  // a bear goes with its honey only
  board.Board->Cards.front()->Curtain = CardDefinition::CurtainType::SingleRedColor;
  Game& hidden = test.Start();
  hidden.AddWildcard();
  EXPECT_TRUE(hidden.Board().HasPlayableMatch());  // its curtain opens for any card of the colour
}

TEST(Board, TurnsAKeyThatWasOpenFromTheStart) {
  BoardBuilder board;
  board.Add<KeyCardDefinition>().GroupId = 4;
  board.Add<LockCardDefinition>().GroupId = 4;
  board.Value(N6);
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  game.HandleCard(2);
  EXPECT_EQ(game.State(), GameState::Won);
}

// --- Special cards

TEST(Board, AHammerWaitsForAnArrowThatIsNotDealtYet) {
  BoardBuilder board;
  board.Value(N6);
  board.Add<DefreezeCardDefinition>({0}).DefreezeIceId = 3;
  auto& arrow = board.Add<ClearCardsCardDefinition>();
  arrow.Type = ClearCardsType::SuitClearer;
  arrow.IceId = 3;
  arrow.IceGroupId = 8;
  board.Value(N7);
  board.Add<DefreezeGroupCardDefinition>({3}).DefreezeGroupIceId = 8;
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  game.HandleCard(0);
  EXPECT_TRUE(game.Board().HasCard(1));
  game.HandleCard(3);  // frees the arrow, which is dealt, melted and played
  EXPECT_EQ(game.State(), GameState::Won);
}

TEST(Board, AnUndoneWandClearsTheSameCardsAgain) {
  const Complaints complaints;
  Repeat(7);
  for (const std::size_t spades : {8, 2}) {  // the wand takes up to three of them
    BoardBuilder board;
    for (std::size_t i = 0; i < 8; ++i) board.Value(static_cast<Number>(i), i < spades ? Spade : Heart);
    board.Add<ClearCardsCardDefinition>({9}).Filter = ValueCardDataFilter(Spade);
    board.Value(N6);
    TestGame test(board.Board, {five});
    Game& game = test.Start();
    const auto cleared = [&] {
      std::vector<int> ids;
      for (const auto& record : test.View->DequeueAll()) {
        if (const auto step = Cast<Result::ClearCards>(record)) {
          for (const auto& removed : step->RemovedCardsWithRewards) ids.push_back(removed.card->Id);
        }
      }
      return ids;
    };
    game.HandleCard(9);
    const auto first = cleared();
    EXPECT_EQ(first.size(), std::min<std::size_t>(spades, 3));
    game.Undo();  // no view plays this
    EXPECT_EQ(game.Board().CardCount(), 10);
    test.View->Clear();
    game.HandleCard(9);
    EXPECT_EQ(cleared(), first);
  }
}

TEST(Board, TheFireJumpsByIdAfterThreeActions) {
  BoardBuilder board;
  for (const Number number : {K, K, K, K, K, K}) board.Value(number);
  for (const int id : {2, 5}) board.Board->Cards[id]->FlameStrength = 1;
  Repeat(1);
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  std::string burning;
  for (int draw = 0; draw <= 6; ++draw) {
    for (const Card* card : game.Board().Cards()) {
      if (card->FlameStrength() == 2) burning += std::to_string(card->Id);
    }
    game.HandleCard(game.Stock().Top()->Id);
  }
  EXPECT_EQ(burning, "2225552");
}

TEST(Board, AFlameGoesOutWhenAllOthersLieUnderIt) {
  BoardBuilder board;
  board.Value(N6).FlameStrength = 1;
  board.Value(K, Heart, {0}).FlameStrength = 1;
  board.Value(K);
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  game.HandleCard(0);
  EXPECT_FALSE(game.Board().HasCard(0));
}

TEST(Board, ASeedGoesIntoItsVaseWhenNoFlowerCouldGetThere) {
  BoardBuilder board;
  board.Add<SeedCardDefinition>({1}).SeedsCount = 1;
  board.Value(N6);
  board.Add<LockCardDefinition>();
  board.Add<SwappingValueCardDefinition>({2});  // would lose its seed when it is dealt
  auto& vase = board.Add<VaseCardDefinition>();
  vase.FlowersCapacity = 1;
  board.Add<BearCardDefinition>({vase.Id});
  const int honey = board.Add<HoneyCardDefinition>().Id;
  board.Value(N9, Heart, {honey});  // opens with the bear, and that only after the vase
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  game.HandleCard(1);
  EXPECT_FALSE(game.Board().HasCard(vase.Id));
  EXPECT_FALSE(game.Board().HasCard(honey));
}

TEST(Board, AnUndoneRopeLightsBothFiresThatWentOutWithIt) {
  const Complaints complaints;
  BoardBuilder board;
  board.Value(N6);
  for (const Number number : {N7, K}) board.Value(number).FlameStrength = 2;
  board.Value(K);
  board.Board->ConnectedCardsChain.push_back({{0, 1}, {}});
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  game.HandleCard(0);
  EXPECT_EQ(game.Board().FindCard(2)->FlameStrength(), 0);
  game.Undo();
  for (const int id : {1, 2}) EXPECT_EQ(game.Board().FindCard(id)->FlameStrength(), 2) << id;
}

TEST(Board, ASeedWithoutAPlaceIsDropped) {
  Complaints complaints;
  BoardBuilder board;
  board.Add<SeedCardDefinition>({1}).SeedsCount = 2;
  board.Value(N6);
  board.Add<LockCardDefinition>();
  TestGame test(board.Board, {five});
  Game& game = test.Start();
  game.HandleCard(1);
  EXPECT_TRUE(test.Find<Result::Seeds>());
  EXPECT_EQ(game.Board().CardCount(), 1);
  EXPECT_EQ(complaints.Take(), "no place for a seed of card 0");
}

// --- Stock

TEST(Stock, IsCutButKeepsItsFixedCards) {
  const std::tuple<std::optional<int>, std::optional<int>, int> cases[] = {
      {std::nullopt, std::nullopt, 10}, {3, std::nullopt, 10}, {3, 2, 7}, {3, 9, 9}, {8, 0, 4}, {2, 15, 15}};
  for (const auto& [cut, left, count] : cases) {
    TestGame test(Plain({K, K, K}), {five, {Club, N6}, {Club, N7}, {Club, N8}});
    test.Parameters.stockCut = cut;
    test.Parameters.minStockLeft = left;
    EXPECT_EQ(test.Start().Stock().TotalCardCount, count);
  }
}

TEST(Stock, SurvivesThinTunings) {
  Complaints complaints;
  TestGame test(Plain({K, K, K}), {five});
  test.Parameters.stockCut = 100;
  test.Parameters.minStockLeft = 2;
  test.Parameters.cardDraw = CardDraw{CardDraw::Ad{.rewardedCards = 1}};
  Game& game = test.Start();
  game.Stock().DefineForcedSpecialCardIndex(true, false);  // too few cards: none is forced
  EXPECT_EQ(complaints.Take(), "TotalCardCount > 4");
  while (!game.Stock().IsEmpty()) game.HandleCard(game.Stock().Top()->Id);
  game.DrawNewCards(false, false);  // without a chance for helping cards
  EXPECT_EQ(game.Stock().CardCount(), 5);
  test.Parameters.levelTuning.hitOnCardDraw = {1};
  Game& second = test.Start();
  for (int refill = 0; refill < 4; ++refill) {
    while (!second.Stock().IsEmpty()) second.HandleCard(second.Stock().Top()->Id);
    second.DrawNewCards(false, true);  // a single card, which may have no place for help
    EXPECT_EQ(second.Stock().CardCount(), 1);
  }
  EXPECT_EQ(second.LocalMissionsCounter->Plus5Cards, 0);
}

TEST(Stock, ARefillCanWinTheLevelAtOnce) {
  int wands = 0;
  for (std::uint64_t seed = 1; seed <= 100; ++seed) {
    Repeat(seed);
    BoardBuilder board;
    board.Value(K);
    board.Add<ConstraintCardDefinition>().Filters.resize(10);
    std::vector<ValueCardData> stock;
    for (const Number number : {N2, N3, N4, N5, N6, N7, N8, N9, N10, J}) stock.emplace_back(Club, number);
    TestGame test(board.Board, stock);
    Game& game = test.Start();
    game.Stock().DefineForcedSpecialCardIndex(false, true);
    while (game.Board().HasCard(1)) game.HandleCard(1);  // uses up the whole stock and the waste
    ASSERT_TRUE(game.Stock().IsEmpty() && game.Waste().IsEmpty());
    game.DrawNewCards(false, false);  // the first card is drawn at once
    if (!test.Find<Result::ClearCards>()) continue;
    ++wands;
    EXPECT_EQ(game.State(), GameState::Won);
  }
  EXPECT_GT(wands, 0);
}

TEST(Stock, PaysMoreForEachCardLeftAndDoubleForWildcards) {
  TestGame test(Plain({N6}), {five});
  test.Parameters.stockCut = 100;
  test.Parameters.minStockLeft = 4;
  Game& game = test.Start();
  game.AddWildcard();
  game.Stock().RewardRemainingCards(true);
  const auto record = test.Find<Result::RewardRemainingCards>();
  ASSERT_TRUE(record);
  std::vector<int> gold;
  for (const auto& reward : record->CardRewards) gold.push_back(reward.addGold->addedGold);
  EXPECT_EQ(gold, (std::vector{20, 15, 20, 25}));
}

TEST(Stock, TakesBoostersAsFewLargeCardsAndWildcards) {
  TestGame test(Plain({K, K, K}), {five});
  Game& game = test.Start();
  const int before = game.Stock().CardCount();
  game.UseBoosters({Booster::Plus2, Booster::WildRed, Booster::Plus2, Booster::Wildcard, Booster::Plus3},
                   WinStreakType::FlyingHigh);
  std::vector<std::vector<Booster>> shown;
  for (const auto& record : test.View->DequeueAll()) {
    if (const auto booster = Cast<Result::ShowBooster>(record)) shown.push_back(booster->boosters);
  }
  EXPECT_EQ(shown, (std::vector<std::vector<Booster>>{
                       {Booster::Plus5}, {Booster::WildRed, Booster::Wildcard}, {Booster::Plus2}}));
  EXPECT_EQ(game.Stock().CardCount(), before + 7 + 2);
  EXPECT_EQ(game.Board().CardCount(), 3);
}

// --- Combo, chest and shards

TEST(Combo, PaysAStarForAFullBucketAndTakesItBack) {
  const Complaints complaints;
  TestGame test(Plain({N6, N7, N8, N9, N10, K}), {five});
  test.Parameters.constraints = GameConstraints::ForcedFixedCombos;
  test.Parameters.scoreBooster = 2;
  Game& game = test.Start();
  for (const int card : {0, 1, 2}) game.HandleCard(card);
  EXPECT_EQ(game.CardsTillNextCombo(), 1);
  test.View->Clear();
  game.HandleCard(3);
  EXPECT_EQ(game.Chest().Stars(), 2);
  EXPECT_EQ(game.Combo().CurrentScoreCombo(), 5);
  const auto reward = test.Find<Result::RewardCombo>();
  ASSERT_TRUE(reward);
  EXPECT_TRUE(reward->DoubleReward);  // all hearts
  game.Undo();
  EXPECT_EQ(game.Chest().Stars(), 0);
  EXPECT_EQ(game.Combo().CurrentComboIndex(), 3);
  EXPECT_EQ(game.Score().CurrentScore, 2 + 3 + 4 + 5);  // the score stays
}

TEST(ShardBar, TurnsFullBarsIntoDice) {
  const std::tuple<int, int, int, int> cases[] = {{8, 5, 1, 3}, {8, 25, 3, 23}, {8, 2, 1, 0}, {8, 1, 0, 9}};
  for (const auto& [held, added, dice, left] : cases) {
    ResultQueueManager queue(nullptr);
    Chest chest(queue, 3);
    ShardBar bar(queue, chest, held, 10, 1, true);
    bar.AddShard(added);
    EXPECT_EQ(chest.Dice(), dice);
    EXPECT_EQ(bar.CurrentShards, left);
    EXPECT_EQ(bar.AddShard(0), nullptr);
  }
}
