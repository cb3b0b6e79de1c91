#include "meta/battlepass/RewardItemCreator.h"

#include "commands/extension/SceneObjectExtension.h"
#include "core/services/Audio.h"
#include "core/types/Sounds.h"
#include "player/Bundles.h"

namespace Quorvel {

COMPONENT(RewardItemCreator, Component,
          FIELDS(rewardIcon_, rewardIconReflaction_, boxRewardIcon_, boxRewardIconReflaction_,
                 boxRewardIconOpen_, rewardAmount_, boxRewardRect_, rewardRect_, rewardRectBG_,
                 boxItemRewardParent_, oneSidedPreviewBG_, centeredPreviewBG_, singleItemRoot_,
                 boxItemItemRoot_, boxItemCloseIcon_, boxItemOpenIcon_, rewardPreviewBox_, boxItemReward_,
                 goodAssetProvider_))

namespace {

constexpr glm::vec2 finalRewardSize{400};
constexpr float previewX = 200, previewBelow = -207, previewAbove = 336;
constexpr float tipHeight = 45;  // of the bubble, on the side of the reward
constexpr int smallestItem = 150;

}  // namespace

void RewardItemCreator::CreateReward(std::optional<Bundle> bundle, bool isFinal, bool isGoldenButton) {
  isFinal_ = isFinal;
  isGoldenButton_ = isGoldenButton;
  for (const auto& image :
       {boxRewardIconOpen_, boxRewardIconReflaction_, boxRewardIcon_, rewardIconReflaction_})
    image->SetEnabled(false);
  Object().SetActive(true);
  singleItemRoot_->SetActive(false);
  boxItemItemRoot_->SetActive(false);
  rewardBundle_ = std::move(bundle);
  isBoxReward_ = rewardBundle_ && GetTotalGoods(*rewardBundle_, 0) > 1;
  if (isFinal) boxRewardRect_->SetSize(finalRewardSize);
  UpdateUI();
}

void RewardItemCreator::UpdateUI() {
  if (rewardBundle_) isBoxReward_ ? ShowChest() : ShowSingleGood();
}

void RewardItemCreator::ShowChest() {
  boxItemItemRoot_->SetActive(true);
  boxItemCloseIcon_->SetActive(!isCalimed_);
  boxItemOpenIcon_->SetActive(isCalimed_);
  boxRewardIconReflaction_->Object().SetActive(!isCalimed_);  // it has the closed one's outline
}

void RewardItemCreator::ShowSingleGood() {
  const GoodList goods = PromisedGoods(*rewardBundle_);
  const auto [good, amount] = goods.empty() ? std::pair(GoodKind(), 0) : goods.front();
  const auto* pack = std::get_if<GoodAssetProvider::Pack>(&good);
  const SpriteRef sprite =
      pack ? goodAssetProvider_->GetPackSprite(*pack) : goodAssetProvider_->GetBattlePassRewardAssets(good);
  rewardIcon_->SetSprite(sprite);
  rewardIconReflaction_->SetSprite(sprite);
  rewardIconReflaction_->Object().SetActive(false);
  rewardAmount_->SetText(fmt::format("{}", amount));
  singleItemRoot_->SetActive(true);
}

void RewardItemCreator::ShowRewardPreview(bool show, bool showAbove, bool isRight, bool isCenteredReward) {
  if (!show) {
    rewardPreviewStat_ = RewardPreviewStat::Hide;
    rewardPreviewBox_->SetActive(false);
    return;
  }
  const float side = isGoldenButton_ ? 1 : -1;
  rewardRect_->SetPivot({isCenteredReward ? 0.5f : isGoldenButton_ ? 1.0f : 0.0f, 0.5f});
  rewardRect_->SetAnchoredPosition(
      {isCenteredReward ? 0 : side * previewX, showAbove ? previewAbove : previewBelow});
  boxItemRewardParent_->SetAnchoredPosition({0, (showAbove ? tipHeight : -tipHeight) / 2});
  ShowBoxGoods();
  rewardRectBG_->Object().SetLocalScale({isRight ? -1 : 1, showAbove ? -1 : 1, 1});
  oneSidedPreviewBG_->SetActive(!isCenteredReward);
  centeredPreviewBG_->SetActive(isCenteredReward);
  rewardPreviewBox_->SetActive(true);
  rewardPreviewStat_ = RewardPreviewStat::Show;
  PlayAudio(SoundEffectType::BattlePassShowChestItems);
}

void RewardItemCreator::ShowBoxGoods() {
  ResetGoods();
  if (!rewardBundle_) return;
  for (const auto& [good, amount] : PromisedGoods(*rewardBundle_)) {
    auto& item = *boxItemReward_->Instantiate(&boxItemRewardParent_->Object()).Get<RewardItem>();
    item.Set(good, amount);
    item.SetSize(RewardItem::WidthFor(amount, smallestItem));
    rewardItems_.emplace_back(item);
  }
}

void RewardItemCreator::ResetGoods() {
  if (rewardItems_.empty()) return;
  Extension::DestroyAll(rewardItems_);
  ShowRewardPreview(false, false, false, false);
}

void RewardItemCreator::ApplyImage(const SpriteRef& sprite, ChestAsset asset, FinalRewards finalRewards) {
  if (!isBoxReward_ || !sprite) return;
  using enum FinalRewards;
  const bool isNormal = !isFinal_ || (!isGoldenButton_ && (finalRewards == FreeOnly || finalRewards == Both));
  const bool isGrand = isFinal_ && isGoldenButton_ && (finalRewards == PaidOnly || finalRewards == Both);
  const auto apply = [&](std::initializer_list<Handle<UiImage>> images) {
    for (const auto& image : images) {
      image->SetSprite(sprite);
      image->SetEnabled(true);
    }
  };
  const bool isForFinal = asset == ChestAsset::FinalChest || asset == ChestAsset::FinalChestOpen;
  if (isForFinal ? !isGrand : !isNormal) return;
  if (asset == ChestAsset::Chest || asset == ChestAsset::FinalChest) {
    apply({boxRewardIcon_, boxRewardIconReflaction_});
  } else {
    apply({boxRewardIconOpen_});
  }
}

}  // namespace Quorvel
