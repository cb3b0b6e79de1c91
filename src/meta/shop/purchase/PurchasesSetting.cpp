/*
 * Keeps two lists, oldest first and at most 30 long: purchases started on this device, and
 * transactions already granted. Find leads from a store product back to the tap behind it;
 * IsGranted tells whether a transaction was credited before.
 */
#include "meta/shop/purchase/PurchasesSetting.h"

#include "base/Contains.h"
#include "framework/settings/SettingPart.h"

namespace Quorvel {

RECORD(PurchaseContext, flowId, storeId, productId, bundleId, bonusBundleIds, sold, placement, goldFactor,
       goldValue, offerId, offerVariantId, offerType, isPiggy, boardCards, stockCards)
SETTING_PART(PurchasesSetting)

void PurchasesSetting::Start(PurchaseContext purchase) {
  auto started = Started.ParsedValue();
  started.push_back(std::move(purchase));
  // The 31st purchase pushes out the first, which Find then no longer knows.
  if (started.size() > MaxStoredIds) started.erase(started.begin());
  Started.SetParsedValue(std::move(started));
}

std::optional<PurchaseContext> PurchasesSetting::Find(std::string_view storeId) const {
  const auto& started = Started.ParsedValue();
  const auto isIt = [&](const PurchaseContext& one) { return one.storeId == storeId; };
  // Searched from the back: after two taps on one product, the second is found.
  const auto found = std::find_if(started.rbegin(), started.rend(), isIt);
  return found == started.rend() ? std::nullopt : std::optional(*found);
}

void PurchasesSetting::Drop(std::string_view flowId) {
  auto started = Started.ParsedValue();
  if (std::erase_if(started, [&](const auto& one) { return one.flowId == flowId; }) > 0)
    Started.SetParsedValue(std::move(started));
}

bool PurchasesSetting::IsGranted(const std::string& transactionId) const {
  const auto& ids = GrantedIds.ParsedValue();
  return Contains(ids, transactionId);
}

void PurchasesSetting::MarkGranted(const std::string& transactionId) {
  auto ids = GrantedIds.ParsedValue();
  // Doesn't look for duplicates; an id marked twice takes two of the 30 places.
  ids.push_back(transactionId);
  if (ids.size() > MaxStoredIds) ids.erase(ids.begin());
  GrantedIds.SetParsedValue(std::move(ids));
}

}  // namespace Quorvel
