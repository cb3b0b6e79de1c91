#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"
#include "meta/events/WinStreakData.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

// The boosters that a rung and those below it bring, side by side.
class WinStreakCards : public Component {
  COMPONENT_BODY(WinStreakCards)
 public:
  void Show(const std::vector<RankedReward>& rungs, std::size_t count, const Color& tint = {});

 private:
  std::vector<Handle<UiImage>> cards_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
};

// One win on the way up. It carries what the player has from there on; higher ones are larger.
class WinStreakCloud : public Component {
  COMPONENT_BODY(WinStreakCloud)
 public:
  // From 0, for the first win.
  void SetRewards(int cloudNumber, const std::vector<RankedReward>& rankedRewards);
  // The highest rung whose cards hang there; 0 when none was reached.
  static int GetCardSetFromCloudNumber(int cloudNumber, const std::vector<RankedReward>& rankedRewards);
  Animator& CloudAnimator() const { return *cloudAnimator_; }

 private:
  Handle<Animator> cloudAnimator_;
  Handle<UiImage> cloud_;
  Handle<WinStreakCards> cards_;
  std::vector<SpriteRef> cloudTypes_;  // looks, by the rung
};

// A win on the bar below: a rung shows its cards over a small cloud, the top one over the house.
class WinStreakProgressMarker : public Component {
  COMPONENT_BODY(WinStreakProgressMarker)
 public:
  void SetProgressState(bool isActive);
  void SetProgressState(bool isActive, int rewardIndex, const std::vector<RankedReward>& rankedRewards);

 private:
  Handle<UiImage> knob_;
  SpriteRef active_, inactive_;
  Handle<UiImage> castle_, smallCloud_;
  Handle<WinStreakCards> cards_;
  Color inactiveColor_;
};

}  // namespace Quorvel
