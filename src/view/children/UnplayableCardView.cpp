/*
 * Borrows a card for a short shake and puts it back as it was. Parent, position and size are noted
 * before the card moves under the holder, and one step after the wait restores them. The effect is
 * used up by a single run, since it destroys itself at the end.
 */
#include "view/children/UnplayableCardView.h"

#include "commands/Commands.h"
#include "core/Assert.h"
#include "view/CardView.h"

namespace Quorvel::View {

COMPONENT(UnplayableCardView, Component, FIELDS(cardHolder_, unplayableAnimator_, animationDuration_))

void UnplayableCardView::OnWake() { Assert::IsTrue(animationDuration_ > 0, "animationDuration > 0"); }

Routine UnplayableCardView::ShowCardNotPlayable(Handle<CardView> card) {
  if (!card || !cardHolder_) {
    // With no card or no holder there is nothing to shake, but the effect still has to go.
    Object().Destroy();
    co_return;
  }
  const Handle<SceneObject> self = Object(), holder = cardHolder_, moved = card->Object();
  const Handle<SceneObject> parent = moved->Parent();
  const Handle<Animator> animator = unplayableAnimator_;
  // The window, and with it the table, may change its size meanwhile.
  const glm::vec3 place = moved->LocalPosition(), size = moved->LocalScale();
  moved->SetParent(holder.Get());
  holder->SetLocalPosition({0, 0, -0.001f});

  // The duration counts frames: 30 of them wait half a second. The step works on copied handles
  // and checks each, as their objects may vanish during the wait.
  co_yield Commands::Sequence(Commands::WaitForSeconds(animationDuration_ / 60), Commands::Do([=] {
                                if (animator) {
                                  animator->WriteDefaultValues();
                                  animator->SetEnabled(false);
                                }
                                if (holder) holder->SetLocalPosition(glm::vec3(0));
                                if (moved) {
                                  // The parent comes first, because the noted position and size
                                  // are relative to it.
                                  moved->SetParent(parent.Get());
                                  moved->SetLocalPosition(place);
                                  moved->SetLocalScale(size);
                                }
                                // Last, when the card has left the holder and cannot be destroyed
                                // along with the effect.
                                if (self) self->Destroy();
                              }));
}

}  // namespace Quorvel::View
