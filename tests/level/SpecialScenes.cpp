#include "tests/level/SpecialScenes.h"

namespace Quorvel::Testing {
namespace {

using Curtain = CardDefinition::CurtainType;

void AddRow(SpecialBoard& board, double y) {
  board.Card(Number::N2, Suit::Heart, -2, y);
  board.Card(Number::N4, Suit::Club, -1, y);
  board.Card(Number::N10, Suit::Diamond, 1, y);
  board.Card(Number::Q, Suit::Heart, 2, y);
}

SpecialScene Die(std::string name, MagicDieRollResult result) {
  return {std::move(name),
          [result](SpecialBoard& board) {
            board.Start();
            board.Special<MagicDieCardDefinition>().RollResult = result;
            AddRow(board, 0.5);
          },
          8};
}

}  // namespace

const std::vector<SpecialScene>& SpecialScenes() {
  static const std::vector<SpecialScene> scenes{
      {"bomb",
       [](SpecialBoard& board) {
         board.Start();
         board.Special<BombCardDefinition>();
         AddRow(board, 0);
         board.Card(Number::Q, Suit::Spade, 2, -1.5);
       },
       6},
      {"wand",
       [](SpecialBoard& board) {
         board.Start();
         board.Special<ClearCardsCardDefinition>();
         AddRow(board, 0.5);
         board.Card(Number::K, Suit::Heart, 0.5, 2);
       },
       8},
      {"clearer",
       [](SpecialBoard& board) {
         board.Start();
         auto& card = board.Special<ClearCardsCardDefinition>();
         card.Type = ClearCardsType::SuitClearer;
         card.Filter.emplace().SuitFilter = Suit::Heart;
         AddRow(board, 0.5);
         board.Card(Number::K, Suit::Heart, 0.5, 2);
       },
       8},
      {"hammer",
       [](SpecialBoard& board) {
         board.Start(-1.5, -1);
         auto& hammer = board.At(board.Add<DefreezeCardDefinition>({0}), -1.5, -0.6);
         hammer.DefreezeIceId = 1;
         hammer.DefreezeIceStrength = 2;
         auto& iced = board.Card(Number::Q, Suit::Heart, 1.5, 1);
         iced.IceId = 1;
         iced.IceStrength = 2;
       },
       6},
      {"melt",
       [](SpecialBoard& board) {
         board.Start(-1.5, -1);
         board.At(board.Add<DefreezeGroupCardDefinition>({0}), -1.5, -0.6).DefreezeGroupIceId = 1;
         board.Card(Number::Q, Suit::Heart, 1.5, 1).IceGroupId = 1;
         board.Card(Number::Q, Suit::Spade, 0, 1).IceGroupId = 1;
       },
       3},
      {"wind",
       [](SpecialBoard& board) {
         board.Start(0, -1.5);
         board.Special<WindCardDefinition>(0, -1.1);
         for (const double x : {-1.5, 0.0, 1.5}) {
           board.Card(Number::Q, Suit::Club, x, 1).SpecialCoveredIds = {1};
         }
         board.Board->Clouds.push_back({1, {0, 1, 4, 1.6}});
       },
       5},
      {"seeds",
       [](SpecialBoard& board) {
         board.Start(0, -1.6);
         auto& seeds = board.Special<SeedCardDefinition>(0, -1.2);
         seeds.SeedsCount = 3;
         seeds.Color = SeedColors::Pink;
         AddRow(board, 0.5);
         auto& vase = board.At(board.Add<VaseCardDefinition>(), 0, 1.5);
         vase.FlowersCapacity = 3;
         vase.Color = SeedColors::Pink;
       },
       8},
      {"vase",
       [](SpecialBoard& board) {
         board.Start(0, -1.6);
         auto& seeds = board.Special<SeedCardDefinition>(0, -1.2);
         seeds.SeedsCount = 2;
         seeds.Color = SeedColors::Yellow;
         auto& vase = board.At(board.Add<VaseCardDefinition>(), 0, 1);
         vase.FlowersCapacity = 2;
         board.Card(Number::Q, Suit::Club, 0, 1.5, {2}).View.DrawingOrder =
             -1;  // covered: no seed grows there
         vase.Color = SeedColors::Yellow;
       },
       8},
      {"couple",
       [](SpecialBoard& board) {
         board.Start(-1.5, -1.2);
         board.Special<BearCardDefinition>(-1.5, -0.8);
         board.At(board.Add<HoneyCardDefinition>(), 1.5, 1);
         board.Card(Number::Q, Suit::Club, 1.5, -0.8);
       },
       9},
      {"gold",
       [](SpecialBoard& board) {
         board.Start();
         board.Special<GoldCardDefinition>().Amount = 50;
         AddRow(board, 0.5);
       },
       4},
      Die("die", MagicDieRollResult::Plus2),
      Die("dieGold", MagicDieRollResult::Gold),
      Die("dieMinus", MagicDieRollResult::Minus1),
      {"plus",
       [](SpecialBoard& board) {
         board.Start();
         board.Special<StockModifierCardDefinition>().StockChangeAmount = 3;
         AddRow(board, 0.5);
       },
       4},
      {"curtain",
       [](SpecialBoard& board) {
         board.Card(Number::Q, Suit::Heart, -1.5, 0).Curtain = Curtain::SingleRedColor;
         board.Card(Number::Q, Suit::Club, -0.5, 0).Curtain = Curtain::SuitSpades;
         board.Card(Number::K, Suit::Club, 0.5, 0).Curtain = Curtain::SingleAnyColor;
         board.Card(Number::K, Suit::Spade, 1.5, 0);
       },
       3},
      {"rope",
       [](SpecialBoard& board) {
         board.Card(Number::N9, Suit::Spade, 0, 0).Chain = ValueCardDefinition::ChainType::SingleSameValue;
         board.Card(Number::N9, Suit::Heart, 1.5, 0).Chain = ValueCardDefinition::ChainType::DoubleSameValue;
         board.Card(Number::K, Suit::Club, -1.5, 0);
       },
       3},
      {"deck",
       [](SpecialBoard& board) {
         board.Card(Number::Q, Suit::Heart, -1.5, 0);
         auto& deck = board.At(board.Add<CardDeckCardDefinition>(), 0, 1.5);
         for (const Number number : {Number::N9, Number::N10, Number::J}) {
           auto card = std::make_shared<ValueCardDefinition>();
           card->Id = 100 + static_cast<int>(deck.Cards.size());
           card->FixedValues = FixedCardValues(ValueCardData(Suit::Club, number));
           deck.Cards.push_back(card);
         }
       },
       3, false, 100},
      {"changing",
       [](SpecialBoard& board) {
         board.Start(0, -1);
         auto& swapping = board.At(board.Value<SwappingValueCardDefinition>(Number::Q, Suit::Heart), -2, 0.5);
         swapping.OtherFixedValues = FixedCardValues(ValueCardData(Suit::Club, Number::N6));
         board.At(board.Value<UpDownValueCardDefination>(Number::Q, Suit::Spade), -0.7, 0.5);
         board.Card(Number::K, Suit::Heart, 0.7, 0.5).DestroyAmount = 2;
         board.Card(Number::K, Suit::Club, 2, 0.5).FlameStrength = 1;
       },
       3},
      {"destroyer",  // takes a card of the stock
       [](SpecialBoard& board) {
         board.Start(0, -1);
         board.Card(Number::K, Suit::Heart, 0, 1).DestroyAmount = 1;
         AddRow(board, 0.5);
       },
       3},
      {"key",
       [](SpecialBoard& board) {
         board.Start(-1.5, -1);
         board.At(board.Add<KeyCardDefinition>({0}), -1.5, -0.6).GroupId = 1;
         board.At(board.Add<LockCardDefinition>(), 1.5, 1).GroupId = 1;
         board.Card(Number::Q, Suit::Club, 1.5, 1.4, {2}).View.DrawingOrder = -1;
       },
       3},
      {"gate",
       [](SpecialBoard& board) {
         board.At(board.Add<ConstraintCardDefinition>(), 0, 0).Filters = {
             ValueCardDataFilter(std::nullopt, std::nullopt, CardColor::Red)};
         board.Card(Number::Q, Suit::Club, 0, 0.5, {0}).View.DrawingOrder = -1;
         board.Card(Number::Q, Suit::Heart, 1.5, 0);
       },
       3},
      {"moving",
       [](SpecialBoard& board) {
         board.Start(0, -1);
         auto& card = board.Card(Number::Q, Suit::Heart, -1.5, 1);
         card.IsMovingCard = true;
         for (const double x : {-1.5, 0.0, 1.5}) {
           auto mark = std::make_shared<ValueCardDefinition>();
           mark->Id = 1000 + static_cast<int>(x * 2);
           mark->IsMovingCardMark = true;
           mark->View.PosX = x;
           mark->View.PosY = 1;
           card.markedCardDefinations.push_back(mark);
         }
       },
       3, true},
      {"flames",
       [](SpecialBoard& board) {
         for (const double x : {-1.5, 0.0, 1.5}) {
           board.Card(Number::Q, static_cast<Suit>(x + 1.5), x, 0).FlameStrength = 1;
         }
         board.Card(Number::K, Suit::Club, 0, 1.5);
       },
       3, true},
      {"tied",
       [](SpecialBoard& board) {
         board.Card(Number::N9, Suit::Spade, -1.8, 0.5);
         board.Card(Number::N10, Suit::Heart, 0, 0);
         board.Card(Number::J, Suit::Spade, 1.8, 0.5);
         board.Card(Number::K, Suit::Spade, 0, 2);
         board.Board->ConnectedCardsChain.push_back({{0, 1, 2}, {}});
       },
       4},
  };
  return scenes;
}

}  // namespace Quorvel::Testing
