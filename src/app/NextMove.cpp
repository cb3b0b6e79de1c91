#include "app/NextMove.h"

#include "tutorial/FTUEManager.h"

namespace Quorvel {

SceneObject* NextMove(const GameController& game) {
  if (SceneObject* wanted = FTUEManager::IsNull() ? nullptr : FTUEManager::Instance().AwaitedTap())
    return wanted;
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
