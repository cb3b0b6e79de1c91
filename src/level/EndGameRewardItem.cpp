#include "level/EndGameRewardItem.h"

#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"

namespace Quorvel {

void EndGameRewardItem::Set(int rewardValue, SpriteAsset asset) {
  asset_ = asset;
  bonusGold_ = 0;
  Write(rewardValue);
  Object().SetActive(true);
  bonusGo_->SetActive(false);
}

void EndGameRewardItem::Write(int value) {
  shown_ = value;
  rewardText_->SetText(Extension::AsAssetString(Extension::AsGoldString(value), asset_));
}

void EndGameRewardItem::AddBonus(int bonusGold, double share) {
  bonusGold_ += bonusGold;
  bonusRewardPercentText_->SetText(
      fmt::format("+{}%", Extension::RoundToFinalAmount(static_cast<float>(share * 100), 1)));
}

CommandDelegate EndGameRewardItem::CountTo(int value, double seconds) {
  const Handle<EndGameRewardItem> row = this;
  return Commands::ChangeTo(Ref<int>([row] { return row ? row->shown_ : 0; },
                                     [row](const int& shown) {
                                       if (row) row->Write(shown);
                                     }),
                            value, seconds, Ease::InOutSin());
}

CommandDelegate EndGameRewardItem::ApplyBonus() {
  if (!ContainsAnyBonus()) return Commands::None();
  return Commands::Sequence(Commands::Do([badge = bonusGo_] {
                              badge->SetActive(true);
                              badge->SetLocalScale(glm::vec3(3));
                            }),
                            Commands::ScaleTo(bonusGo_, 1, 0.5, Ease::OutBounce()));
}

COMPONENT(EndGameRewardItem, Component, FIELDS(rewardText_, bonusRewardPercentText_, bonusGo_))

}  // namespace Quorvel
