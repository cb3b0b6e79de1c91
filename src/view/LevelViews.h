#pragma once

#include "view/CardContainer.h"

// The other views of a level, as far as cards and board need them.
namespace Quorvel::View {

constexpr double BetweenCards = 0.07;  // seconds, wherever cards are dealt

// The undo button, and the holder of the level's locks.
class UndoView : public BaseView<Result::UndoResult> {
 public:
  virtual void ShowHint() {}  // the player missed a card that could have been played
};

class StockView : public CardContainer<Result::StockResult> {
 public:
  // The cards fly from their spawn poses into their places while the stock makes room.
  virtual Routine ShowAddComboCards(std::shared_ptr<const Result::AddComboCards> result,
                                    std::vector<SpawnInfo> spawnInfo, float movementScale) = 0;
};

class WasteView : public CardContainer<Result::WasteResult> {
 public:
  virtual void AddCardMovingHere(int cardId) = 0;
  // Run when a card has landed: shows it alone, but waits while others still fly here.
  virtual CommandDelegate HideUntil(int cardId) = 0;
  virtual void HideExceptTop() = 0;
  // Takes the card off the waste and makes the effects that cut it.
  virtual CardView::CuttingTools PrepareForCut(int cardId) = 0;
};

class BaseComboView : public BaseView<Result::ComboResult> {
 public:
  // Where in the world the spark of a play lands, or none.
  virtual std::optional<glm::vec3> GetNextStepPosition(int comboIndex, int comboLength) const = 0;
  virtual bool OnFire() const { return false; }
};

class ChestViewNew : public BaseView<Result::ChestResult> {
 public:
  virtual void ShowGoldTransition(const glm::vec3& position, const glm::quat& rotation, SpriteRef sprite,
                                  bool goldCard) = 0;
};

class ShardBarView : public BaseView<Result::ShardBarResult> {
 public:
  virtual void ShowShardTransition(const glm::vec3& position, const glm::quat& rotation, SpriteRef shard,
                                   SpriteRef glow, int count) = 0;
};

}  // namespace Quorvel::View
