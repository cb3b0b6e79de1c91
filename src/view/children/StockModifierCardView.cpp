#include "view/children/StockModifierCardView.h"

#include "commands/Commands.h"
#include "core/Assert.h"

namespace Quorvel::View {

COMPONENT(StockModifierCardView, ChildCardView<>,
          FIELDS(stockModifierRenderer_, backRenderers_, newCardsAnimator_, animatedCards_))

void StockModifierCardView::OnWake() {
  Assert::IsTrue(!backRenderers_.empty(), "backRenderers");
  Assert::IsTrue(!animatedCards_.empty(), "animatedCards");
}

void StockModifierCardView::SetAlpha(float alpha) { SetAlphas({stockModifierRenderer_}, alpha); }

void StockModifierCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  SetShown({stockModifierRenderer_}, renderMode == CardViewRenderMode::Front);
}

void StockModifierCardView::UpdateContent(const StockModifierCardViewContent& content) {
  TakeSprite(stockModifierRenderer_, content.frontSprite);
  for (const SpriteRendererRef& back : backRenderers_) TakeSprite(back, content.backSprite);
  modificationCount_ = content.modifierCount;
}

std::string StockModifierCardView::GetCardsTrigger() const {
  return modificationCount_ >= 1 && modificationCount_ <= 5 ? fmt::format("Plus {}", modificationCount_) : "";
}

Routine StockModifierCardView::ShowNewCards(NextCard showNextCard) {
  constexpr double between = 11.0 / 60;
  if (newCardsAnimator_) {
    newCardsAnimator_->Object().SetActive(true);
    if (const std::string trigger = GetCardsTrigger(); !trigger.empty())
      newCardsAnimator_->SetTrigger(trigger);
  }
  CommandList cards;
  const int count = std::min(modificationCount_, static_cast<int>(animatedCards_.size()));
  for (int i = 0; i < count; ++i) {
    const Handle<Animator> animator = animatedCards_[static_cast<std::size_t>(i)];
    cards.push_back(Commands::Sequence(Commands::WaitForSecondsSafe(i * between),
                                       Commands::PlayAudio(SoundEffectType::AddCard, {.Index = i}),
                                       Commands::Coroutine([=] { return showNextCard(i, animator); })));
  }
  co_yield Commands::Parallel(std::move(cards));
}

}  // namespace Quorvel::View
