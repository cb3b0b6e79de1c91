#pragma once

#include "engine/animation/Animator.h"
#include "engine/render/SpriteRenderer.h"
#include "model/GameTypes.h"

namespace Quorvel::View {

// Lies under the boosters that a win streak puts on the table, and says where each of them goes.
class WinStreakRewardsAreaView : public Component {
  COMPONENT_BODY(WinStreakRewardsAreaView)
 public:
  void Init(WinStreakType type);
  Handle<SceneObject> AnimatorGO() const;  // of the current underlay
  // In local space, and centred. All places for a count of 0; rewards beyond the row share the last one.
  std::vector<glm::vec3> GetPositionsFor(int rewardsCount) const;
  void ShowUnderlay(bool isThicc);
  void HideUnderlay();

 private:
  Handle<Animator> animatorJuggle_, animatorClouds_, currentAnimator_;
  std::vector<Handle<SceneObject>> rewardsPositions_;  // five: four rewards use the fifth, too
};

// A booster: its thing, and the card that it becomes.
class WinstreakBoosterView : public Component {
  COMPONENT_BODY(WinstreakBoosterView)
 public:
  void SetContent(const std::vector<Booster>& boostersToApply);

  struct BoostersAsset {
    ::Quorvel::Booster booster{};
    SpriteRef item, reward;
  };

 private:
  std::vector<Handle<SpriteRenderer>> items_, boosterCards_;
  std::vector<BoostersAsset> boosters_;
};

}  // namespace Quorvel::View
