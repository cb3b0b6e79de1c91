#pragma once

#include "meta/offers/OfferData.h"
#include "meta/offers/OfferSetting.h"
#include "meta/triggers/BaseEventsManager.h"

namespace Quorvel {

struct OffersCache : AddressableCache<QuorvelOffer> {
  using AddressableCache::AddressableCache;
  AddressableRef GetAddressable(const QuorvelOffer& offer) const override;
  // All that it may wear: at its next start it may choose another.
  AddressableRefs GetAllAddressable(const QuorvelOffer& offer) const override;
};

// Which offers a player may get, and the popup of each. One that starts needs a free place; the highest
// number comes first, and of its variants a player keeps the one that he had.
class OffersManager : public BaseEventsManager<QuorvelOffer, OfferSetting, OffersCache> {
 public:
  OffersManager(int maxItems, TriggerManager& triggersManager, AddressableManager& assets)
      : BaseEventsManager(maxItems, triggersManager, assets) {}

  const std::vector<Config>& ItemsSource() const override;
  // Because the player asked for it. The action follows when the offer has gone, bought or not, and also when
  // it can't be shown.
  void ShowOffer(const Item& item, Placements placement, std::function<void()> afterAction = {},
                 bool forceShow = false);

 protected:
  OfferSetting& GetSettingInternal(const QuorvelOffer& offer) const override;
  bool HasSetting(const QuorvelOffer& offer) const override;
  bool ShouldCountForActive(const QuorvelOffer&) const override { return true; }
  AddressableRef GetAddressable(const QuorvelOffer& offer) const override {
    return cache_.GetAddressable(offer);
  }
  void ReleaseUnusedItemsAssets() override;
  Items MakeItemsAvailable(const TriggerTest& predicate, const Items& mustBeAlreadyActivated) override;
  bool CanMakeAvailable(const QuorvelOffer& offer, const OfferSetting& setting, int itemsActivated,
                        int limit) override;
  bool CanShowItemAdditionalCheck(const QuorvelOffer& offer) override;
  bool ProcessActivation(const Item& item, ShowPass& pass) override;
  CommandDelegate OnPreShowing(const AddressableRef& addressable, const PopupData& data) override;
  CommandDelegate ShowItemPopup(const Item& item, const PopupData& data, bool forceShow) override;

 private:
  static std::shared_ptr<OfferData> DataOf(const Item& item, Placements placement);
  Routine ShowWhenDue(Item item, PopupData data, bool forceShow);

  std::map<std::string, int> shownSkins_;  // by address: how many popups wear it
};

}  // namespace Quorvel
