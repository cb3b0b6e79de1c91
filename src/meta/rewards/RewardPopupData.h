#pragma once

#include "core/types/AdTypes.h"
#include "core/types/Bundle.h"
#include "core/types/RewardTypes.h"
#include "engine/render/Sprite.h"
#include "presentation/flow/Busy.h"
#include "presentation/popups/PopupBaseData.h"

// What the popups of received goods show. The wallet holds all of it already: they never credit anything.
namespace Quorvel {

struct GoldData : PopupBaseData {
  int amount = 0;
  std::string header;          // blank is the usual one
  std::shared_ptr<Busy> held;  // other counters show the gold when this ends: once it has landed
};

struct GoodsReceivedData : PopupBaseData {
  std::string headerText, messageText;
  OrderedMap<GoodTypes, int> goods;
  // For the chest only.
  OrderedMap<int, int> wheelReward;
  OrderedMap<CollectablesModel::CardPack::Kind, int> cardPacks;
  bool wasBoughtInShop = false;
};

struct ChestRecievedGoodsData : GoodsReceivedData {
  ChestType chest = ChestType::Generic;
  bool heldGoods = false;
  int clubChestTier = 0;
  std::optional<float> chestScale;
  bool showFadedBackground = false;
  bool fastCollect = false;
  std::optional<RewardedPlacement> rewardedPlacement;
};

struct GoodsReceivedPushData : PopupBaseData {
  std::string pushText;
  std::pair<GoodTypes, int> pushGood;
};

struct PopupBundleData : PopupBaseData {
  std::optional<Bundle> bundle;
  SpriteRef backgroundReward, backgroundNoReward;  // the latter may be missing
  std::string rewardText;
  std::optional<ChestType> chestType;  // with one, the goods come out of it
};

}  // namespace Quorvel
