#pragma once

#include "commands/Commands.h"
#include "core/types/Bundle.h"
#include "core/types/SpriteAsset.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

// A row of the level-end popup: a number with the picture of what it counts, and a badge for what an event
// adds to it.
class EndGameRewardItem : public Component {
  COMPONENT_BODY(EndGameRewardItem)
 public:
  void Set(int rewardValue, SpriteAsset asset);
  // A share of the row's gold (0.5 reads "+50%"), or a bundle, of which the badge shows the first good.
  void AddBonus(int bonusGoldValue, double share, const Bundle* bonusBundle);

  bool ContainsGoldBonus() const { return bonusGoldValue_ > 0; }
  bool ContainsBonusBundle() const;
  bool ContainsBonusCardPacks() const;
  bool ContainsAnyBonus() const {
    return ContainsGoldBonus() || ContainsBonusBundle() || ContainsBonusCardPacks();
  }
  bool ContainsGoldBonusOrBundle() const;

  CommandDelegate CountTo(int value, double seconds);
  CommandDelegate ApplyBonus();  // the badge drops onto the row
  CommandDelegate SwitchBonusGoldPercentToValue();
  CommandDelegate CountBonusDown();
  CommandDelegate DissolveBonus();

  Label* RewardText() const { return rewardText_.Get(); }
  glm::vec3 GetBonusItemPosition() const { return bonusRewardImage_->Object().Position(); }
  const SpriteRef& BonusRewardAsset() const { return bonusRewardImage_->GetSprite(); }
  int BonusRewardValue() const { return bonusRewardValue_; }
  int ShownValue() const { return shown_; }

 private:
  void Write(int value);
  void ShowBonus(const SpriteRef& picture, int value);

  Handle<Label> rewardText_, bonusRewardPercentText_, bonusRewardText_;
  Handle<SceneObject> bonusGo_, bonusBundleGo_;
  Handle<UiImage> bonusRewardImage_;
  std::shared_ptr<const GoodAssetProvider> goodAssetsProviders_;
  SpriteAsset asset_ = SpriteAsset::GoldCoin;
  OrderedMap<GoodTypes, int> bonusBundleGoods_;
  OrderedMap<CollectablesModel::CardPack::Kind, int> cardPacks_;
  int shown_ = 0, bonusGoldValue_ = 0, bonusRewardValue_ = 0;
};

}  // namespace Quorvel
