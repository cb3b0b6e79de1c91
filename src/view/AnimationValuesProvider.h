#pragma once

#include <tuple>
#include <vector>

#include "base/Vectors.h"
#include "engine/template/Template.h"

namespace Quorvel::View {

// Stored as frames, of which 60 make a second; read as seconds.
struct RemainingCardsEffectAnimValues {
  int interval = 0;  // between two cards
  int startToFade = 0;
  int fadingDuration = 0;
  int noGoldRestTimeout = 0;  // the rest when no gold is won

  float Interval() const { return interval / 60.0f; }
  float StartToFade() const { return startToFade / 60.0f; }
  float FadingDuration() const { return fadingDuration / 60.0f; }
  float NoGoldRestTimeout() const { return noGoldRestTimeout / 60.0f; }
};

// How gifts land, wait and leave, one after the other.
struct GiftEffectAnimValues {
  int timeToAchieveHorizontalFinalPosition = 0;
  int delayBetweenGiftsShow = 0;
  int delayForCollecting = 0;  // from the last landing until they can be collected
  int delayBetweenGiftsCollect = 0;
  int collectAfterGoldDelay = 0;  // gold takes longer than the others

  float TimeToAchieveHorizontalFinalPosition() const { return timeToAchieveHorizontalFinalPosition / 60.0f; }
  float DelayBetweenGiftsShow() const { return delayBetweenGiftsShow / 60.0f; }
  float DelayForCollecting() const { return delayForCollecting / 60.0f; }
  float DelayBetweenGiftsCollect() const { return delayBetweenGiftsCollect / 60.0f; }
  float CollectAfterGoldDelay() const { return collectAfterGoldDelay / 60.0f; }
};

struct ChestAnimValues {
  int initialOpenWait = 0;
  int giftDelayFromChestOpening = 0;

  float InitialOpenWait() const { return initialOpenWait / 60.0f; }
  float GiftDelayFromChestOpening() const { return giftDelayFromChestOpening / 60.0f; }
};

// The hat out of which the gifts of the day jump.
struct DailyRewardAnimValues {
  int durationOfHatAppear = 0;
  int delayUntilGiftShow = 0;
  int closingPopUpDelay = 0;
  int delayUntilAdGoldEffect = 0;
  int delayUntilHatDisappear = 0;
  int timeToMoveCollectButton = 0;

  float DurationOfHatAppear() const { return durationOfHatAppear / 60.0f; }
  float DelayUntilGiftShow() const { return delayUntilGiftShow / 60.0f; }
  float ClosingPopUpDelay() const { return closingPopUpDelay / 60.0f; }
  float DelayUntilAdGoldEffect() const { return delayUntilAdGoldEffect / 60.0f; }
  float DelayUntilHatDisappear() const { return delayUntilHatDisappear / 60.0f; }
  float TimeToMoveCollectButton() const { return timeToMoveCollectButton / 60.0f; }
};

// Gold for an ad, as it flies from the button to the gold already won.
struct AdGoldAnimValues {
  int adGoldMoveDestroyEffectDuration = 0;
  int delayBeforeMovingText = 0;
  int durationTextMoving = 0;

  float AdGoldGiftEffectDuration() const { return adGoldMoveDestroyEffectDuration / 60.0f; }
  float DelayBeforeMovingText() const { return delayBeforeMovingText / 60.0f; }
  float DurationTextMoving() const { return durationTextMoving / 60.0f; }
};

// Cards for the album, out of their pack and into it.
struct CollectablesOpenAnimValues {
  int showMovementTime = 0;
  int collectMovementTime = 0;
  int delayBetweenShow = 0;
  int delayBetweenReveal = 0;
  int delayBetweenCollect = 0;
  int sortingOrderChangeRelativeDelay = 0;
  int rotationRelativeTime = 0;  // 60: a card turns as long as it flies

