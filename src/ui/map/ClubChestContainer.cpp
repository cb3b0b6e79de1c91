#include "ui/map/ClubChestContainer.h"

#include "core/services/Localization.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/clubs/chest/ClubChestMeter.h"
#include "meta/clubs/ClubSettings.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(ClubChestContainer, FreezableContainer,
          FIELDS(clubChestButton_, fillbarText_, fillbarBar_, claimAnimator_, chestTiers_, locked_))

void ClubChestContainer::Init(MapsPage& maps) {
  FreezableContainer::Init(maps);
  clubChanged_ = Lookups::Club().ClubInfoUpdated.Subscribe([this] {
    if (!Object().ActiveSelf()) RunBeyondScreen(AppearWhenDue(this));
  });
}

// It leaves by itself, as all buttons of features do.
Routine ClubChestContainer::AppearWhenDue(Handle<ClubChestContainer> self) {
  co_yield nullptr;  // until everybody has heard of the club
  if (self && !self->Frozen && self->ShouldBeActive()) co_yield self->MakeVisible();
}

Routine ClubChestContainer::Run(std::shared_ptr<const LevelEndgame>, TapGate&) {
  if (!ShouldBeActive()) {
    Object().SetActive(false);
    co_return;
  }
  UpdateContent();
  co_yield MakeVisible();
}

void ClubChestContainer::OnClick(std::function<void()> afterAction) {
  OpenAndShowNews(IOnMap<ClubChestOnMap>::AskPopup(), std::move(afterAction));
}

void ClubChestContainer::Fill(const ClubChestOnMap& chest) {
  FillTier(chest);
  claimAnimator_->SetBool(IsFullTrigger, chest.IsComplete && chest.CanClaim && !chest.IsClaimed);
  const char* term = chest.IsComplete && chest.IsClaimed ? ChestCompletedLocTag
                     : chest.CanClaim                    ? CollectLocTag
                     : chest.End                         ? nullptr
                                                         : EventEndedLocTag;
  fillbarText_->SetEnd(term ? std::nullopt : chest.End);
  if (term) fillbarText_->Object().Get<Label>()->SetText(Translate(term));
}

void ClubChestContainer::FillTier(const ClubChestOnMap& chest) {
  const ClubChestMeter meter = MeterAt(chest.Tiers, chest.FinishedLevels);
  fillbarBar_->SetFillAmount(meter.ShareOf(static_cast<float>(chest.FinishedLevels)));
  // The first size has none here, and the last picture serves for all that are larger.
  const int shown = std::min(meter.Reached - 1, static_cast<int>(chestTiers_.size()));
  for (int i = 0; const Handle<SceneObject>& picture : chestTiers_) picture->SetActive(++i == shown);
  locked_->SetActive(meter.Reached == 0);
}

}  // namespace Quorvel
