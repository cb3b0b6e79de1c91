/*
 * Lists the stages for ENUM. InitializationAborted is 7 and Initialized 8, so a larger number
 * doesn't always mean more success.
 */
#include "core/types/InitializationState.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(InitializationState, Instantiating, Instantiated, Awakening, Awakened, Starting, Started, Initializing,
     InitializationAborted, Initialized, Prewarming, Prewarmed)

}  // namespace Quorvel
