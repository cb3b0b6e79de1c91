/*
 * Lists for RECORD the fields of the configured album and of what holds for a while.
 */
#include "core/types/Collectables.h"

#include "base/Types.h"

namespace Quorvel {

// The first three fields are inherited from CollectablesModel::BaseSet; they stand here because
// that base has no list of its own.
RECORD(CollectablesSet, id, name, cards, goldRewardMultiplier, completionReward)
RECORD(Collectables, id, startDate, endDate, eventMotivesId, recycleTargetStars, goldRewardMultiplier,
       probabilities, overallRewardPacks, sets, overallCompletionReward, eventEndReward)
RECORD(CollectablesLive::End, albumId, kindDollarReward, goldRewardMultiplier, setBundleRewards)
RECORD(CollectablesLive, end, stickerPacks)

}  // namespace Quorvel