  float ShowMovementTime() const { return showMovementTime / 60.0f; }
  float CollectMovementTime() const { return collectMovementTime / 60.0f; }
  float DelayBetweenShow() const { return delayBetweenShow / 60.0f; }
  float DelayBetweenReveal() const { return delayBetweenReveal / 60.0f; }
  float DelayBetweenCollect() const { return delayBetweenCollect / 60.0f; }
  float SortingOrderChangeRelativeDelay() const { return sortingOrderChangeRelativeDelay / 60.0f; }
  float RotationRelativeTime() const { return rotationRelativeTime / 60.0f; }
};

// The piggy bank gives its gold after one tap when it is small, after several when it is fuller.
struct PiggyAnimValues {
  struct GoldFlyDuration {
    int tap = 0, duration = 0, delay = 0;

    std::tuple<float, float, float> Get() const { return {tap / 60.0f, duration / 60.0f, delay / 60.0f}; }
  };

  struct PiggyState {
    std::vector<int> tapDurations;
    GoldFlyDuration goldFlyDurations;
    int rewardedGiftsPoint = 0;               // from the last tap until the gifts appear
    glm::vec3 goldParticlesStartPosition{0};  // no timing: where the gold comes out

    std::vector<float> TapSequenceDuration() const;
    std::tuple<float, float, float> GoldFlyDurations() const { return goldFlyDurations.Get(); }
    float RewardedGiftsPoint() const { return rewardedGiftsPoint / 60.0f; }
    const glm::vec3& GoldParticlesStartPosition() const { return goldParticlesStartPosition; }
  };

  PiggyState full, normal, small;

  const PiggyState& Full() const { return full; }
  const PiggyState& Normal() const { return normal; }
  const PiggyState& Small() const { return small; }
};

// The timings of rewards, for all that celebrate them.
class AnimationValuesProvider : public DataAsset {
  COMPONENT_BODY(AnimationValuesProvider)
 public:
  const RemainingCardsEffectAnimValues& RemainingCardsEffectValues() const { return remainingCardsEffect_; }
  const GiftEffectAnimValues& StarChestGiftEffectValues() const { return starChestGiftEffectAnimValues_; }
  const GiftEffectAnimValues& DailyRewardGiftEffectValues() const { return dailyRewardGiftEffectAnimValues_; }
  const PiggyAnimValues& Piggy() const { return piggy_; }
  const ChestAnimValues& StarChestValues() const { return starChest_; }
  const ChestAnimValues& CrownChestValues() const { return crownChest_; }
  const ChestAnimValues& GiftBoxValues() const { return giftBox_; }
  const ChestAnimValues& GiftBoxBigValues() const { return giftBoxBig_; }
  const ChestAnimValues& GiftBoxHigeValues() const { return giftBoxHuge_; }
  const DailyRewardAnimValues& DailyRewardValues() const { return dailyReward_; }
  const AdGoldAnimValues& AdGoldEffectValues() const { return adGoldEffect_; }
  const CollectablesOpenAnimValues& CollectablesOpenEffectValues() const {
    return collectablesOpenEffectValues_;
  }
  float GoldenParticlesEffectDelay() const { return goldenParticlesEffectDelay_ / 60.0f; }
  float PopUpCloseDelay() const { return popUpCloseDelay_ / 60.0f; }

 private:
  RemainingCardsEffectAnimValues remainingCardsEffect_;
  GiftEffectAnimValues starChestGiftEffectAnimValues_, dailyRewardGiftEffectAnimValues_;
  PiggyAnimValues piggy_;
  ChestAnimValues starChest_, crownChest_, giftBox_, giftBoxBig_, giftBoxHuge_;
  DailyRewardAnimValues dailyReward_;
  AdGoldAnimValues adGoldEffect_;
  CollectablesOpenAnimValues collectablesOpenEffectValues_;
  int goldenParticlesEffectDelay_ = 0, popUpCloseDelay_ = 0;
};

}  // namespace Quorvel::View
