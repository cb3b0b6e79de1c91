#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/UiImage.h"
#include "meta/boardgame/BoardGameAddressable.h"
#include "meta/boardgame/BoardPath.h"
#include "meta/boardgame/BoardRewards.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

class BoardProgressionItemUI;

// A stone of the dice board with what lies on it. New rewards are hidden until the figure has passed.
class BoardTile : public Component {
  COMPONENT_BODY(BoardTile)
 public:
  void SetStyleValues(std::shared_ptr<const BoardGameAddressable> skin, BoardPath::Style style, int chapter,
                      bool isFinish);
  void UpdateImage(bool isReward);  // the stone, or the coloured one over it that tells of a reward

  // Not when it holds only packs and the player can't get any.
  bool PlaceReward(const Bundle& bundle, RewardColor color, bool isNew);
  void PlaceFinishCup(bool isNew);
  // It flies to the mark, which it fills, or else to the target; gold flies into the top bar.
  CommandDelegate TakeReward(Handle<BoardProgressionItemUI> cupTarget, Handle<SceneObject> customTarget,
                             std::function<void()> onCustomHit = {});
  bool ShouldShowReward() const;
  void ShowReward();

  void Jump();
  void Bounce(bool start, bool high);
  void SpawnTile(bool active);
  void Activate();  // there at once
  void FinishGlow();
  void ShowPlayerSpawn();
  void PlayRewardBeamSound();  // called by the clips
  void BurstGold(int amount);

  RewardColor Color() const { return color_; }
  bool IsFinish() const { return isFinish_; }
  bool IsFinishCup() const { return isFinishCup_; }
  bool HasPrize() const { return isFinishCup_ || color_ != RewardColor::None; }
  float DollarValue() const { return dollarValue_; }

 protected:
  void OnWake() override;

 private:
  std::string TileKey() const;
  bool IsMirrored() const;
  void ShowRewardSprite(const SpriteRef& sprite, float scale);
  void SetRewardAlpha(float alpha);
  void ShowColor();  // of the stone, if a reward gave it one

  Handle<UiImage> tile_, tileShadow_, overlay_, reward_, rewardShadow_;
  Handle<UiImage> rewardHolder_;  // the reward's echo, while it leaves
  Handle<Animator> animator_;
  Handle<ParticleSystem> coins_;
  Handle<SceneObject> cupParticles_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;

  std::shared_ptr<const BoardGameAddressable> skin_;
  BoardPath::Style style_{};
  RewardColor color_ = RewardColor::None;
  int chapter_ = 0, realAmount_ = 0;
  float dollarValue_ = 0;
  bool isFinish_ = false, isFinishCup_ = false, isGold_ = false;
  bool showAsParticleItems_ = false;  // several pictures of one fly in place of the picture of many
  SpriteRef singleAsset_;
  std::string usedAddress_;  // of the coloured stone that was asked for last
};

}  // namespace Quorvel
