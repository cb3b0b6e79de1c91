#pragma once

#include "base/Event.h"
#include "core/types/PopupShopReason.h"

namespace Quorvel::View {

// What the player can tap in a level. Whoever runs the level implements it and gives itself to the views
// (ViewCore::InitInput).
class IInputHandler {
 public:
  virtual ~IInputHandler() = default;
  virtual void OnUndoButtonClicked() = 0;
  virtual void OnDrawNewCardsButtonClicked() = 0;
  virtual void OnAddWildcardButtonClicked() = 0;
  virtual void OnQuitButtonClicked() = 0;
  virtual void OnBuyGoldButtonClicked(PopupShopReason reason) = 0;
  virtual void OnCardClicked(int cardId) = 0;
};

// Raised whenever the level's own queue is run to its end, before an undo for example. All cards then finish
// what they are doing.
Event<>& RunToEndHandler();

}  // namespace Quorvel::View
