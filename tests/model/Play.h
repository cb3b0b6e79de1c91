#pragma once

#include <gtest/gtest.h>

#include "base/Log.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/Game.h"
#include "tests/kit/Complaints.h"

// Short ways to make levels, play them and look at them.
namespace Quorvel::Testing {

// Cards of one board, one after another.
struct BoardBuilder {
  std::shared_ptr<BoardDefinition> Board = std::make_shared<BoardDefinition>();

  template <class T = UnassignedCardDefinition>
  T& Add(std::vector<int> covers = {}) {
    auto card = std::make_shared<T>();
    card->Id = static_cast<int>(Board->Cards.size());
    card->View = {.PosX = card->Id * 3.0, .DrawingOrder = card->Id};  // out of reach of bombs
    card->BlockingMyselfCardIds = std::move(covers);
    Board->Cards.push_back(card);
    return *card;
  }
  template <class T = ValueCardDefinition>
  T& Value(Number number, Suit suit = Suit::Heart, std::vector<int> covers = {}) {
    T& card = Add<T>(std::move(covers));
    card.FixedValues = FixedCardValues(ValueCardData(suit, number));
    return card;
  }
};

struct TestGame {
  GameDefinition Definition;
  GameParameters Parameters;
  Random StockSize{1};
  std::shared_ptr<ResultQueue> View = std::make_shared<ResultQueue>();
  std::unique_ptr<Game> Level;

  // The stock deals these first; the first one is the waste card at the start.
  explicit TestGame(std::shared_ptr<BoardDefinition> board, std::vector<ValueCardData> stock = {}) {
    Definition.Name = "test";
    Definition.Board = std::move(board);
    if (!stock.empty()) {
      auto& fixed = Definition.StockCardsFixedValues.emplace();
      for (const auto& value : stock) fixed.emplace_back(FixedCardValues(value));
    }
    Parameters.stockCardCountRandom = &StockSize;
    Parameters.gameDefinition = &Definition;
    Parameters.viewQueue = View;
    Parameters.artParameter.TargetScore = 1;
    Parameters.artParameter.TargetValue = 0.8;
    Parameters.artParameter.GetCurrentScoreDelegate = [] { return 0.0; };
  }
  Game& Start() {
    Level = std::make_unique<Game>(Parameters);
    View->Clear();
    return *Level;
  }
  // The kinds of the records since the last look.
  std::vector<std::string> Records() {
    std::vector<std::string> names;
    for (const auto& record : View->DequeueAll()) names.emplace_back(NameOf(record->Kind));
    return names;
  }
  template <class T>
  std::shared_ptr<T> Find() {  // the first one since the last look
    for (const auto& record : View->DequeueAll()) {
      if (auto found = Cast<T>(record)) return found;
    }
    return nullptr;
  }
};

}  // namespace Quorvel::Testing
