#pragma once

#include <set>

#include "commands/CommandQueue.h"
#include "engine/animation/Animator.h"
#include "engine/ui/UiControl.h"
#include "level/PricedHelp.h"
#include "view/LevelViews.h"

namespace Quorvel {

// The cards that were played or drawn, and the button beside them that sells wildcards. Only the top card
// shows, but for those still on their way here and what lies below them.
class WasteView : public View::WasteView, public PricedHelp {
  COMPONENT_BODY(WasteView)
 public:
  void InitInput(View::IInputHandler* inputHandler) override;
  void SetConstraints(GameConstraints constraints) override;
  void Reset() override;
  Routine Show(std::shared_ptr<const Result::WasteResult> result) override;
  Routine ShowLuckyFind();

  // --- the pile
  View::CardView* CreateCard(const Card& cardData, std::optional<int> cardIndex = {}) override;
  View::CardView* RemoveCard(int cardId) override;
  // For its reward; nothing shows below it. None if it isn't here.
  View::CardView* RemoveRemainingCard(int cardId);
  void AddCardMovingHere(int cardId) override { cardsMovingHere_.insert(cardId); }
  CommandDelegate HideUntil(int cardId) override;
  void HideExceptTop() override;
  bool IsTopCardReady() const;
  void Reanchor();  // the table was laid anew
  View::CardView::CuttingTools PrepareForCut(int cardId) override;
  glm::vec3 GetOffset() const override { return GetOffset(static_cast<int>(cardIds_.size())); }
  glm::vec3 GetOffset(int index) const override { return {0, 0, -0.01f * static_cast<float>(index)}; }

  // --- the button
  UiButton* AddWildcardButton() const { return addWildcardButton_.Get(); }
  bool IsWildcardFtueRunning() const { return IsFTUERunning(); }
  void SetIsWildcardFtueRunning(bool isRunning) { SetIsFTUERunning(isRunning); }
  void UpdateWildCarddOffer(bool isActive) { UpdateOffer(isActive); }
  void UpdateWildcardButtonText();
  void PlanWildCardHighlight();  // after some seconds in which nothing resets it
  void ResetHighlight();

  GoodTypes GoodType() const override { return GoodTypes::Wildcard; }
  BuyBarTextBehaviour* ButtonText() const override { return addWildcardButtonText_.Get(); }
  StockBarTextBehaviour* ButtonStockText() const override { return addWildcardButtonStockText_.Get(); }
  MicroEvent::Effect MicroEventEffect() const override { return MicroEvent::Effect::DiscountWildCard; }
  int GetCost() const override;  // nothing in its lesson, not even before discounts
  bool IsForSale() const;        // a price is configured, or the next one is free

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnFrame() override;

 private:
  void Refresh() override { UpdateWildcardButtonText(); }
  Routine ShowDrawWildcard(std::shared_ptr<const Result::DrawWildcard> result);
  Routine ShowDestroyCards(std::shared_ptr<const Result::DestroyCards> result);
  void DiscardLeavingCards();
  void Settle(int cardId);  // onto what still lies below it, or the next card would land under it
  void Land(int cardId);

  Handle<UiButton> addWildcardButton_;
  Handle<BuyBarTextBehaviour> addWildcardButtonText_;
  Handle<StockBarTextBehaviour> addWildcardButtonStockText_;
  Handle<Animator> addWildcardHighlight_, luckyFindEffect_;
  Handle<DiscountEffectView> effectView_;
  TemplateRef wildcardAnimation_;                // flies from the button to the pile
  TemplateRef sliceAnimation_, flashAnimation_;  // what carries a card that cuts a rope, and its flash

  std::set<int> cardsMovingHere_;
  std::set<int> leavingCards_;  // seen until those on their way cover them
  std::unique_ptr<CommandQueue> wildBuyHighlightQueue_;
  bool isWildcardBuyHighlighted_ = false;
  Subscription walletChanges_, clicks_;
};

}  // namespace Quorvel
