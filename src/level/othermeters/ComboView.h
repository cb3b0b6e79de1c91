#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"
#include "model/cards/Card.h"
#include "view/AssetProvider.h"
#include "view/LevelViews.h"

namespace Quorvel {

class StockView;
class UndoView;

// The older combo meter: a bar of steps and the reward that a full one earns. It burns while rewards follow
// each other without a break. Levels show ComboViewNew.
class ComboView : public View::BaseComboView {
  COMPONENT_BODY(ComboView)
 public:
  template <class T>
  using Record = std::shared_ptr<const T>;
  struct ChangableSprite {
    SpriteRef normalSprite, onFireSprite;
    const SpriteRef& GetSprite(bool onFire) const { return onFire ? onFireSprite : normalSprite; }
  };
  struct RewardAsset {
    Result::ComboRewardKind reward = Result::ComboRewardKind::Gold;
    ChangableSprite sprites;
  };
  struct BarAsset {  // where the bar and its fire stand for so many steps
    int barLength = 0;
    float xPos = 0, fireXPos = 0, fireWidth = 0;
  };

  void Init(Handle<StockView> stock, Handle<UndoView> undo);
  void SetConstraints(GameConstraints constraints) override;
  void Reset() override;
  Routine Show(Record<Result::ComboResult> result) override;
  // That step's place; with an index below 0 the next one's.
  std::optional<glm::vec3> GetNextStepPosition(int index, int comboLength) const override;
  bool OnFire() const override { return onFire_; }
  void SetOnFire(bool onFire);

 protected:
  void OnFrame() override;

 private:
  Routine ShowInitCombo(Record<Result::InitCombo> result);
  Routine ShowIncreaseCombo(Record<Result::IncreaseCombo> result);
  Routine ShowResetCombo(Record<Result::ResetCombo> result);
  Routine ShowRewardCombo(Record<Result::RewardCombo> result);
  Routine ShowReverseIncreaseCombo(Record<Result::ReverseIncreaseCombo> result);
  Routine ShowReverseResetCombo(Record<Result::ReverseResetCombo> result);
  Routine ShowReverseRewardCombo(Record<Result::ReverseRewardCombo> result);
  Routine PresentReward(Record<Result::RewardCombo> result);
  void ShowGold(const Result::RewardCombo& result);
  void StartCombo(int length, const std::vector<Result::ComboRewardKind>& rewards);
  void SetColors(const std::vector<ComboColor>& colors);
  void UpdateView();
  void DoCommand(CommandDelegate command);  // behind a reward that is shown

  std::vector<Handle<UiImage>> steps_;  // as many as the longest combo has
  SpriteRef emptySprite_;
  ChangableSprite redSprite_, blackSprite_, wildSprite_;
  std::vector<RewardAsset> rewardAssets_;
  std::vector<BarAsset> barAssets_;
  Handle<UiRect> comboBar_;
  Handle<UiImage> currentReward_;
  Handle<Animator> fire_, rewardsAnimator_;
  std::shared_ptr<const View::AssetProvider> assetProvider_;

  Handle<StockView> stock_;
  Handle<UndoView> undo_;
  std::vector<ComboColor> colors_;
  Result::ComboRewardKind reward_ = Result::ComboRewardKind::Gold;
  std::unique_ptr<CommandQueue> queue_;  // rewards, and what has to wait for them
  int combo_ = 0;                        // colours on their way to an earlier one light nothing
  bool onFire_ = false;
};

}  // namespace Quorvel
