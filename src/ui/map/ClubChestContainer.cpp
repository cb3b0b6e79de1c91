#include "ui/map/ClubChestContainer.h"

#include "core/services/Localization.h"
#include "meta/clubs/chest/ClubChestMeter.h"
#include "ui/map/MapsPage.h"

namespace Quorvel {

COMPONENT(ClubChestContainer, FreezableContainer,
          FIELDS(clubChestButton_, fillbarText_, fillbarBar_, claimAnimator_, chestTiers_, locked_))

Routine ClubChestContainer::Run(std::shared_ptr<const LevelEndgame>, TapGate&) {
  if (!ShouldBeActive()) {
    Object().SetActive(false);
    co_return;
  }
  UpdateContent();
  co_yield MakeVisible();
}

void ClubChestContainer::OnClick(std::function<void()> afterAction) {
  Open(IOnMap<ClubChestOnMap>::AskPopup(),
       [maps = Handle<MapsPage>(Maps()), afterAction = std::move(afterAction)] {
         if (maps) maps->OnScreenScrolledIn();
         if (afterAction) afterAction();
       });
}

void ClubChestContainer::Fill(const ClubChestOnMap& chest) {
  FillTier(chest);
  claimAnimator_->SetBool(IsFullTrigger, chest.IsComplete && chest.CanClaim && !chest.IsClaimed);
  const bool isClaimed = chest.IsComplete && chest.IsClaimed;
  fillbarText_->SetEnd(isClaimed ? std::nullopt : chest.End);
  if (isClaimed || !chest.End) {
    Label& text = *fillbarText_->Object().Get<Label>();
    text.SetText(Translate(isClaimed ? ChestCompletedLocTag : EventEndedLocTag));
  }
}

void ClubChestContainer::FillTier(const ClubChestOnMap& chest) {
  const ClubChestMeter meter = MeterAt(chest.Tiers, chest.FinishedLevels);
  fillbarBar_->SetFillAmount(meter.ShareOf(static_cast<float>(chest.FinishedLevels)));
  for (int i = 0; const Handle<SceneObject>& picture : chestTiers_)
    picture->SetActive(i++ == meter.Reached - 2);  // the first size has none
  locked_->SetActive(meter.Reached == 0);
}

}  // namespace Quorvel
