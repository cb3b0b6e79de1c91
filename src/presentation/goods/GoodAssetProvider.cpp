#include "presentation/goods/GoodAssetProvider.h"

#include "core/Assert.h"

namespace Quorvel {
namespace {

const GoodAssetBase none;

template <class T>
const GoodAssetBase& FindIn(const std::vector<EnumAsset<T>>& assets, T value) {
  const auto found = std::ranges::find(assets, value, &EnumAsset<T>::type);
  Assert::IsTrue(found != assets.end(), [&] { return fmt::format("no pictures of {}", NameOf(value)); });
  return found == assets.end() ? none : *found;
}

template <class List, class Key>
SpriteRef SpriteIn(const List& list, Key key, SpriteRef List::value_type::* picture,
                   Key List::value_type::* type) {
  const auto found = std::ranges::find(list, key, type);
  return found == list.end() ? nullptr : (*found).*picture;
}

}  // namespace

ENUM(LuckyWheels::WheelAssets, Regular, Golden)
RECORD(BoardGoodAsset, asset1, shadow1, asset2, shadow2, asset3, shadow3)
RECORD(BattlePassAsset, rewardAsset, previewAsset)
RECORD(GoodAssetBase, asset, nonReflectedAsset, reflectionAsset, menuProgressMapAsset, offerAsset,
       luckyWheelAsset, castShadow, squaredAsset, offset, offsetReflection, boardAsset, battlePassAsset)
using GoodAsset = EnumAsset<GoodTypes>;
using ScoreAsset = EnumAsset<ScoreTypes>;
using CardPackAsset = EnumAsset<CollectablesModel::CardPack::Kind>;
using BoosterAsset = EnumAsset<Booster>;
using WheelAsset = EnumAsset<LuckyWheels::WheelAssets>;
RECORD_OF(GoodAsset, GoodAssetBase, type)
RECORD_OF(ScoreAsset, GoodAssetBase, type)
RECORD_OF(CardPackAsset, GoodAssetBase, type)
RECORD_OF(BoosterAsset, GoodAssetBase, type)
RECORD_OF(WheelAsset, GoodAssetBase, type)
RECORD(GoodAssetProvider::PackSprites, packKind, sprite, icon)
RECORD(GoodAssetProvider::RewardChestSprites, chestType, sprite)
DATA_ASSET(GoodAssetProvider,
           FIELDS(goodAssets_, scoreAssets_, cardPackAssets_, packSprites_, boosterSprites_,
                  shortRewardTransitionPrefab_, wheelAssets_, rewardChestSprites_))

void GoodAssetProvider::OnLoaded() {
  constexpr std::size_t kinds = static_cast<std::size_t>(Pack::Legendary) + 1;
  Assert::IsTrue(packSprites_.size() == kinds, [&] {
    return fmt::format("pictures of {} kinds of packs, not of {}", packSprites_.size(), kinds);
  });
  Assert::IsNotNull(shortRewardTransitionPrefab_, "shortRewardTransitionPrefab != null");
}

// The middle pair is for whatever is neither one nor many, 0 included.
SpritePair BoardGoodAsset::GetBoard(int amount) const {
  std::vector<SpritePair> pairs{{asset1, shadow1}, {asset2, shadow2}, {asset3, shadow3}};
  std::erase_if(pairs, [](const SpritePair& pair) { return !pair.first; });
  if (pairs.empty()) return {};
  const std::size_t wanted = amount == 1 ? 0 : amount < 4 ? 1 : 2;
  return pairs[std::min(wanted, pairs.size() - 1)];
}

SpritePair GoodAssetBase::GetBoard(int amount) const {
  const SpritePair pair = boardAsset.GetBoard(amount);
  return pair.first ? pair : SpritePair{asset, nullptr};
}

const GoodAssetBase& GoodAssetProvider::Find(const GoodKind& value) const {
  return std::visit(
      [this]<class T>(T kind) -> const GoodAssetBase& {
        if constexpr (std::is_same_v<T, std::monostate>) {
          return none;
        } else {
          return Find(kind);
        }
      },
      value);
}
const GoodAssetBase& GoodAssetProvider::Find(GoodTypes value) const { return FindIn(goodAssets_, value); }
const GoodAssetBase& GoodAssetProvider::Find(ScoreTypes value) const { return FindIn(scoreAssets_, value); }
const GoodAssetBase& GoodAssetProvider::Find(Pack value) const { return FindIn(cardPackAssets_, value); }
const GoodAssetBase& GoodAssetProvider::Find(Booster value) const { return FindIn(boosterSprites_, value); }
const GoodAssetBase& GoodAssetProvider::Find(LuckyWheels::WheelAssets value) const {
  return FindIn(wheelAssets_, value);
}

SpriteRef GoodAssetProvider::Checked(const SpriteRef& sprite, const char* what) {
  Assert::IsNotNull(sprite, what);
  return sprite;
}

const std::vector<SpriteRef>& GoodAssetProvider::Checked(const std::vector<SpriteRef>& sprites,
                                                         const char* what) {
  Assert::IsFalse(sprites.empty(), what);
  return sprites;
}

SpriteRef GoodAssetProvider::GetPackSprite(Pack packKind) const {
  return SpriteIn(packSprites_, packKind, &PackSprites::sprite, &PackSprites::packKind);
}
SpriteRef GoodAssetProvider::GetPackIcon(Pack packKind) const {
  return SpriteIn(packSprites_, packKind, &PackSprites::icon, &PackSprites::packKind);
}
SpriteRef GoodAssetProvider::GetewardChestSprite(ChestType chestType) const {
  return SpriteIn(rewardChestSprites_, chestType, &RewardChestSprites::sprite,
                  &RewardChestSprites::chestType);
}

}  // namespace Quorvel
