#pragma once

#include <functional>

#include "core/types/CardPack.h"
#include "presentation/assets/BaseAddressable.h"

namespace Quorvel {

struct CollectablesSetting;

// The pictures of an album: one atlas for each set of art.
class EventAddressable : public BaseAddressable {
 public:
  static constexpr std::string_view BasePath = "Collectables";
  explicit EventAddressable(int eventIndex);

  int EventIndex() const { return eventIndex_; }
  std::string AtlasName() const { return Address() + "/CollectablesEventAtlas.spriteatlas"; }
  std::string GetMotiveSpriteAddress(int motiveIndex) const;

 private:
  int eventIndex_;
};

// Those of one of its themes.
class CollectableThemeAddressable : public BaseAddressable {
 public:
  CollectableThemeAddressable(const EventAddressable& event, int themeIndex);

  int ThemeIndex() const { return themeIndex_; }
  std::string IconSpriteAddress() const { return Named("LogoSmall"); }
  std::string LogoSpriteAddress() const { return Named("LogoBig"); }
  std::string PageSpriteAddress() const { return Named("PageDeco"); }
  std::string CardBackAddress() const { return Named("CardBack"); }
  std::string GetCardSpriteAddress(CollectablesModel::Rarity rarity) const;

 private:
  std::string Named(std::string_view picture) const;

  std::string atlas_;
  int themeIndex_;
};

// All pictures that a player's album shows; without one his own is meant. They stay until they are released.
namespace AlbumSprites {
std::vector<std::string> GetCollectableAddresses(const CollectablesSetting& album);
void PrewarmSpritesForCollectables(std::function<void()> onComplete,
                                   const CollectablesSetting* album = nullptr);
void ReleaseCollectablesSprites(const CollectablesSetting* album = nullptr);
}  // namespace AlbumSprites

}  // namespace Quorvel
