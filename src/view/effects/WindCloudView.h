#pragma once

#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "model/definitions/CardDefinitions.h"

namespace Quorvel::View {

// A cloud over a part of the board, until its wind card blows it away. While it stands it takes the taps on
// what lies below it.
class WindCloudView : public Component {
  COMPONENT_BODY(WindCloudView)
 public:
  static constexpr const char* WindBlow = "WindCardCloudsBlownAway";

  // Places it below its parent, in level coordinates.
  void Init(const WindCardDefinition::CloudDefinition& cloud);
  void ShowClouds();  // they roll in from the top, also again after they were blown away
  void HideClouds();

 protected:
  void OnWake() override;

 private:
  void FitParticles();
  glm::vec2 AreaScale() const;  // width and height of the area, in the board's units

  Handle<SpriteRenderer> cloud_;
  Handle<TapArea> blockedArea_;  // a hundredth of a unit wide and high, before it is scaled
  Handle<Animator> windAnimator_;
  Handle<ParticleSystem> startCloudsParticles_;  // its parent sweeps down over the area
  Handle<ParticleSystem> mainAreaCloudParticles_, mainFrameCloudParticles_;
  ParticleRange areaLifetime_, frameLifetime_;  // as the template says
  RoutineHandle arrival_;
};

}  // namespace Quorvel::View
