#include "ui/map/WinStreakContainer.h"

#include "engine/ui/UiControl.h"

namespace Quorvel {

COMPONENT(WinStreakContainer, FreezableContainer,
          FIELDS(winStreakButton_, timeLeftText_, orbLockOverlays_, cards_, lockColor_, jugglingObject_,
                 flyHighObject_, goodAssetProvider_))

void WinStreakContainer::OnWake() { ListenTo(*winStreakButton_); }

void WinStreakContainer::Fill(const WinStreakOnMap& streak) {
  jugglingObject_->SetActive(streak.Type == WinStreakType::Juggling);
  flyHighObject_->SetActive(streak.Type == WinStreakType::FlyingHigh);
  for (std::size_t i = 0; i < orbLockOverlays_.size(); ++i) {
    orbLockOverlays_[i]->SetEnabled(i >= streak.Reached);
  }
  for (std::size_t i = 0; i < cards_.size(); ++i) {
    cards_[i]->SetEnabled(i < streak.Rungs.size());
    if (i >= streak.Rungs.size()) continue;
    cards_[i]->SetSprite(goodAssetProvider_->GetGoodSprite(streak.Rungs[i]));
    cards_[i]->SetTint(i < streak.Reached ? Color{} : lockColor_);
  }
  timeLeftText_->SetEnd(streak.End);
}

}  // namespace Quorvel
