#pragma once

#include "commands/CommandQueue.h"
#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"
#include "ui/map/FreezableContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

class Indicator;

// The plant that grows while the player is away. A ripe one sways for a moment when the player comes.
class GoldenGardenContainer : public FeatureContainer<GardenOnMap> {
  COMPONENT_BODY(GoldenGardenContainer)
 public:
  static constexpr const char* IsFullTrigger = "Is Full";
  static constexpr const char* UnavailableLocTag = "generic_unavailable";
  static constexpr const char* HarvestLocTag = "goldenGarden_crop";
  int UnlocksAtLevelIndex() const override { return 3; }

 protected:
  void OnWake() override { ListenTo(*gardenButton_); }
  void OnDisabled() override;
  void OnFrame() override;
  void Fill(const GardenOnMap& garden) override;

 private:
  void FadeInNewIcon(const SpriteRef& icon);

  Handle<UiButton> gardenButton_;
  Handle<Countdown> buttonText_;
  Handle<UiImage> gardenIcon_, fadingIcon_;
  Handle<Animator> gardenAnimator_;
  Handle<Indicator> fullIndicator_;
  std::vector<SpriteRef> stageSprites_;  // fresh, growing, ripe

  std::optional<GardenOnMap::Stage> gardenState_;  // as shown
  std::unique_ptr<CommandQueue> fadeIn_;
};

}  // namespace Quorvel
