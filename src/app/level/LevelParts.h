#pragma once

#include <set>

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiImage.h"
#include "view/LevelViews.h"

// Plain views around the board: what a level needs to be played, without prices, offers and hints.
namespace Quorvel {
namespace View {
class MagicDieCardView;
}

// The undo button. It sleeps while a long animation runs; the others wait for each other through this view.
class LevelUndo : public View::UndoView {
  COMPONENT_BODY(LevelUndo)
 public:
  void Reset() override;
  Routine Show(std::shared_ptr<const Result::UndoResult> result) override;
  void SetIsBlockedForLongProcess(bool isBlocked) override;
  void ShowHint() override;

 private:
  void Refresh();
  Handle<UiButton> undoButton_;
  bool isAllowed_ = false, isOver_ = false;
};

// The pile to draw from: the top card lies at the anchor, those below reach out to the left.
class LevelStock : public View::StockView {
  COMPONENT_BODY(LevelStock)
 public:
  template <class T>
  using Record = std::shared_ptr<const T>;

  void Init(Handle<View::BoardLayout> board, Handle<View::WasteView> waste, Handle<LevelUndo> undo);
  Routine Show(Record<Result::StockResult> result) override;
  Routine ShowSpecial(Record<Result::Special> result);
  Routine ShowReverseSpecial(Record<Result::ReverseSpecial> result);
  Routine ShowAddComboCards(Record<Result::AddComboCards> result, std::vector<View::SpawnInfo> spawnInfo,
                            float movementScale) override;
  Routine ShowReverseAddComboCards(Record<Result::ReverseAddComboCards> result);
  View::CardView* CreateCard(const Card& cardData, std::optional<int> cardIndex = {}) override;

  bool HasAnyCard() const { return !cards_.empty(); }
  glm::vec3 GetOffset() const override { return GetOffset(static_cast<int>(cards_.size())); }
  glm::vec3 GetOffset(int index) const override;

 private:
  using Cards = std::vector<Handle<View::CardView>>;
  Routine ShowInitStock(Record<Result::InitStock> result);
  Routine ShowDrawNewCards(Record<Result::DrawNewCards> result);
  Routine ShowAssignCard(Record<Result::AssignCard> result);
  Routine ShowDrawCard(Record<Result::DrawCard> result);
  Routine ShowReverseDrawCard(Record<Result::ReverseDrawCard> result);
  Routine ShowDestroyCard(Record<Result::RemoveCard> result);
  Routine ShowReverseDestroyCard(Record<Result::ReverseRemoveCard> result);
  Routine ShowRewardRemainingCards(Record<Result::RewardRemainingCards> result);
  Routine ShowRemainingCard(int cardId, std::shared_ptr<Result::AddGold> gold,
                            std::shared_ptr<int> goldSoFar);
  Routine ShowStockModifier(Record<Result::StockModifier> result);
  Routine ShowMagicDie(Record<Result::MagicDie> result);
  Routine ShowRoll(Record<Result::MagicDie> result, Handle<View::MagicDieCardView> die);
  Routine ShowTakenByDie(int cardId, Handle<View::MagicDieCardView> die);

  Cards Insert(const std::vector<PositionedCard>& cards);  // the highest first
  Cards PutBelow(const std::vector<Card*>& cards);         // the lowest first
  Cards All() const;
  void CloseUp();                                // at once
  void CloseUpSmoothly(const Cards& alreadyIn);  // the others move
  void MoveToPlace(int index);
  CommandDelegate WaitForCard(int cardId);
  CommandDelegate Throw(Cards cards, double delay);

  Handle<View::BoardLayout> board_;
  Handle<View::WasteView> waste_;
  Handle<LevelUndo> undo_;
  Handle<Label> lastSum_;  // of the gold for remaining cards
  float baseOffsetPerCard_ = -0.2f;
  int maxBaseOffsetCards_ = 12;  // larger piles lie closer
};

// The cards that were played or drawn. Only the top one shows, but for those still on their way.
class LevelWaste : public View::WasteView {
  COMPONENT_BODY(LevelWaste)
 public:
  void Reset() override;
  Routine Show(std::shared_ptr<const Result::WasteResult> result) override;
  View::CardView* CreateCard(const Card& cardData, std::optional<int> cardIndex = {}) override;
  View::CardView* RemoveCard(int cardId) override;
  void AddCardMovingHere(int cardId) override { cardsMovingHere_.insert(cardId); }
  CommandDelegate HideUntil(int cardId) override;
  void HideExceptTop() override;
  View::CardView::CuttingTools PrepareForCut(int cardId) override;
  glm::vec3 GetOffset() const override { return GetOffset(static_cast<int>(cardIds_.size())); }
  glm::vec3 GetOffset(int index) const override { return {0, 0, -0.01f * static_cast<float>(index)}; }

 private:
  void DiscardLeavingCards();
  TemplateRef sliceAnimation_, flashAnimation_;  // what carries a card that cuts a rope, and its flash
  std::set<int> cardsMovingHere_;
  std::set<int> leavingCards_;  // seen until those on their way cover them
};

// A row of lanterns, one for each card of the combo. The full row brings its reward.
class LevelCombo : public View::BaseComboView {
  COMPONENT_BODY(LevelCombo)
 public:
  void Init(Handle<LevelStock> stock) { stock_ = stock; }
  void Reset() override;
  Routine Show(std::shared_ptr<const Result::ComboResult> result) override;
  std::optional<glm::vec3> GetNextStepPosition(int comboIndex, int comboLength) const override;

 private:
  Routine ShowReward(std::shared_ptr<const Result::RewardCombo> result);
  void Light(int count);
  void SetLength(int length);

  std::vector<Handle<UiImage>> steps_;
  Handle<LevelStock> stock_;
  int length_ = 0, row_ = 0;
};

// Gold that flies in, and how much there is.
class LevelChest : public View::ChestViewNew {
  COMPONENT_BODY(LevelChest)
 public:
  void Reset() override;
  Routine Show(std::shared_ptr<const Result::ChestResult> result) override;
  void ShowGoldTransition(const glm::vec3& position, const glm::quat& rotation, SpriteRef sprite,
                          bool goldCard) override;

 private:
  void SetGold(int gold);
  Handle<UiImage> coin_;
  Handle<Label> amount_;
  RoutineHandle counting_;
  float shown_ = 0;
  int gold_ = 0;       // that it counts to
  int takenBack_ = 0;  // how often gold was taken away again
};

// Shards belong to an event; there is none yet.
class LevelShardBar : public View::ShardBarView {
  COMPONENT_BODY(LevelShardBar)
 public:
  Routine Show(std::shared_ptr<const Result::ShardBarResult>) override { co_return; }
  void ShowShardTransition(const glm::vec3&, const glm::quat&, SpriteRef, SpriteRef, int) override {}
};

}  // namespace Quorvel
