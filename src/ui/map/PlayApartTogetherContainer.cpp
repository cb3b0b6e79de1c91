#include "ui/map/PlayApartTogetherContainer.h"

#include "core/services/Localization.h"

namespace Quorvel {

COMPONENT(PlayApartTogetherContainer, FreezableContainer,
          FIELDS(containerButton_, timeLeftText_, freeplayImage_))

void PlayApartTogetherContainer::Fill(const PlayApartOnMap& plays) {
  freeplayImage_->SetFillAmount(plays.Progress);
  timeLeftText_->SetEnd(plays.Next);
  if (!plays.Next) timeLeftText_->Object().Get<Label>()->SetText(Translate(MaxLocTag));
}

}  // namespace Quorvel
