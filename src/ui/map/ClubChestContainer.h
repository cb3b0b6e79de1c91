#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"
#include "ui/map/FreezableContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

// The chest that a club fills together: how far it is to its next size, and its time.
class ClubChestContainer : public FeatureContainer<ClubChestOnMap> {
  COMPONENT_BODY(ClubChestContainer)
 public:
  static constexpr const char* IsFullTrigger = "Is Full";
  static constexpr const char* EventEndedLocTag = "clubchest_eventEnded";
  static constexpr const char* ChestCompletedLocTag = "club_giftBox_claimed";
  static constexpr const char* CollectLocTag = "pu_referralSystem_claim";

  RunnableOrderId OrderId() const override { return RunnableOrderId::ClubChestContainer; }
  bool ShouldRunWhileDisabled() const override { return true; }
  void Init(MapsPage& maps) override;
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;
  void OnClick(std::function<void()> afterAction) override;

 protected:
  void OnWake() override { ListenTo(*clubChestButton_); }
  void Fill(const ClubChestOnMap& chest) override;

 private:
  static Routine AppearWhenDue(Handle<ClubChestContainer> self);
  void FillTier(const ClubChestOnMap& chest);

  Handle<UiButton> clubChestButton_;
  Handle<Countdown> fillbarText_;
  Handle<UiImage> fillbarBar_;
  Handle<Animator> claimAnimator_;
  std::vector<Handle<SceneObject>> chestTiers_;  // a picture for each size
  Handle<SceneObject> locked_;                   // before the smallest
  Subscription clubChanged_;
};

}  // namespace Quorvel
