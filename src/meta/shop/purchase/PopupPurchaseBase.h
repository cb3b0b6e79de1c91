#pragma once

#include "level/GameState.h"
#include "meta/shop/purchase/Purchase.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

struct PurchaseBasePopupData : PopupBaseData {
  bool closeOnPurchase = false;
  std::optional<Level::GameState> gameState;  // of the level it opens in
};

// The base of every popup that sells something. From a tap until the purchase has ended the popup can't be
// closed and its controls are off; then it hears of the outcome once, if it is still there. The goods don't
// depend on it.
//
//   class PopupHelps : public PopupPurchaseBase {
//     std::string PurchaseReason() const override { return "HelpsPurchase"; }
//     void HandlePurchaseSuccess(const Bundle& bought) override { ... }   // shows it
//   };
//   BuyBundle(bundle, goldFactor);   // from a button
class PopupPurchaseBase : public PopupBase {
  COMPONENT_BODY(PopupPurchaseBase)
 public:
  static constexpr std::string_view ServerUnreachableTitleLocTag = "generic_server_unreachable_title",
                                    PurchaseFailLocTag = "shop_purchase_fail_header",
                                    PurchaseFailMessageLocTag = "shop_purchase_fail_message",
                                    TooFewDiamondsLocTag = "shop_purchase_tooFewDiamonds",
                                    OfferExpiredLocTag = "pu_offer_expired";
  using Bundles = std::vector<std::shared_ptr<const Bundle>>;

  void SetData(const PopupData& popupData) override;
  void OnFadedOut() override { pricesChanged_.End(); }
  void OnBuyButtonClicked();  // buys bundle_
  // A second tap changes nothing.
  void BuyBundle(std::shared_ptr<const Bundle> bundle, double goldFactor = 1,
                 const Bundles& bonusBundles = {});
  bool IsBuying() const { return buying_.IsHeld(); }

 protected:
  virtual std::string PurchaseReason() const = 0;
  // For what the store, analytics and the save need to know beside bundle, gold factor and reason.
  virtual void CompleteOrder(PurchaseOrder& /*order*/) const {}
  // Shows what it sells, and for how much, once more: one of them may be another now.
  virtual void Refresh() = 0;
  // The goods are in the wallet. Overrides play and show; HoldOpen keeps the popup meanwhile.
  virtual void HandlePurchaseSuccess(const Bundle& bought) = 0;
  // Overrides call this one: it tells the player. After `TooLate` the popup closes.
  virtual void HandlePurchaseFail(PurchaseEnd end);
  void OnFrame() override;

  const PurchaseBasePopupData* PurchaseData() const { return DataAs<PurchaseBasePopupData>(); }

  std::optional<DateTime> endPurchaseTime_;  // then it closes by itself
  std::shared_ptr<const Bundle> bundle_;

 private:
  static Routine Purchase(Handle<PopupPurchaseBase> self, PurchaseOrder order);
  Busy SwitchControlsOff();

  BusyFlag buying_;
  Subscription pricesChanged_;
};

}  // namespace Quorvel
