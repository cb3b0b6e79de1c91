#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiSlider.h"

namespace Quorvel {

// What the configuration says for this player.
class DebugConfigurationInfo : public Component {
  COMPONENT_BODY(DebugConfigurationInfo)
 public:
  // After how many moves flames wander, from the next level on. Halves go to the even number.
  void SetActionCountToFlameMove(double value);
  void UpdateExperimentsInfo();

 protected:
  void OnEnabled() override;

 private:
  Handle<Label> experimentsText_, actionCountToFlameMoveText_;
  Handle<UiSlider> actionCountToFlameMoveSlider_;
};

}  // namespace Quorvel
