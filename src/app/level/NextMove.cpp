#include "app/level/NextMove.h"

namespace Quorvel {

SceneObject* NextMove(const LevelScreen& screen) {
  Game* level = screen.Level();
  if (!level || level->State() != GameState::Ongoing) return nullptr;
  for (const Card* card : level->Board().Matches()) {
    if (screen.Board().HasCard(card->Id)) return &screen.Board().GetCard(card->Id)->Object();
  }
  const LevelStock& stock = screen.Stock();
  return stock.HasAnyCard() ? &stock.GetCard(stock.CardIds().back())->Object() : nullptr;
}

}  // namespace Quorvel
