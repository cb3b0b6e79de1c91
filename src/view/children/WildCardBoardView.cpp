/*
 * Plays a one-time burst for a matched wildcard, with a gradient chosen by the card's colour.
 * ShowAndDestroyMatchEffect makes the effect from its blueprint, tints the particles and destroys
 * it after its duration. A run-to-end signal, subscribed to in OnWake, destroys it sooner.
 */
#include "view/children/WildCardBoardView.h"

#include "commands/Commands.h"
#include "core/Assert.h"
#include "view/InputHandler.h"

namespace Quorvel::View {

COMPONENT(WildCardBoardView, Component,
          FIELDS(normalGradient_, redGradient_, blackGradient_, burstParticle_, animationDuration_))

void WildCardBoardView::OnWake() {
  Assert::IsTrue(animationDuration_ > 0, "animationDuration > 0");
  runToEnd_ = RunToEndHandler().Subscribe([this] { Object().Destroy(); });
}

const Gradient& WildCardBoardView::GetGradient(std::optional<CardColor> color) const {
  if (!color) return normalGradient_;
  // Each colour other than black gets the red gradient.
  return *color == CardColor::Black ? blackGradient_ : redGradient_;
}

Routine WildCardBoardView::ShowAndDestroyMatchEffect(TemplateRef blueprint, Handle<SceneObject> newParent,
                                                     std::optional<CardColor> color) {
  if (!blueprint || !newParent) co_return;
  const Handle<SceneObject> effect = blueprint->Instantiate(newParent.Get());
  WildCardBoardView* view = effect->Get<WildCardBoardView>();
  Assert::IsNotNull(view, "WildCardBoardView");
  if (!view) {
    effect->Destroy();
    co_return;
  }
  if (view->burstParticle_) view->burstParticle_->ColorOverLife = view->GetGradient(color);
  // The duration is in frames at 60 a second, so 90 frames wait 1.5 s.
  co_yield Commands::Sequence(Commands::WaitForSeconds(view->animationDuration_ / 60),
                              Commands::Destroy(effect));
}

}  // namespace Quorvel::View
