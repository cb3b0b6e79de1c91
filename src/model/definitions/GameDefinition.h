#pragma once

#include <expected>
#include <set>
#include <string>

#include "base/OrderedMap.h"
#include "base/Records.h"
#include "model/definitions/CardDefinitions.h"
#include "model/GameTypes.h"

// One level, as its document describes it.
namespace Quorvel {

struct ConnectionRopeDefinition {
  std::vector<int> Cards;    // ids, in rope order
  std::vector<int> Lengths;  // of the segments, for the view
};

struct BoardDefinition {
  CardDefinitionList Cards;
  std::vector<WindCardDefinition::CloudDefinition> Clouds;
  std::vector<ConnectionRopeDefinition> ConnectedCardsChain;
  std::shared_ptr<BoardDefinition> NextBoard;  // dealt when this one is cleared

  // Moves this board and each following one so that its cards are centred on the origin.
  void Center();
  // A centred copy to play on, following boards included, without the marks of moving cards in its card
  // lists. This board is left alone: several threads may start levels from it.
  std::shared_ptr<BoardDefinition> ShallowClone() const;

 private:
  void CenterThisBoard();
};

struct GameDefinitionLite {
  std::string Name;
};

struct GameDefinition : GameDefinitionLite {
  struct Data {  // sampled outcomes for one value of the level-adjust factor
    double Min = 0, Max = 0, Average = 0, StdDev = 0;
  };
  std::string Id;
  std::optional<double> TargetData;    // target spend as a multiple of the level's cost
  std::optional<double> TargetDouble;  // score target in percent
  OrderedMap<double, Data> DataDict;
  OrderedMap<double, double> DoubleDict;  // score by percentile
  int ArtVersion = 0;
  bool IsFixed = false;
  std::optional<bool> CanWin;
  int MadeByEditorVersion = 0;
  bool IsInvalid = false;
  std::shared_ptr<BoardDefinition> Board;
  std::optional<FixedCardValues> FirstStockCardFixedValues;  // only used without the list
  std::optional<std::vector<std::optional<FixedCardValues>>> StockCardsFixedValues;  // in draw order

  std::set<CardFeatures> GetLevelFeatures() const;  // of the first board
};

// Made when a level starts, never read.
struct StockDefinition {
  int CardCount = 0;
};
struct ScoreDefinition {
  int OneStarScore = 0, ThreeStarScore = 0;
};
struct Cloud {
  int Id = 0;  // runs on over the boards of a level
  WindCardDefinition::CloudDefinition Definition;
  friend bool operator==(const Cloud& a, const Cloud& b) { return a.Id == b.Id; }
};

namespace SolitaireJsonSettings {
const JsonRules& Setting();  // of level documents
}

// The only way to read a level: a document that does not fit, or that no level could start from, is refused
// with the level's name and the place, and logged by the caller.
std::expected<std::shared_ptr<GameDefinition>, std::string> ReadLevel(std::string_view document);
// Everything wrong with a level: "card 7: is covered by 99, which does not exist". Empty when it can be
// played.
std::vector<std::string> FindProblems(const GameDefinition& level);

}  // namespace Quorvel
