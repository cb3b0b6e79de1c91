#pragma once

namespace Quorvel {

// Why the shop opens.
enum class PopupShopReason {
  TopBarClicked,
  LevelEntryFee,
  CardDraw,
  Undo,
  Wildcard,
  ClubCreationFee,
  ClubUpdateFee,
  MissionChange,
  CollectablesBookGetStickers,
  MenuButton,
  BoardGame
};

// How a visit to the shop may end, and what it may offer.
struct ShopOptions {
  bool closeOnPurchase = false;
  bool allowAdProduct = false;  // free gold for an advertisement
};

}  // namespace Quorvel
