#pragma once

#include "tests/model/Play.h"

// Small boards with one special card each, for tests and pictures. The 8 on the waste takes a 9, mostly card
// 0, which frees card 1, the special one.
namespace Quorvel::Testing {

struct SpecialScene {
  std::string Name;
  std::function<void(struct SpecialBoard&)> Lay;
  double Length = 4;       // seconds from the tap to the end
  bool DrawsCard = false;  // from the stock, instead of playing a card
  int PlayedId = 0;
};

struct SpecialBoard : BoardBuilder {
  template <class T>
  T& At(T& card, double x, double y) {
    card.View.PosX = x;
    card.View.PosY = y;
    return card;
  }
  // The 9 that covers the special card, which is added next.
  void Start(double x = 0, double y = -0.4) {
    At(Value(Number::N9, Suit::Spade), x, y).View.DrawingOrder = 100;
  }
  template <class T>
  T& Special(double x = 0, double y = 0) {
    return At(Add<T>({0}), x, y);
  }
  ValueCardDefinition& Card(Number number, Suit suit, double x, double y, std::vector<int> covers = {}) {
    return At(Value(number, suit, std::move(covers)), x, y);
  }

  std::shared_ptr<GameDefinition> Level() const {
    auto level = std::make_shared<GameDefinition>();
    level->Name = "special";
    level->Board = Board;
    auto& stock = level->StockCardsFixedValues.emplace();
    for (const ValueCardData& card :
         {ValueCardData(Suit::Diamond, Number::N8), ValueCardData(Suit::Club, Number::N5),
          ValueCardData(Suit::Diamond, Number::N5)}) {
      stock.emplace_back(FixedCardValues(card));
    }
    return level;
  }
};

const std::vector<SpecialScene>& SpecialScenes();

}  // namespace Quorvel::Testing
