/*
 * Lists the stored fields of the reward timings for the engine's macros, and turns the piggy
 * bank's tap lengths from frames into seconds.
 */
#include "view/AnimationValuesProvider.h"

namespace Quorvel::View {

// These lists name the raw fields, not the getters, so values are given in frames: 30 here is read
// as 0.5 seconds. A renamed field must be renamed here too.
RECORD(RemainingCardsEffectAnimValues, interval, startToFade, fadingDuration, noGoldRestTimeout)
RECORD(GiftEffectAnimValues, timeToAchieveHorizontalFinalPosition, delayBetweenGiftsShow, delayForCollecting,
       delayBetweenGiftsCollect, collectAfterGoldDelay)
RECORD(ChestAnimValues, initialOpenWait, giftDelayFromChestOpening)
RECORD(DailyRewardAnimValues, durationOfHatAppear, delayUntilGiftShow, closingPopUpDelay,
       delayUntilAdGoldEffect, delayUntilHatDisappear, timeToMoveCollectButton)
RECORD(AdGoldAnimValues, adGoldMoveDestroyEffectDuration, delayBeforeMovingText, durationTextMoving)
RECORD(CollectablesOpenAnimValues, showMovementTime, collectMovementTime, delayBetweenShow,
       delayBetweenReveal, delayBetweenCollect, sortingOrderChangeRelativeDelay, rotationRelativeTime)
RECORD(PiggyAnimValues::GoldFlyDuration, tap, duration, delay)
RECORD(PiggyAnimValues::PiggyState, tapDurations, goldFlyDurations, rewardedGiftsPoint,
       goldParticlesStartPosition)
RECORD(PiggyAnimValues, full, normal, small)
DATA_ASSET(AnimationValuesProvider,
           FIELDS(remainingCardsEffect_, starChestGiftEffectAnimValues_, dailyRewardGiftEffectAnimValues_,
                  piggy_, starChest_, crownChest_, giftBox_, giftBoxBig_, giftBoxHuge_, dailyReward_,
                  adGoldEffect_, collectablesOpenEffectValues_, goldenParticlesEffectDelay_,
                  popUpCloseDelay_))

std::vector<float> PiggyAnimValues::PiggyState::TapSequenceDuration() const {
  // Builds a new list at each call, in the order of the taps; no taps give an empty list.
  std::vector<float> seconds;
  // The divisor is a float to keep fractions: 45 frames give 0.75, where whole numbers would give
  // 0.
  for (int frames : tapDurations) seconds.push_back(frames / 60.0f);
  return seconds;
}

}  // namespace Quorvel::View
