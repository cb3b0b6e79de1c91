/*
 * Shows the wind card's picture and holds its effect back until it is played. OnWake switches the
 * animator and the sorting override off, ActivateWindEffect switches them on, and ActivateWindZone
 * starts the wind zone separately.
 */
#include "view/children/WindcardView.h"

namespace Quorvel::View {

COMPONENT(WindcardView, ChildCardView<>,
          FIELDS(windcardRenderer_, windcardAnimator_, sortingOverride_, windZone_))

void WindcardView::OnWake() {
  if (windcardAnimator_) windcardAnimator_->SetEnabled(false);
  if (sortingOverride_) sortingOverride_->SetEnabled(false);
}

void WindcardView::UpdateContent(const WindcardViewContent& content) {
  TakeSprite(windcardRenderer_, content.windcardSprite);
}

void WindcardView::ActivateWindEffect() {
  if (windcardAnimator_) windcardAnimator_->SetEnabled(true);
  if (sortingOverride_) sortingOverride_->SetEnabled(true);
}

void WindcardView::ActivateWindZone() {
  if (windZone_) windZone_->Object().SetActive(true);
}

}  // namespace Quorvel::View
