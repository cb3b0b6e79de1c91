#pragma once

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

// The timings of rewards, for all that celebrate them.
class AnimationValuesProvider : public DataAsset {
  COMPONENT_BODY(AnimationValuesProvider)
 public:
  const RemainingCardsEffectAnimValues& RemainingCardsEffectValues() const { return remainingCardsEffect_; }
  const GiftEffectAnimValues& StarChestGiftEffectValues() const { return starChestGiftEffectAnimValues_; }
  const ChestAnimValues& StarChestValues() const { return starChest_; }
  const ChestAnimValues& CrownChestValues() const { return crownChest_; }
  const ChestAnimValues& GiftBoxValues() const { return giftBox_; }
  const ChestAnimValues& GiftBoxBigValues() const { return giftBoxBig_; }
  const ChestAnimValues& GiftBoxHigeValues() const { return giftBoxHuge_; }
  float GoldenParticlesEffectDelay() const { return goldenParticlesEffectDelay_ / 60.0f; }
  float PopUpCloseDelay() const { return popUpCloseDelay_ / 60.0f; }

 private:
  RemainingCardsEffectAnimValues remainingCardsEffect_;
  GiftEffectAnimValues starChestGiftEffectAnimValues_;
  ChestAnimValues starChest_, crownChest_, giftBox_, giftBoxBig_, giftBoxHuge_;
  int goldenParticlesEffectDelay_ = 0, popUpCloseDelay_ = 0;
};

}  // namespace Quorvel::View
