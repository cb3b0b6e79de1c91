#include "meta/collectables/AlbumAddressables.h"

#include "base/Contains.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/CollectablesSetting.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

EventAddressable::EventAddressable(int eventIndex)
    : BaseAddressable(fmt::format("{}/Event_{:04}", BasePath, eventIndex), false), eventIndex_(eventIndex) {}

std::string EventAddressable::GetMotiveSpriteAddress(int motiveIndex) const {
  return fmt::format("{}[Motive_{}]", AtlasName(), motiveIndex);
}

CollectableThemeAddressable::CollectableThemeAddressable(const EventAddressable& event, int themeIndex)
    : BaseAddressable(event.Address(), event.IsStreamingAssetsAddress()),
      atlas_(event.AtlasName()),
      themeIndex_(themeIndex) {}

std::string CollectableThemeAddressable::Named(std::string_view picture) const {
  return fmt::format("{}[{}_{}]", atlas_, picture, themeIndex_);
}
std::string CollectableThemeAddressable::GetCardSpriteAddress(CollectablesModel::Rarity rarity) const {
  return fmt::format("{}[Frame_{}_{}]", atlas_, static_cast<int>(rarity) + 1, themeIndex_);
}

std::vector<std::string> AlbumSprites::GetCollectableAddresses(const CollectablesSetting& album) {
  const EventAddressable event(album.EventMotivesId.Value());
  std::vector<std::string> addresses;
  std::vector<int> motives;
  for (int i = 0; i < album.Sets.Count(); ++i) {
    const CollectableThemeAddressable theme(event, i);
    addresses.insert(addresses.end(),
                     {theme.LogoSpriteAddress(), theme.IconSpriteAddress(), theme.PageSpriteAddress()});
    for (int rarity = 0; rarity <= static_cast<int>(CollectablesModel::Rarity::Legendary); ++rarity)
      addresses.push_back(theme.GetCardSpriteAddress(static_cast<CollectablesModel::Rarity>(rarity)));
    addresses.push_back(theme.CardBackAddress());
    const auto* set = album.Sets.Find(i);
    for (int j = 0; set && j < set->Cards.Count(); ++j) {
      const auto* card = album.FindCard(i, j);
      if (card && !Contains(motives, card->Motive.Value())) motives.push_back(card->Motive.Value());
    }
  }
  for (const int motive : motives) addresses.push_back(event.GetMotiveSpriteAddress(motive));
  return addresses;
}

void AlbumSprites::PrewarmSpritesForCollectables(std::function<void()> onComplete,
                                                 const CollectablesSetting* album) {
  const CollectablesSetting& shown = album ? *album : Album::Saved();
  if (shown.Sets.Count() == 0) return onComplete();
  AddressableManager& assets = Lookups::Assets();
  assets.PreWarmAssets<AtlasRef>(
      {EventAddressable(shown.EventMotivesId.Value()).AtlasName()},
      [&assets, sprites = GetCollectableAddresses(shown), onComplete = std::move(onComplete)](bool) {
        assets.PreWarmAssets<SpriteRef>(sprites, [onComplete](bool) { onComplete(); });
      });
}

void AlbumSprites::ReleaseCollectablesSprites(const CollectablesSetting* album) {
  const CollectablesSetting& shown = album ? *album : Album::Saved();
  if (shown.Sets.Count() == 0) return;
  std::vector<std::string> addresses = GetCollectableAddresses(shown);
  addresses.push_back(EventAddressable(shown.EventMotivesId.Value()).AtlasName());
  Lookups::Assets().ReleaseAssets(addresses);
}

}  // namespace Quorvel
