#include "meta/events/SkinnedEventAddressable.h"

#include <set>

#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {
namespace {

// By address: skins of different kinds may share their name.
std::set<std::string> cached, prewarmed;
// A map button asks several times a second, also while a server fails.
std::map<std::string, double> nextFetch;

bool IsTimeToFetch(const std::string& address) {
  constexpr double pause = AddressableManager::DefaultTimeout;
  const double now = Engine::Current().UnscaledTime();
  double& next = nextFetch[address];
  if (now < next && next <= now + pause) return false;  // else it is of an earlier run
  next = now + pause;
  return true;
}

void Load(const std::string& address, const std::vector<std::string>& sprites) {
  if (prewarmed.contains(address)) return;
  Lookups::Assets().PreWarmAssets<SpriteRef>(sprites, [address](bool isLoaded) {
    if (isLoaded) prewarmed.insert(address);
  });
}

}  // namespace

bool SkinnedEventAddressable::IsKnownAsCached() const { return cached.contains(Address()); }
void SkinnedEventAddressable::ForgetWhatIsCached() {
  cached.clear();
  nextFetch.clear();
}

bool SkinnedEventAddressable::CacheBundle(bool cacheOtherwise, bool autoPrewarmWhenCached) const {
  if (IsKnownAsCached()) return true;
  AddressableRefs groups;
  for (const std::string& address : AdditionalAddresses())
    groups.push_back(std::make_shared<BaseAddressable>(address, IsStreamingAssetsAddress()));
  groups.push_back(std::make_shared<BaseAddressable>(Address(), IsStreamingAssetsAddress()));
  if (cacheOtherwise && IsTimeToFetch(Address()))
    Lookups::Assets().CacheBundles(groups, AddressableManager::DefaultTimeout, true);
  Lookups::Assets().AreAllBundlesCached(groups, [address = Address(), sprites = AssetAddresses(),
                                                 autoPrewarmWhenCached](std::optional<bool> areCached) {
    if (!areCached.value_or(false)) return;
    cached.insert(address);
    if (autoPrewarmWhenCached) Load(address, sprites);
  });
  return false;
}

void SkinnedEventAddressable::Prewarm() const { Load(Address(), AssetAddresses()); }

void SkinnedEventAddressable::Release() const {
  if (prewarmed.erase(Address()) > 0) Lookups::Assets().ReleaseAssets(AssetAddresses());
}
void SkinnedEventAddressable::OnAssetsReleased() { prewarmed.erase(Address()); }

}  // namespace Quorvel
