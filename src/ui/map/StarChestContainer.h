#pragma once

#include "ui/map/AmountMeter.h"
#include "ui/map/BaseImpactContainer.h"

namespace Quorvel {

struct Bundle;
class StarChestStarsAnimator;

// The stars in the chest, as the end of a level shows them.
class StarChestVisualProgress : public MeterVisualProgress {
  COMPONENT_BODY(StarChestVisualProgress)
 protected:
  Amount Now() const override;
};

// The chest that fills with the stars of won levels. A full one opens at a tap and holds one of several
// rewards.
class StarChestContainer : public BaseImpactContainer, public IVisualProgressContainer {
  COMPONENT_BODY(StarChestContainer)
 public:
  static constexpr const char* HeaderLocTag = "pu_starchest_fullHeader";
  static constexpr const char* CodeUpdateTrigger = "Code Update";
  static constexpr const char* IsFullTrigger = "Is Full";
  static constexpr const char* ImpactsDoneTrigger = "Impacts Done";

  RunnableOrderId OrderId() const override { return RunnableOrderId::StarChestContainer; }
  int UnlocksAtLevelIndex() const override { return 2; }
  bool ShouldBeActive() const override;
  BaseVisualProgress* VisualProgress() const override { return visualProgress_.Get(); }
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;
  void UpdateContent() override;

  bool IsReadyToShow() const;  // where worlds are completed with stars: once its lesson was had
  static bool CanClaimStarChest();
  // Whether the stars of a level still fit into the chest.
  static bool ShouldShowStars(int value);
  // Pays what is in a full chest and shows it; else tells how many stars are missing. Goes on when the
  // container is gone.
  Routine ClaimStarChest();

  // Called by the clips of the stars that fly in.
  void TriggerImpact(int starIndex) override;
  void UpdateImpactedStars(int stars);
  void OnImpact();
  void OnFull();

 protected:
  void OnWake() override;

 private:
  static Routine Claim(Handle<StarChestContainer> container);
  void UpdateFilling();
  void ShowIcon(bool isDark);

  Handle<UiButton> chestButton_;
  Handle<AmountMeter> meter_;
  Handle<UiImage> icon_;
  Color darkenColor_;
  Handle<Animator> animator_;
  Handle<StarChestStarsAnimator> starsAnimator_;
  Handle<StarChestVisualProgress> visualProgress_;

  int currentStars_ = 0;   // as shown
  int totalNewStars_ = 0;  // of the last level, that are still to be shown
  bool hadRoom_ = false;   // when last seen: to be full is news
  mutable bool readyToShow_ = false;
  RoutineHandle claim_;
  Subscription click_;
};

// Lets the stars of a level hop into a container, which counts each of them.
class StarChestStarsAnimator : public Component {
  COMPONENT_BODY(StarChestStarsAnimator)
 public:
  static constexpr std::array StarTriggers{"Star 1", "Star 2", "Star 3"};
  void TriggerStars(int starCount);
  void TriggerImpact(int starIndex);  // called by the clips

 private:
  Handle<BaseImpactContainer> container_;
  Handle<Animator> animator_;
};

// Hears the clips of the chest.
class StarChestAnimator : public Component {
  COMPONENT_BODY(StarChestAnimator)
 public:
  void OnImpact() { container_->OnImpact(); }
  void OnFullState() { container_->OnFull(); }

 private:
  Handle<StarChestContainer> container_;
};

}  // namespace Quorvel
