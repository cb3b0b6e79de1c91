#pragma once

#include "core/Assert.h"
#include "meta/triggers/TriggeredItems.h"
#include "presentation/assets/AddressableCache.h"
#include "presentation/popups/PopupBaseData.h"

namespace Quorvel {

class TriggerManager;

// Loads them from now on; the command waits until they are there, or can't be had.
CommandDelegate PrewarmAssets(AddressableManager& assets, const AddressableRef& addressable);
// Until no other popup is open, unless it is forced. Dropped when the player has gone to another screen by
// then: what belongs to the map doesn't open in a level.
CommandDelegate WhenPlayerIsFree(bool isForced, CommandDelegate popup);

// What quests and offers share: which of the configured items become available and in which order, how many
// run at once, and which show at a given moment. The managers of the two kinds add what is theirs.
template <std::derived_from<TriggerConfigurable> TConfig, std::derived_from<TriggerItemSetting> TSetting,
          std::derived_from<AddressableCache<TConfig>> TCache>
class BaseEventsManager : public ITriggeredItems {
 public:
  using Config = std::shared_ptr<const TConfig>;
  using Item = std::pair<Config, TSetting*>;
  using Items = std::vector<Item>;

  // All that are configured.
  virtual const std::vector<Config>& ItemsSource() const = 0;

  TSetting& GetSetting(const TConfig& item) const {
    TSetting& setting = GetSettingInternal(item);
    if (!setting.IsAssigned()) setting.Assign(item);
    return setting;
  }

  // Those that run now, in the order of the configuration.
  Items GetActive() const {
    Items active;
    for (const Config& item : ItemsSource()) {
      if (!HasSetting(*item)) continue;
      TSetting& setting = GetSetting(*item);
      if (setting.IsActive(*item) && item->IsValid()) active.emplace_back(item, &setting);
    }
    return active;
  }

  // In the order in which they show. Of those that run no more than there is room for.
  Items GetActiveOrAvailable() const {
    Items found;
    int active = 0;
    for (const Config& item : InOrder()) {
      if (!HasSetting(*item)) continue;
      TSetting& setting = GetSetting(*item);
      const bool isActive = setting.IsActive(*item);
      if (isActive ? active >= maxItems_ : !setting.IsAvailable()) continue;
      if (isActive && ShouldCountForActive(*item)) ++active;
      found.emplace_back(item, &setting);
    }
    return found;
  }

  void EndItems() {
    for (const Config& item : std::vector(ItemsSource())) {
      if (HasSetting(*item)) GetSetting(*item).DeactivateIfPossible(*item, false, {}, ItemEndReason::Expired);
    }
    ReleaseUnusedItemsAssets();
  }

  TriggerItems UpdateAvailableItems(const TriggerTest& predicate,
                                    const TriggerItems& mustBeAlreadyActivated) override {
    if (ItemsSource().empty()) return {};
    cache_.Prepare(ItemsSource(), Available());
    EndItems();
    if (!predicate) return {};
    const Items made = MakeItemsAvailable(predicate, OfThisKind(mustBeAlreadyActivated));
    return {made.begin(), made.end()};
  }

  void TryActivate(const TriggerItems& activatedItems, const ShowMoment& moment,
                   const TriggerItems& itemsToSkip, CommandList& itemsCommands) override {
    const Items activated = OfThisKind(activatedItems), skipped = OfThisKind(itemsToSkip);
    const auto isAmong = [](const Items& items, const Item& item) {
      return std::ranges::any_of(items,
                                 [&](const Item& other) { return other.first->Key() == item.first->Key(); });
    };
    Items candidates = GetActiveOrAvailable();
    std::erase_if(candidates, [&](const Item& item) {
      return isAmong(activated, item) || (isAmong(skipped, item) && item.second->IsActive(*item.first));
    });
    const int active = static_cast<int>(std::ranges::count_if(candidates, [&](const Item& item) {
      return item.second->IsActive(*item.first) && ShouldCountForActive(*item.first);
    }));

    Items toShow;
    for (const Item& item : activated) {
      if (CanShowItem(item, moment)) toShow.push_back(item);
    }
    for (const Item& item : candidates) {
      if (CanShowItem(item, moment) && AllowsPlacement(*item.first, moment) &&
          item.second->CanShowPopup(*item.first, moment.Placement))
        toShow.push_back(item);
    }
    ShowPass pass{.Moment = moment, .Commands = itemsCommands, .MaxToStart = std::max(maxItems_ - active, 0)};
    for (const Item& item : toShow) {
      if (ProcessActivation(item, pass)) pass.JustActivated.push_back(item.first);
    }
  }

  void GetDynamicAddressesToStay(std::set<std::string>& addresses) override {
    for (const Config& item : Available()) {
      if (const AddressableRef skin = GetAddressable(*item)) {
        for (std::string& address : skin->AssetAddresses()) addresses.insert(std::move(address));
      }
    }
  }

  void CacheActive() override {
    for (const auto& [item, setting] : GetActive()) {
      const AddressableRef skin = GetAddressable(*item);
      if (skin && !cache_.IsCached(*skin)) cache_.Cache(skin);
    }
  }

