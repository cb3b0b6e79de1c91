#pragma once

#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/text/Label.h"
#include "meta/garden/RefillReward.h"
#include "presentation/popups/PopupBase.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

class CarrotItem;
class FishItem;

// The bed of the golden garden and the pond of the player's club. What is ripe is harvested in one tap, once
// the servers have agreed; an ad adds to it.
class PopupGoldenGarden : public PopupBase {
  COMPONENT_BODY(PopupGoldenGarden)
 public:
  static constexpr int TotalAmountOfCarrots = 24;  // places in the bed
  static constexpr const char* HarvestLocTag = "goldenGarden_crop";
  static constexpr const char* DesyncTitleLocTag = "pu_goldenGarden_desyncTitle";
  static constexpr const char* DesyncMessageLocTag = "pu_goldenGarden_desyncMessage";

  bool IsClosable() const override { return !hasWatchedRewardedAd_ && !isCollecting_; }
  void SetData(const PopupData& popupData) override;
  void OnFadedIn() override;
  void OnCloseButtonClicked() override;
  void OnCollectButtonClicked();
  void OnJoinClubButtonClicked();
  UiButton* CollectButton() const { return collectButton_.Get(); }  // for its lesson

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  void ShowClub(bool isInClub);
  void ShowPlants();
  void ShowButtons(bool isOnline);
  void OfferAd(bool hasFailed);
  void UpdateCollectButtonText();
  Routine OnFreeGoldButton();
  Routine UpdateGardenStatus();

  // --- the harvest (GardenHarvest.cpp)
  void HarvestInLesson();
  void OnRefused();
  void OnUnreachable(const std::string& reason);
  void Harvest(int reward);
  Routine ShowHarvest(int reward);
  CommandDelegate PullOut(bool withFish);
  CommandDelegate Replant();
  CommandDelegate HopOut(SceneObject& object, double delay);
  std::vector<Handle<CarrotItem>> Planted() const;

  Handle<UiButton> closeButton_, collectButton_, joinClubButton_;
  Handle<Label> collectButtonText_, adGoldText_, noConnectionText_, gardenRewardText_, pondRewardText_;
  Handle<YieldButton> adGoldButton_;
  std::vector<Handle<CarrotItem>> carrots_;
  std::vector<Handle<FishItem>> fishes_;
  std::vector<Handle<SceneObject>> adCarrotsGO_;  // in the basket that an ad fills
  Handle<SceneObject> gardenCenter_, fullPond_;
  Handle<ParticleSystem> goldParticles_, shineParticles_, pondRefillParticles_;
  Handle<Animator> wheelbarrowAnimator_;

  GardenState gardenState_ = GardenState::Fresh;  // as shown
  bool hasWatchedRewardedAd_ = false, isCollecting_ = false;
  Busy spinner_;
};

}  // namespace Quorvel
