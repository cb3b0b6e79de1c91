#pragma once

#include "base/Color.h"
#include "core/types/RewardTypes.h"
#include "core/types/SpriteAsset.h"
#include "core/types/Tournaments.h"
#include "engine/render/Sprite.h"
#include "engine/template/Template.h"
#include "meta/events/SkinnedEventAddressable.h"

namespace Quorvel {

// The pictures of one weekly tournament, which are loaded while a popup shows them.
class TournamentAddressable : public SkinnedEventAddressable {
 public:
  static constexpr std::string_view BasePath = "Tournaments", BaseIconsPath = "TournamentsIcons";
  enum class Popups { Entry, Rankings, End };

  explicit TournamentAddressable(TournamentTypes type);
  static bool HasSkin(TournamentTypes type);  // the crown run has none
  // Finds out which skins are on the device. The first answer is always "not yet", so this comes long before
  // anybody needs one.
  static void AskForSkins();

  std::vector<std::string> AssetAddresses() const override;
  std::vector<std::string> AdditionalAddresses() const override { return {AddressIcons()}; }
  std::string AddressIcons() const;
  std::string AtlasAddress() const { return Address() + "/TournamentAtlas.spriteatlas"; }
  std::string HeaderAddress() const { return Picture("Header"); }
  std::string EndPanelAddress() const { return Picture("EndOfEventPanel"); }
  std::string EndFloorAddress() const { return Picture("EndOfEventFloor"); }
  std::string EntryArtAddress() const { return Picture("EntryArt"); }
  std::string BannerAddress() const { return Picture("Banner"); }
  std::string RankingDecoAddress() const { return Picture("RankingDeco"); }
  std::string GetLeagueAddress(LeagueType league) const;

  std::vector<std::string> GetAssetsFor(Popups popup) const;
  // Calls back in any case: a popup without its pictures is better than none.
  void Prewarm(Popups popup, std::function<void()> callback) const;
  void Release(Popups popup) const;
  using SkinnedEventAddressable::Prewarm, SkinnedEventAddressable::Release;

 private:
  std::string Picture(std::string_view name) const { return fmt::format("{}[{}]", AtlasAddress(), name); }
};

// Pictures and colours of tournaments and leagues that are always there.
class LeaguesAssetProvider : public DataAsset {
  COMPONENT_BODY(LeaguesAssetProvider)
 public:
  struct TournamentAssets {
    TournamentTypes type{};
    Color accentTextColor;
    ChestType chestType{};  // of the first place; those behind it have the next ones
    SpriteRef scoreIcon, popupPanel, rankingScrollFrame, rankingScrollBackground;
    Color rankingItemSelfBackground;
    SpriteAsset scoreAsset{};  // inside texts
  };
  struct LeagueAssets {
    LeagueType type{};
    SpriteRef icon;
    Color headerColor;
  };

  // The first one's for a type that has none of its own.
  const TournamentAssets& GetTournamentAsset(TournamentTypes type) const;
  const LeagueAssets& GetLeagueAsset(LeagueType type) const;
  // A large pile from what a level's entry costs on.
  SpriteRef GetGoldSprite(int goldValue) const;

 private:
  std::vector<TournamentAssets> tournaments_;
  std::vector<LeagueAssets> leagueBadgesSprites_;
  std::vector<SpriteRef> goldSprites_;  // the small pile first, the large one last
};

}  // namespace Quorvel
