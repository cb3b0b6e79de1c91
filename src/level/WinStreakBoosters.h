#pragma once

#include "engine/animation/Animator.h"
#include "engine/render/SpriteRenderer.h"
#include "view/LevelViews.h"

namespace Quorvel {

// Lies under the boosters that a win streak puts on the table, and says where each of them goes.
class WinStreakRewardsAreaView : public View::WinStreakRewardsAreaView {
  COMPONENT_BODY(WinStreakRewardsAreaView)
 public:
  void Init(WinStreakType type) override;
  Handle<SceneObject> AnimatorGO() const override;
  // In local space, and centred. All places for a count of 0.
  std::vector<glm::vec3> GetPositionsFor(int rewardsCount) const override;
  void ShowUnderlay(bool isThicc) override;
  void HideUnderlay() override;

 private:
  Handle<Animator> animatorJuggle_, animatorClouds_, currentAnimator_;
  std::vector<Handle<SceneObject>> rewardsPositions_;  // five: four rewards use the fifth, too
};

// A booster: its thing, and the card that it becomes.
class WinstreakBoosterView : public View::WinstreakBoosterView {
  COMPONENT_BODY(WinstreakBoosterView)
 public:
  void SetContent(const std::vector<Booster>& boostersToApply) override;

  struct BoostersAsset {
    ::Quorvel::Booster booster{};
    SpriteRef item, reward;
  };

 private:
  std::vector<Handle<SpriteRenderer>> items_, boosterCards_;
  std::vector<BoostersAsset> boosters_;
};

}  // namespace Quorvel
