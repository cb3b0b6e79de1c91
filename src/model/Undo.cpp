#include "model/Undo.h"

#include "base/Log.h"
#include "base/Types.h"
#include "core/Assert.h"
#include "model/Game.h"

namespace Quorvel {

Undo::Undo(ResultQueueManager& queue, std::shared_ptr<ResultQueue> undoQueue, Game& game, Board& board,
           Stock& stock, Combo& combo, Chest& chest, ShardBar& shardBar)
    : queue_(queue),
      undoQueue_(std::move(undoQueue)),
      game_(game),
      board_(board),
      stock_(stock),
      combo_(combo),
      chest_(chest),
      shardBar_(shardBar) {}

void Undo::SetUndoPoint() {
  std::vector<ResultPointer> step = undoQueue_->DequeueAll();
  std::erase_if(step, [](const ResultPointer& record) { return !record->IsUndoable; });
  if (!step.empty()) undoHistory_.push_back(std::move(step));
  ReportState();
}

void Undo::ClearUndoPoints() {
  undoQueue_->Clear();
  undoHistory_.clear();
  ReportState();
}

void Undo::ReportState() {
  if (!CanUndo()) {
    queue_.Add(std::make_shared<Result::UndoNotAllowed>());
    return;
  }
  auto record = std::make_shared<Result::UndoAllowed>();
  record->UndoCount = undoCount_;
  queue_.Add(record);
}

void Undo::UndoLastSteps() {
  Assert::IsFalse(undoHistory_.empty(), "undoHistory.Any()");
  if (undoHistory_.empty()) return;
  ++undoCount_;
  const std::vector<ResultPointer> step = std::move(undoHistory_.back());
  undoHistory_.pop_back();
  for (auto record = step.rbegin(); record != step.rend(); ++record) Dispatch(**record);
  SetUndoPoint();
}

// The score is not taken back, and no waste record can be undone.
void Undo::Dispatch(const BaseResult& record) {
  if (Is<Result::GameResult>(record)) {
    game_.Undo(record);
  } else if (Is<Result::BoardResult>(record)) {
    board_.Undo(record);
  } else if (Is<Result::StockResult>(record)) {
    stock_.Undo(record);
  } else if (Is<Result::ComboResult>(record)) {
    combo_.Undo(record);
  } else if (Is<Result::ChestResult>(record)) {
    chest_.Undo(record);
  } else if (Is<Result::ShardBarResult>(record)) {
    shardBar_.Undo(record);
  } else if (!Is<Result::ScoreResult>(record) && !Is<Result::WasteResult>(record)) {
    Log::Error("No suitable handler found for '{}' in 'Undo'", NameOf(record.Kind));
  }
}

}  // namespace Quorvel
