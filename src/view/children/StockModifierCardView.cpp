/*
 * Dresses a card that brings new cards and plays their appearance. UpdateContent has to come
 * before ShowNewCards, because the stored count picks the animator's trigger and is handed on to
 * ShowOneByOne.
 */
#include "view/children/StockModifierCardView.h"

#include "core/Assert.h"

namespace Quorvel::View {

COMPONENT(StockModifierCardView, ChildCardView<>,
          FIELDS(stockModifierRenderer_, backRenderers_, newCardsAnimator_, animatedCards_))

void StockModifierCardView::OnWake() {
  Assert::IsTrue(!backRenderers_.empty(), "backRenderers");
  Assert::IsTrue(!animatedCards_.empty(), "animatedCards");
}

void StockModifierCardView::UpdateContent(const StockModifierCardViewContent& content) {
  TakeSprite(stockModifierRenderer_, content.frontSprite);
  for (const SpriteRendererRef& back : backRenderers_) TakeSprite(back, content.backSprite);
  modificationCount_ = content.modifierCount;
}

std::string StockModifierCardView::GetCardsTrigger() const {
  // A count of 3 gives "Plus 3". For 0 or 6 the result is empty, and ShowNewCards then sets no
  // trigger but still runs ShowOneByOne.
  return modificationCount_ >= 1 && modificationCount_ <= 5 ? fmt::format("Plus {}", modificationCount_) : "";
}

Routine StockModifierCardView::ShowNewCards(NextCard showNextCard) {
  if (newCardsAnimator_) {
    newCardsAnimator_->Object().SetActive(true);
    if (const std::string trigger = GetCardsTrigger(); !trigger.empty())
      newCardsAnimator_->SetTrigger(trigger);
  }
  co_yield ShowOneByOne(animatedCards_, modificationCount_, 11.0 / 60, showNextCard);
}

}  // namespace Quorvel::View
