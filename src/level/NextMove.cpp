#include "level/NextMove.h"

#include "engine/render/Camera.h"
#include "engine/ui/UiRect.h"
#include "meta/ads/PopUpCardDrawAd.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

bool IsReadyForMove(const GameController& game) {
  if (FTUEManager::IsNotNull()) {
    const FTUEManager& lessons = FTUEManager::Instance();
    if (lessons.AwaitedTap()) return true;  // it may hold back what a combo brings
    if (lessons.IsSpeaking()) return false;
  }
  return game.IsAtRest() && game.ViewInitPlaybackDone();
}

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

bool DeclineAdForCards() {
  auto* offer = dynamic_cast<PopUpCardDrawAd*>(PopupManager::Instance().GetCurrentPopup());
  if (offer) offer->OnCloseButtonClicked();
  return offer != nullptr;
}

glm::vec2 MiddleOf(const SceneObject& object) {
  glm::vec3 middle = object.Position();
  if (const UiRect* rect = UiRect::Of(object)) {
    const auto corners = rect->WorldCorners();
    middle = (corners[0] + corners[2]) * 0.5f;
  }
  return Camera::Main(object.GetEngine())->WorldToScreen(middle);
}

}  // namespace Quorvel
