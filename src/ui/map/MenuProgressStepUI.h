#pragma once

#include "base/OrderedMap.h"
#include "base/Routine.h"
#include "core/types/GoodTypes.h"
#include "engine/animation/Animator.h"
#include "engine/template/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

class FlyingReward;
class TapGate;

using StepRewards = OrderedMap<GoodTypes, int>;
using WheelRewards = OrderedMap<int, int>;  // spins by wheel

// One step of the way through a world: its number, or a chest, and what waits there.
class MenuProgressStepUI : public Component {
  COMPONENT_BODY(MenuProgressStepUI)
 public:
  enum class StepTypes { Normal, Hard, Chest };
  static constexpr float NormalStepWidth = 100, ChestStepWidth = 200;
  static constexpr float NormalStepBunnyYAnchor = -49, ChestStepBunnyYAnchor = -29;
  static constexpr const char* StepRegularTrigger = "StepRegular";
  static constexpr const char* StepHardTrigger = "StepHard";

  void SetData(int lvlIndex, StepTypes stepType, bool isLevelEnd, std::optional<StepRewards> rewards,
               std::optional<WheelRewards> wheelRewards);
  void SetRewardShown();  // it was collected before
  void SetVisible(bool isVisible) { canvasGroup_->SetAlpha(isVisible ? 1 : 0); }
  void OpenChest();
  void PlayStepAnimation(float pace);
  void SetWheelGo(bool isShown) { wheelImage_->Object().SetActive(isShown); }
  // Flies the reward to where it is counted, when the figure has landed. Spins open their wheel.
  Routine ShowReward(std::optional<WheelRewards> wheelRewards, TapGate* taps);
  // Makes room beside the stone, and a chest grows there in place of the reward. `stepsRect` is the row of
  // steps.
  CommandDelegate ShowChestAppear(UiRect& stepsRect);

  bool HasRewards() const { return rewards_.has_value(); }
  StepTypes StepType() const { return stepType_; }
  int LevelIndex() const { return levelIndex_; }
  UiRect& RectTransform() const { return *UiRect::Of(Object()); }
  float BunnyYAnchor() const { return bunnyYAnchor_; }

 protected:
  void OnWake() override;
  void OnDisabled() override;

 private:
  SpriteRef GetStepSprite(StepTypes levelType, bool hasRewards) const;
  SpriteRef GetRewardSprite(const StepRewards& rewards) const;
  FlyingReward& TakeOff(UiImage& reward, Indicator& badge);  // a flying one in place of both
  Routine ShowSpins(int wheelId, int spins, TapGate* taps);
  void ShowBadge(Indicator& badge, int amount, const glm::vec2& position);

  Handle<Animator> stepAnimator_;
  Handle<UiImage> waypoint_, reward_, spotlight_, chestClosed_, chestOpen_, wheelImage_;
  Handle<SceneObject> chestWaypoint_, flying_;
  TemplateRef rewardPrefab_;
  Handle<Label> levelNumber_;
  Handle<Indicator> amountIndicator_, wheelIndicator_;
  Handle<CanvasGroup> canvasGroup_;
  Handle<LayoutElement> layoutElement_;
  SpriteRef hardLevel_, rewardLevel_, normalLevel_;
  std::vector<SpriteRef> goldSprites_;  // small, middle, large
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;

  std::optional<StepRewards> rewards_;
  std::optional<WheelRewards> wheelRewards_;
  StepTypes stepType_ = StepTypes::Normal;
  int levelIndex_ = 0;
  float bunnyYAnchor_ = NormalStepBunnyYAnchor;
};

}  // namespace Quorvel
