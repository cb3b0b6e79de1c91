#include "meta/tournaments/TournamentAssets.h"

#include "base/Text.h"
#include "commands/CommandBehaviour.h"
#include "core/Assert.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

RECORD(LeaguesAssetProvider::TournamentAssets, type, accentTextColor, chestType, scoreIcon, popupPanel,
       rankingScrollFrame, rankingScrollBackground, rankingItemSelfBackground, scoreAsset)
RECORD(LeaguesAssetProvider::LeagueAssets, type, icon, headerColor)
DATA_ASSET(LeaguesAssetProvider, FIELDS(tournaments_, leagueBadgesSprites_, goldSprites_))

namespace {

std::string_view SkinOf(TournamentTypes type) {
  if (type == TournamentTypes::UserWeeklyFlowerFestival) return "FlowerFestival";
  return type == TournamentTypes::UserWeeklyReachForTheStars ? "ReachForTheStars" : "";
}

template <class Assets, class Type>
const Assets& Find(const std::vector<Assets>& all, Type type) {
  static const Assets none;
  const auto found = std::ranges::find(all, type, &Assets::type);
  Assert::IsTrue(found != all.end(), "assets of a tournament or league");
  return found != all.end() ? *found : all.empty() ? none : all.front();
}

}  // namespace

TournamentAddressable::TournamentAddressable(TournamentTypes type)
    : SkinnedEventAddressable(std::string(SkinOf(type)), std::string(BasePath), false) {}

bool TournamentAddressable::HasSkin(TournamentTypes type) { return !SkinOf(type).empty(); }

void TournamentAddressable::AskForSkins() {
  const auto ask = [] {
    using enum TournamentTypes;
    for (const TournamentTypes type : {UserWeeklyFlowerFestival, UserWeeklyReachForTheStars})
      TournamentAddressable(type).CacheBundle(false, false);
  };
  SolitaireAddressableManager& assets = Lookups::Assets();
  const auto isEarly = [&assets] { return !assets.IsInitialized(); };  // then no skin is known
  Commands::RunOn(Commands::Sequence(Commands::WaitWhile(isEarly), Commands::Do(ask)), assets);
}

std::string TournamentAddressable::AddressIcons() const {
  return LowerCase(fmt::format("{}/{}", BaseIconsPath, EventSkin()));
}

std::string TournamentAddressable::GetLeagueAddress(LeagueType league) const {
  return fmt::format("{}/League_{}.png", AddressIcons(), NameOf(league));
}

std::vector<std::string> TournamentAddressable::AssetAddresses() const {
  using enum LeagueType;
  std::vector<std::string> addresses;
  for (const LeagueType league : {Wooden, Bronze, Silver, Golden, Platinum})
    addresses.push_back(GetLeagueAddress(league));
  for (std::string address : {HeaderAddress(), EndPanelAddress(), EndFloorAddress(), EntryArtAddress(),
                              BannerAddress(), RankingDecoAddress()})
    addresses.push_back(std::move(address));
  return addresses;
}

std::vector<std::string> TournamentAddressable::GetAssetsFor(Popups popup) const {
  switch (popup) {
    case Popups::Entry:
      return {HeaderAddress(), EntryArtAddress()};
    case Popups::Rankings:
      return {HeaderAddress(), BannerAddress(), RankingDecoAddress()};
    case Popups::End:
      return {HeaderAddress(), EndPanelAddress(), EndFloorAddress()};
  }
  return {HeaderAddress()};
}

void TournamentAddressable::Prewarm(Popups popup, std::function<void()> callback) const {
  if (DataFramework::IsNull()) return callback();
  SolitaireAddressableManager& assets = Lookups::Assets();
  assets.PreWarmAssets<AtlasRef>({AtlasAddress()}, [sprites = GetAssetsFor(popup), callback](bool isThere) {
    if (!isThere || DataFramework::IsNull()) return callback();
    Lookups::Assets().PreWarmAssets<SpriteRef>(sprites, [callback](bool) { callback(); });
  });
}

void TournamentAddressable::Release(Popups popup) const {
  if (DataFramework::IsNull()) return;
  std::vector<std::string> addresses = GetAssetsFor(popup);
  addresses.push_back(AtlasAddress());
  Lookups::Assets().ReleaseAssets(addresses);
}

const LeaguesAssetProvider::TournamentAssets& LeaguesAssetProvider::GetTournamentAsset(
    TournamentTypes type) const {
  return Find(tournaments_, type);
}
const LeaguesAssetProvider::LeagueAssets& LeaguesAssetProvider::GetLeagueAsset(LeagueType type) const {
  return Find(leagueBadgesSprites_, type);
}

SpriteRef LeaguesAssetProvider::GetGoldSprite(int goldValue) const {
  if (goldSprites_.empty()) return nullptr;
  const int cost = Lookups::Configuration()->GetCurrentGoldCosts();
  return cost > 0 && goldValue >= cost ? goldSprites_.back() : goldSprites_.front();
}

}  // namespace Quorvel
