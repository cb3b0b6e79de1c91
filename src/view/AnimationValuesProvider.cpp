#include "view/AnimationValuesProvider.h"

namespace Quorvel::View {

RECORD(RemainingCardsEffectAnimValues, interval, startToFade, fadingDuration, noGoldRestTimeout)
RECORD(GiftEffectAnimValues, timeToAchieveHorizontalFinalPosition, delayBetweenGiftsShow, delayForCollecting,
       delayBetweenGiftsCollect, collectAfterGoldDelay)
RECORD(ChestAnimValues, initialOpenWait, giftDelayFromChestOpening)
DATA_ASSET(AnimationValuesProvider,
           FIELDS(remainingCardsEffect_, starChestGiftEffectAnimValues_, starChest_, crownChest_, giftBox_,
                  giftBoxBig_, giftBoxHuge_, goldenParticlesEffectDelay_, popUpCloseDelay_))

}  // namespace Quorvel::View
