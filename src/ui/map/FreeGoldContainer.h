#pragma once

#include "core/types/Bundle.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "ui/map/FreezableContainer.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

// Gold for watching an ad, for players who never bought anything, whenever one is ready.
class FreeGoldContainer : public FreezableContainer {
  COMPONENT_BODY(FreeGoldContainer)
 public:
  int UnlocksAtLevelIndex() const override { return 4; }
  bool ShouldRunWhileDisabled() const override;
  bool ShouldBeActive() const override;
  void Init(MapsPage& maps) override;
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;
  void UpdateContent() override;

 protected:
  void OnWake() override;

 private:
  // Whether this round of the cooldown is to pass without an ad. Begins it, and asks anew after it.
  static bool SkipsRound();
  void ShowPack();

  Bundle freeGold_;  // as it is shown
  Handle<YieldButton> freeGoldButton_;
  Handle<SceneObject> face_;
  Handle<UiImage> packImage_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  Subscription adLoaded_;
};

}  // namespace Quorvel
