#include "meta/rewards/RewardItem.h"

#include "core/extension/Extensions.h"

namespace Quorvel {

COMPONENT(RewardItem, Component,
          FIELDS(rewardIcon_, (rewardAmount_, MayBeUnbound), (infoText_, MayBeUnbound),
                 (itemRect_, MayBeUnbound), goodAssetProvider_))

void RewardItem::Set(GoodTypes good, int amount, const std::string& info) {
  Show(goodAssetProvider_->GetBattlePassRewardPreviewAssets(good),
       good == GoodTypes::Gold ? Extension::AsGoldString(amount) : fmt::format("x{}", amount), info);
}

void RewardItem::Set(GoodAssetProvider::Pack pack, int amount, const std::string& info) {
  Show(goodAssetProvider_->GetPackSprite(pack), fmt::format("x{}", amount), info);
}

void RewardItem::Show(const SpriteRef& sprite, const std::string& amount, const std::string& info) {
  rewardIcon_->SetSprite(sprite);
  if (rewardAmount_) rewardAmount_->SetText(amount);
  if (infoText_) infoText_->SetText(info);
  Object().SetActive(true);
}

void RewardItem::SetSize(std::optional<int> width, std::optional<int> height) {
  if (!itemRect_) return;
  if (width) itemRect_->SetSize(0, static_cast<float>(*width));
  if (height) itemRect_->SetSize(1, static_cast<float>(*height));
}

int RewardItem::WidthFor(int amount, int least) {
  return std::max((static_cast<int>(fmt::formatted_size("{}", amount)) + 1) * ItemTextOffset, least);
}

}  // namespace Quorvel
