#include "app/NextMove.h"

namespace Quorvel {

SceneObject* NextMove(const GameController& game) {
  Game* level = game.Model();
  if (!level || game.IsEnding()) return nullptr;
  const View::BoardView& board = game.View().Board();
  for (const Card* card : level->Board().Matches()) {
    if (board.HasCard(card->Id)) return &board.GetCard(card->Id)->Object();
  }
  const StockView& stock = game.View().Stock();
  return stock.CardIds().empty() ? nullptr : &stock.GetCard(stock.CardIds().back())->Object();
}

}  // namespace Quorvel
