#pragma once

#include "core/types/GoodKind.h"
#include "engine/render/Sprite.h"
#include "engine/template/Template.h"
#include "model/GameTypes.h"

namespace Quorvel {

using SpritePair = std::pair<SpriteRef, SpriteRef>;

// Pictures on a board's tiles, for growing amounts, each with its shadow.
struct BoardGoodAsset {
  SpriteRef asset1, shadow1, asset2, shadow2, asset3, shadow3;
  SpritePair GetBoard(int amount) const;  // none where no picture is set
};
struct BattlePassAsset {
  SpriteRef rewardAsset, previewAsset;
};

// Every picture of one good.
struct GoodAssetBase {
  SpriteRef asset, nonReflectedAsset, reflectionAsset, menuProgressMapAsset, offerAsset;
  std::vector<SpriteRef> luckyWheelAsset;
  SpriteRef castShadow, squaredAsset;
  glm::vec3 offset{0}, offsetReflection{0};
  BoardGoodAsset boardAsset;
  BattlePassAsset battlePassAsset;
  SpritePair GetBoard(int amount) const;  // the main picture for a good that no board shows
};
template <class T>
struct EnumAsset : GoodAssetBase {
  T type{};
};

// The pictures of all goods, scores, packs, boosters and wheels, for every screen that shows one.
class GoodAssetProvider : public DataAsset {
  COMPONENT_BODY(GoodAssetProvider)
 public:
  using Pack = CollectablesModel::CardPack::Kind;
  struct PackSprites {
    Pack packKind = Pack::Basic;
    SpriteRef sprite, icon;
  };
  struct RewardChestSprites {
    ChestType chestType = ChestType::None;
    SpriteRef sprite;
  };

  // T is GoodKind, one of its kinds, or Booster. What lacks a picture is reported.
  template <class T>
  SpriteRef GetGoodSprite(T value) const {
    return Checked(Find(value).asset, "asset");
  }
  template <class T>
  SpriteRef GetMenuGoodSprite(T value) const {
    return Checked(Find(value).menuProgressMapAsset, "menuProgressMapAsset");
  }
  template <class T>
  SpriteRef GetOfferSprite(T value) const {
    return Checked(Find(value).offerAsset, "offerAsset");
  }
  // Gold is pictured by its worth in dollars, as its amount differs between players: a coin (0), a few (1) or
  // a heap (2).
  static constexpr std::size_t GoldSizeOf(double dollars) {
    return dollars < 0.025 ? 0 : dollars < 0.55 ? 1 : 2;
  }
  template <class T>
  const std::vector<SpriteRef>& GetLuckyWheelSprites(T value) const {
    return Checked(Find(value).luckyWheelAsset, "luckyWheelAsset");
  }
  template <class T>
  SpritePair GetSeparatedGoodSprites(T value) const {
    const GoodAssetBase& good = Find(value);
    return {Checked(good.nonReflectedAsset, "nonReflectedAsset"),
            Checked(good.reflectionAsset, "reflectionAsset")};
  }
  template <class T>
  SpriteRef GetCastShadowSprite(T value) const {
    return Find(value).castShadow;
  }
  template <class T>
  SpriteRef GetGoodSquareSprite(T value) const {
    return Find(value).squaredAsset;
  }
  template <class T>
  glm::vec3 GetGoodOffset(T value) const {
    return Find(value).offset;
  }
  template <class T>
  glm::vec3 GetReflectionOffset(T value) const {
    return Find(value).offsetReflection;
  }
  template <class T>
  SpriteRef GetBattlePassRewardAssets(T value) const {
    return Find(value).battlePassAsset.rewardAsset;
  }
  template <class T>
  SpriteRef GetBattlePassRewardPreviewAssets(T value) const {
    return Find(value).battlePassAsset.previewAsset;
  }
  template <class T>
  SpritePair GetBoardGameAssets(T value, int amount) const {
    return Find(value).GetBoard(amount);
  }
  SpriteRef GetPackSquaredSprite(Pack kind) const { return Find(kind).squaredAsset; }

  SpriteRef GetPackSprite(Pack packKind) const;
  SpriteRef GetPackIcon(Pack packKind) const;
  SpriteRef GetewardChestSprite(ChestType chestType) const;
  const TemplateRef& GetShortRewardTransitionPrefab() const { return shortRewardTransitionPrefab_; }

 private:
  void OnLoaded() override;
  const GoodAssetBase& Find(const GoodKind& value) const;
  const GoodAssetBase& Find(GoodTypes value) const;
  const GoodAssetBase& Find(ScoreTypes value) const;
  const GoodAssetBase& Find(Pack value) const;
  const GoodAssetBase& Find(Booster value) const;
  const GoodAssetBase& Find(LuckyWheels::WheelAssets value) const;
  static SpriteRef Checked(const SpriteRef& sprite, const char* what);
  static const std::vector<SpriteRef>& Checked(const std::vector<SpriteRef>& sprites, const char* what);

  std::vector<EnumAsset<GoodTypes>> goodAssets_;
  std::vector<EnumAsset<ScoreTypes>> scoreAssets_;
  std::vector<EnumAsset<Pack>> cardPackAssets_;
  std::vector<PackSprites> packSprites_;
  std::vector<EnumAsset<Booster>> boosterSprites_;
  TemplateRef shortRewardTransitionPrefab_;
  std::vector<EnumAsset<LuckyWheels::WheelAssets>> wheelAssets_;
  std::vector<RewardChestSprites> rewardChestSprites_;
};

}  // namespace Quorvel
