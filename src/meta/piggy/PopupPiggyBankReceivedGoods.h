#pragma once

#include "core/types/Bundle.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "meta/rewards/GiftStage.h"
#include "presentation/popups/PopupOf.h"
#include "view/AnimationValuesProvider.h"

namespace Quorvel {

struct BoughtPiggyData : PopupBaseData {
  Bundle boughtBundle;  // with the piggy's gold
  int minGold = 0, currentGold = 0, fullGold = 0;
};

// The player taps the piggy open: with each tap it cracks a little more, with the last one its gold springs
// out. The wallet holds all of it already.
class PopupPiggyBankReceivedGoods : public PopupOf<BoughtPiggyData> {
  COMPONENT_BODY(PopupPiggyBankReceivedGoods)
 public:
  static constexpr const char *TriggerSmall = "Small", *TriggerMedium = "Medium", *TriggerBig = "Big",
                              *TriggerTap = "Tap", *TriggerBreak = "Break";

  bool IsClosable() const override { return canCollect_; }
  void OnCloseButtonClicked() override { OnCollectButtonClicked(); }
  void Tap();
  void OnCollectButtonClicked();  // once, when the gifts lie there
  void Restore() override;

 protected:
  void OnFrame() override;

 private:
  void Fill(const BoughtPiggyData& data) override;
  void ChangeTap(bool canTap);  // with the paw that shows where
  Routine ShowSpeech();
  Routine Crack(float seconds);
  Routine Burst(float seconds);
  Routine FlyGold();  // to the gift that it fills
  Routine Collect();

  Handle<Label> goldText_;
  Handle<CanvasGroup> goldPanel_;
  Handle<SceneObject> speechBubble_, tapArea_, tapLocation_;
  Handle<Animator> piggyAnimator_;
  Handle<ParticleSystem> goldParticles_;
  Handle<UiButton> collectButton_;
  std::vector<Handle<SceneObject>> cracks_;
  Handle<SceneObject> heap_;  // of gold, in the broken piggy
  Handle<GiftStage> gifts_;
  std::shared_ptr<const View::AnimationValuesProvider> animProvider_;

  const View::PiggyAnimValues::PiggyState* timings_ = nullptr;  // a full piggy has its own
  std::size_t tapIndex_ = 0;
  int gold_ = 0;
  Bundle bundle_;
  bool canTap_ = false, canCollect_ = false;
};

}  // namespace Quorvel
