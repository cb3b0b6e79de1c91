#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"
#include "view/LevelViews.h"

namespace Quorvel {

class ChestViewNew;
class RewardEffect;

// The bar that shards of the board game fill; a full one pays a die. It rolls out while shards arrive, and as
// long as one of several gains still wants to be seen.
class ShardBarView : public View::ShardBarView {
  COMPONENT_BODY(ShardBarView)
 public:
  void Init(Handle<ChestViewNew> chest);
  void Reset() override;
  Routine Show(std::shared_ptr<const Result::ShardBarResult> result) override;
  // Shards fly from a card into the bar. A picture only: the count comes as a record.
  void ShowShardTransition(const glm::vec3& position, const glm::quat& rotation, SpriteRef shard,
                           SpriteRef glow, int count) override;
  void SetInFTUE(bool isInFTUE) { isInFTUE_ = isInFTUE; }  // keeps the bar out

  // Of how many strokes one is long: about ten are, however many there are.
  static int LongStrokePeriod(int strokes);

 protected:
  void OnWake() override;

 private:
  Routine ShowInitBar(std::shared_ptr<const Result::InitShardBar> result);
  Routine ShowAddShard(std::shared_ptr<const Result::AddShard> result);
  Routine ShowReverseAddShard(std::shared_ptr<const Result::ReverseAddShard> result);
  void RefreshAssets();  // those of the event's skin; until they come the bar is a plain one
  void StayOut();
  CommandDelegate RollOut();
  CommandDelegate RollIn();
  Routine CountIn();  // from the arrival of shards until the bar is tucked away again
  CommandDelegate PayDie();
  Routine FlyShards(std::vector<Handle<RewardEffect>> shards);
  void FillTo(float amount, bool glows);
  void MakeStrokes(int count);
  Handle<SceneObject> ShardTarget() const;  // the stroke up to which the next shard fills
  void Finish();
  void ShowAtRest();
  float Fill() const;

  Handle<SceneObject> mainContent_, diceContent_, diceRewardParticle_, strokeParent_;
  Handle<UiImage> shardBar_, shardBarGlow_, shardBarBG_, shardBarOverlay_, shardBarDecoration_,
      shardBarBGPanel_, dicePanel_;
  Handle<Animator> animator_;
  TemplateRef shardBarStrokeView_, shardReward_;
  SpriteRef dieSprite_, strokeLongSprite_, strokeShortSprite_;

  Handle<ChestViewNew> chest_;
  Subscription runToEnd_;
  int shards_ = 0;  // in the bar
  int total_ = 0;   // that fill it
  int flying_ = 0;  // that have not arrived
  int callsToShow_ = 0;
  bool isInFTUE_ = false;
  bool isFull_ = false;  // is shown so, until its die flies
};

}  // namespace Quorvel
