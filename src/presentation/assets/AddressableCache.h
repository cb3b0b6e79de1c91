#pragma once

#include <chrono>

#include "base/Clock.h"
#include "core/extension/DateTimeExtension.h"
#include "presentation/assets/AddressableManager.h"

namespace Quorvel {

// Keeps the bundles of items that have their time, as offers and events do: they are downloaded a day before,
// and cleared a day after. T tells its window as GetStartTimestamp() and GetEndTimestamp(), in UTC
// milliseconds; invalid ones are open ends.
template <class T>
class AddressableCache {
 public:
  static constexpr int CacheAddressablesTimeAfterDays = 1;

  explicit AddressableCache(AddressableManager& assets) : assets_(assets) {}
  virtual ~AddressableCache() = default;

  // None for an item without content of its own.
  virtual AddressableRef GetAddressable(const T& item) const = 0;
  virtual AddressableRefs GetAllAddressable(const T& item) const { return {GetAddressable(item)}; }

  bool IsCached(const BaseAddressable& reference) const {
    const auto found = cachedAssets_->find(reference.Address());
    return found != cachedAssets_->end() && found->second;
  }
  // Asks, and says what is known so far: ask again later.
  bool Cache(const AddressableRef& reference) {
    const bool isCached = IsCached(*reference);
    assets_.AreAllBundlesCached(
        {reference}, [known = cachedAssets_, address = reference->Address()](std::optional<bool> answer) {
          (*known)[address] = answer.value_or(false);
        });
    return isCached || IsCached(*reference);
  }

  // All configured items, and those that run now.
  void Prepare(const std::vector<std::shared_ptr<const T>>& items,
               const std::vector<std::shared_ptr<const T>>& active) {
    AddressableRefs wanted, unwanted;
    const auto add = [&](AddressableRefs& list, const T& item) {
      std::ranges::move(GetAllAddressable(item), std::back_inserter(list));
    };
    for (const std::shared_ptr<const T>& item : active) add(wanted, *item);
    for (const std::shared_ptr<const T>& item : items) add(IsNear(*item) ? wanted : unwanted, *item);
    wanted = WithoutDoubles(wanted);
    unwanted = WithoutDoubles(unwanted);
    std::erase_if(unwanted, [&](const AddressableRef& reference) {
      return std::ranges::any_of(wanted, [&](const AddressableRef& kept) { return *kept == *reference; });
    });
    for (const AddressableRef& reference : wanted) {
      if (!IsCached(*reference)) Cache(reference);  // so that the first who needs it knows
    }
    const auto cache = [&assets = assets_, wanted] {
      if (!wanted.empty()) assets.CacheBundles(wanted, AddressableManager::DefaultTimeout, true);
    };
    if (unwanted.empty()) {
      cache();
    } else {
      assets_.ClearCache(unwanted, cache);
    }
  }

  static bool IsNear(const T& item) {
    using namespace std::chrono;
    constexpr std::int64_t margin = milliseconds(days(CacheAddressablesTimeAfterDays)).count();
    const std::int64_t now = Clock::UtcNow(), start = item.GetStartTimestamp(), end = item.GetEndTimestamp();
    if (Extension::IsValidEpochMs(end) && end + margin <= now) return false;
    return !Extension::IsValidEpochMs(start) || start - margin < now;
  }

 private:
  AddressableManager& assets_;
  const std::shared_ptr<std::map<std::string, bool>> cachedAssets_ =
      std::make_shared<std::map<std::string, bool>>();
};

}  // namespace Quorvel
