#pragma once

#include "core/types/Bundle.h"
#include "core/types/OfferType.h"
#include "framework/settings/JsonSetting.h"

namespace Quorvel {

// What the game must know of a purchase for money when it is paid, perhaps in another run of the program: the
// store only remembers that something was paid.
struct PurchaseContext {
  std::string flowId;  // new for each tap
  std::string storeId, productId, bundleId;
  std::vector<std::string> bonusBundleIds;
  std::string placement;
  std::optional<Bundle> sold;  // as the player was shown it; older purchases lack it
  // The gold that the player was shown: a factor chooses within a range, a value above 0 holds as it is.
  double goldFactor = 0;
  int goldValue = 0;
  int offerId = -1, offerVariantId = -1;  // -1 for none
  std::optional<OfferType> offerType;
  bool isPiggy = false;
  std::optional<int> boardCards, stockCards;  // of the level it was bought in
};

struct PurchasesSetting : Setting<> {
  static constexpr std::size_t MaxStoredIds = 30;
  using Setting::Setting;

  JsonSetting<std::vector<PurchaseContext>> Started{this, Sync::No, "started"};  // on this device
  // The latest transactions. They go with the game that has the goods: the store may still name them.
  JsonSetting<std::vector<std::string>> GrantedIds{this, Sync::Yes, "grantedIds"};
  // Also a game in which nothing was paid leaves what was started here.
  void SetFromJsonData(const Json* data) override {
    GrantedIds.SetFromJsonData(data ? data->Find("grantedIds") : nullptr);
  }

  void Start(PurchaseContext purchase);
  std::optional<PurchaseContext> Find(std::string_view storeId) const;  // the latest of that store product
  void Drop(std::string_view flowId);
  bool IsGranted(const std::string& transactionId) const;
  void MarkGranted(const std::string& transactionId);
};

}  // namespace Quorvel
