#include "ui/map/ClubChestContainer.h"

#include "core/services/Localization.h"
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
  const int levels = chest.FinishedLevels;
  const auto next = std::ranges::find_if(chest.Tiers, [&](int tier) { return tier > levels; });
  const auto reached = static_cast<int>(next - chest.Tiers.begin());
  float share = 1;
  int size = reached - 2;  // the first tier has no picture
  if (next != chest.Tiers.end()) {
    const int lower = reached > 0 ? *std::prev(next) : 0;
    share = static_cast<float>(levels - lower) / static_cast<float>(*next - lower);
  }
  fillbarBar_->SetFillAmount(share);
  for (std::size_t i = 0; i < chestTiers_.size(); ++i) {
    chestTiers_[i]->SetActive(static_cast<int>(i) == size);
  }
  locked_->SetActive(!chest.Tiers.empty() && levels < chest.Tiers.front());
}

}  // namespace Quorvel