  // Shows its popup, once the pictures are there, and waits until it has closed. They are asked for at once.
  // An item without pictures shows nothing.
  CommandDelegate ShowPopup(const Item& item, const PopupData& data, bool forceShow) {
    CommandList steps{Commands::Do([item] { item.second->UpdateReminderTime(*item.first); })};
    if (const AddressableRef skin = GetAddressable(*item.first)) {
      steps.push_back(PrewarmAssets(assets_, skin));
      steps.push_back(OnPreShowing(skin, data));
      steps.push_back(WhenPlayerIsFree(forceShow, ShowItemPopup(item, data, forceShow)));
    }
    return Commands::Sequence(std::move(steps));
  }

 protected:
  BaseEventsManager(int maxItems, TriggerManager& triggersManager, AddressableManager& assets)
      : cache_(assets), assets_(assets), triggersManager_(triggersManager), maxItems_(maxItems) {
    Assert::IsTrue(maxItems > 0, "maxItems > 0");
  }

  // One go through the items that may show at a moment.
  struct ShowPass {
    const ShowMoment& Moment;
    CommandList& Commands;  // of all kinds of items
    int MaxToStart = 0, Started = 0;
    std::vector<Config> JustActivated;
  };

  virtual TSetting& GetSettingInternal(const TConfig& item) const = 0;
  virtual bool HasSetting(const TConfig& item) const = 0;
  virtual bool ShouldCountForActive(const TConfig& item) const = 0;  // takes one of the places
  virtual AddressableRef GetAddressable(const TConfig& item) const = 0;
  virtual void ReleaseUnusedItemsAssets() = 0;
  // Finds out how much room there is, and calls MakeAvailable.
  virtual Items MakeItemsAvailable(const TriggerTest& predicate, const Items& mustBeAlreadyActivated) = 0;
  // Asked last. So many were made available in this pass, of so many that may.
  virtual bool CanMakeAvailable(const TConfig& item, const TSetting& setting, int itemsActivated,
                                int limit) = 0;
  virtual bool CanShowItemAdditionalCheck(const TConfig&) { return true; }
  // Appends the commands of an item that may show, and counts it when it starts by that and takes a place.
  // Whether there is anything to show.
  virtual bool ProcessActivation(const Item& item, ShowPass& pass) = 0;
  virtual CommandDelegate OnPreShowing(const AddressableRef&, const PopupData&) { return Commands::None(); }
  virtual CommandDelegate ShowItemPopup(const Item& item, const PopupData& data, bool forceShow) = 0;

  // Highest number first, and of its variants the first that qualifies. Items that don't count need no room.
  Items MakeAvailable(int limit, const TriggerTest& predicate,
                      const std::function<bool(const TConfig&)>& counts = {}) {
    Items made;
    std::set<int> numericIds;
    int itemsActivated = 0;
    for (const Config& item : InOrder()) {
      const bool needsRoom = !counts || counts(*item);
      if (needsRoom && itemsActivated >= limit) continue;
      if (numericIds.contains(item->numericId) || !item->triggers || !predicate(*item->triggers)) continue;
      TSetting& setting = GetSetting(*item);
      if (setting.IsActive(*item) || setting.IsAvailable()) continue;
      if (!item->IsValid() || !item->FitsSegmentation(true)) continue;
      if (item->triggers->onlyNonPayers.value_or(false) && IsPayer()) continue;
      if (!CanMakeAvailable(*item, setting, itemsActivated, limit)) continue;
      numericIds.insert(item->numericId);
      made.emplace_back(item, &setting);
      setting.MakeAvailable(*item);
      if (needsRoom) ++itemsActivated;
    }
    return made;
  }

  // A player keeps the variant that he had first.
  bool HadAnotherVariant(const TConfig& item) const {
    return std::ranges::any_of(ItemsSource(), [&](const Config& other) {
      return other->numericId == item.numericId && other->variantId != item.variantId && HasSetting(*other) &&
             GetSettingInternal(*other).ActivatedBefore();
    });
  }

  AddressableManager& Assets() const { return assets_; }
  TriggerManager& Triggers() const { return triggersManager_; }
  int MaxItems() const { return maxItems_; }

  TCache cache_;

 private:
  std::vector<Config> InOrder() const {
    std::vector<Config> items = ItemsSource();
    std::ranges::stable_sort(items, std::ranges::greater(),
                             [](const Config& item) { return std::pair(item->numericId, item->variantId); });
    return items;
  }
  std::vector<Config> Available() const {
    std::vector<Config> available;
    std::ranges::copy_if(ItemsSource(), std::back_inserter(available), [this](const Config& item) {
      return HasSetting(*item) && GetSettingInternal(*item).IsAvailable();
    });
    return available;
  }
  static Items OfThisKind(const TriggerItems& items) {
    Items found;
    for (const auto& [item, setting] : items) {
      if (auto config = std::dynamic_pointer_cast<const TConfig>(item))
        found.emplace_back(std::move(config), static_cast<TSetting*>(setting));
    }
    return found;
  }
  bool CanShowItem(const Item& item, const ShowMoment& moment) {
    const auto& [config, setting] = item;
    return !(setting->IsActive(*config) && !setting->CanShowReminder(moment.Placement)) &&
           CanShowItemAdditionalCheck(*config) && AllowsReminder(*config, *setting, moment);
  }

  AddressableManager& assets_;
  TriggerManager& triggersManager_;
  int maxItems_;
};

}  // namespace Quorvel
