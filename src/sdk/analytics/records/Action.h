#pragma once

namespace kl::analytics::event {

// How a player's goods changed. The numbers are sent.
enum class Action {
  BuyWithIAP,
  BuyWithGameCurrency,
  Bonus,
  AdsBonus,
  SocialGift,
  Trade,
  Use,
  Update,
  Sell,
  Activate,
  Deactivate,
  NoChange,
  BuyWithExternalPurchase
};

}  // namespace kl::analytics::event
