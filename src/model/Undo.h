#pragma once

#include <memory>
#include <vector>

#include "model/results/ResultQueue.h"

namespace Quorvel {

class Board;
class Chest;
class Combo;
class Game;
class ShardBar;
class Stock;

// The undo history: for each player action the undoable records it left behind. Taking an action back hands
// them to their owners, newest first.
class Undo {
 public:
  Undo(ResultQueueManager& queue, std::shared_ptr<ResultQueue> undoQueue, Game& game, Board& board,
       Stock& stock, Combo& combo, Chest& chest, ShardBar& shardBar);

  bool CanUndo() const { return !undoHistory_.empty(); }
  void SetUndoPoint();     // closes the current action; one without undoable records leaves no step
  void ClearUndoPoints();  // forgets everything so far
  void UndoLastSteps();

 private:
  void Dispatch(const BaseResult& record);
  void ReportState();

  ResultQueueManager& queue_;
  std::shared_ptr<ResultQueue> undoQueue_;
  Game& game_;
  Board& board_;
  Stock& stock_;
  Combo& combo_;
  Chest& chest_;
  ShardBar& shardBar_;
  std::vector<std::vector<ResultPointer>> undoHistory_;
  int undoCount_ = 0;
};

}  // namespace Quorvel
