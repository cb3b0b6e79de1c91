#include "meta/triggers/BaseEventsManager.h"

#include "presentation/flow/WaitFor.h"

namespace Quorvel {

CommandDelegate PrewarmAssets(AddressableManager& assets, const AddressableRef& addressable) {
  const Answer<bool> isDone;
  assets.PreWarmAssets(AddressableRefs{addressable}, [isDone](bool isLoaded) { isDone.Give(isLoaded); });
  return WaitFor(isDone, AddressableManager::DefaultTimeout);
}

}  // namespace Quorvel
