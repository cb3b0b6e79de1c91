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

}  // namespace Quorvel
