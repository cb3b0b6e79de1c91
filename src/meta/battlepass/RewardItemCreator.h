#pragma once

#include "meta/rewards/RewardItem.h"

namespace Quorvel {

// The reward at a stage of the battle pass: one good with its amount, or a chest whose content a bubble
// shows.
class RewardItemCreator : public Component {
  COMPONENT_BODY(RewardItemCreator)
 public:
  enum class RewardPreviewStat { Hide, Show };
  // For whom the pass has a reward behind its last stage.
  enum class FinalRewards { None, FreeOnly, PaidOnly, Both };
  // The chests in the pictures of the current pass.
  enum class ChestAsset { Chest, ChestOpen, FinalChest, FinalChestOpen };

  void CreateReward(std::optional<Bundle> bundle, bool isFinal, bool isGoldenButton);
  void UpdateUI();
  void SetClaimed(bool isClaimed) { isCalimed_ = isClaimed; }  // UpdateUI shows it
  void ApplyImage(const SpriteRef& sprite, ChestAsset asset, FinalRewards finalRewards);
  SpriteRef GetRewardSprite() const { return rewardIcon_->GetSprite(); }

  // The bubble stands above or below, on the side of its track or in the middle.
  void ShowRewardPreview(bool show, bool showAbove, bool isRight, bool isCenteredReward);
  RewardPreviewStat PreviewStat() const { return rewardPreviewStat_; }
  void ResetUI() { ResetGoods(); }

 private:
  void ShowChest();
  void ShowSingleGood();
  void ShowBoxGoods();
  void ResetGoods();

  Handle<UiImage> rewardIcon_, rewardIconReflaction_;
  Handle<UiImage> boxRewardIcon_, boxRewardIconReflaction_, boxRewardIconOpen_;
  Handle<Label> rewardAmount_;
  Handle<UiRect> boxRewardRect_, rewardRect_, rewardRectBG_, boxItemRewardParent_;
  Handle<SceneObject> oneSidedPreviewBG_, centeredPreviewBG_, singleItemRoot_, boxItemItemRoot_;
  Handle<SceneObject> boxItemCloseIcon_, boxItemOpenIcon_, rewardPreviewBox_;
  TemplateRef boxItemReward_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;

  RewardPreviewStat rewardPreviewStat_ = RewardPreviewStat::Hide;
  std::vector<Handle<RewardItem>> rewardItems_;
  std::optional<Bundle> rewardBundle_;
  bool isBoxReward_ = false, isCalimed_ = false, isFinal_ = false, isGoldenButton_ = false;
};

}  // namespace Quorvel
