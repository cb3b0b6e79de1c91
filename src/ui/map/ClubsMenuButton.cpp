#include "ui/map/ClubsMenuButton.h"

#include "ui/widgets/Indicator.h"

namespace Quorvel {

COMPONENT(ClubsMenuButton, FreezableContainer, FIELDS(clubsButton_, messagesIndicator_))

void ClubsMenuButton::Fill(const ClubsOnMap& clubs) {
  constexpr int mostShown = 50;
  if (clubs.News != messagesIndicator_->CurrentAmount())
    messagesIndicator_->SetAmount(clubs.News, false, mostShown);
}

}  // namespace Quorvel
