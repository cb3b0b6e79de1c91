#pragma once

#include "commands/Commands.h"
#include "core/types/SpriteAsset.h"
#include "engine/text/Label.h"

namespace Quorvel {

// A row of the level-end popup: a number with the picture of what it counts, and a badge for a bonus.
class EndGameRewardItem : public Component {
  COMPONENT_BODY(EndGameRewardItem)
 public:
  void Set(int rewardValue, SpriteAsset asset);
  // Gold that an event adds, as a share of the row's (0.5 reads "+50%").
  void AddBonus(int bonusGold, double share);
  bool ContainsAnyBonus() const { return bonusGold_ > 0; }

  CommandDelegate CountTo(int value, double seconds);
  CommandDelegate ApplyBonus();  // the badge drops onto the row
  Label* RewardText() const { return rewardText_.Get(); }
  int ShownValue() const { return shown_; }

 private:
  void Write(int value);
  Handle<Label> rewardText_, bonusRewardPercentText_;
  Handle<SceneObject> bonusGo_;
  SpriteAsset asset_ = SpriteAsset::GoldCoin;
  int shown_ = 0, bonusGold_ = 0;
};

}  // namespace Quorvel
