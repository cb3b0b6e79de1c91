#include "meta/rewards/RewardItem.h"

#include "core/extension/Extensions.h"

namespace Quorvel {

COMPONENT(RewardItem, Component,
          FIELDS(rewardIcon_, (rewardAmount_, MayBeUnbound), (infoText_, MayBeUnbound),
                 (itemRect_, MayBeUnbound), goodAssetProvider_))

void RewardItem::Set(const GoodKind& good, int amount) {
  const auto* pack = std::get_if<GoodAssetProvider::Pack>(&good);
  rewardIcon_->SetSprite(pack ? goodAssetProvider_->GetPackSprite(*pack)
                              : goodAssetProvider_->GetBattlePassRewardPreviewAssets(good));
  const bool isGold = good == GoodKind(GoodTypes::Gold);
  if (rewardAmount_)
    rewardAmount_->SetText(isGold ? Extension::AsGoldString(amount) : fmt::format("x{}", amount));
  if (infoText_) infoText_->SetText(pack ? std::string(NameOf(*pack)) : "");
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
