/*
 * Looks up frames, avatars and badges by their index in the asset's lists. The Has methods test an
 * id strictly, while the Get methods fall back to the nearest entry.
 */
#include "player/AvatarsProvider.h"

#include "framework/DataFramework.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

RECORD(AvatarsProvider::OrderedAvatar, groupName, groupId, sprite)
DATA_ASSET(AvatarsProvider,
           FIELDS(playerFBAvatar_, playerFrames_, leagueFrames_, ordererAvatars_, ordererBadges_))

namespace {

// The initializer is there for its side effect: it enters the addressable while static objects are
// set up.
const bool isEntered = AvatarsProviderAddressable::Enter<AvatarsProviderAddressable>();

template <class List>
bool Has(const List& pictures, int id) {
  return id >= 0 && id < static_cast<int>(pictures.size());
}

template <class List>
typename List::value_type Nearest(const List& pictures, int id) {
  if (pictures.empty()) return {};
  // With 10 pictures, id 12 shows index 9 and a negative id shows index 0.
  return pictures[static_cast<std::size_t>(std::clamp(id, 0, static_cast<int>(pictures.size()) - 1))];
}

}  // namespace

std::shared_ptr<const AvatarsProvider> AvatarsProvider::Current() {
  // The fallback asset is asked for only when the data framework exists; if it yields nothing, the
  // template is loaded instead.
  if (DataFramework::IsNotNull()) {
    if (auto asset = Lookups::Assets().GetFallbackAsset<AvatarsProviderAddressable>()) return asset;
  }
  return Engine::Current().System<TemplateSystem>().LoadData<AvatarsProvider>("AvatarsProvider");
}

bool AvatarsProvider::HasPlayerFrame(int frameId) const { return Has(playerFrames_, frameId); }
SpriteRef AvatarsProvider::GetPlayerFrame(int frameId) const { return Nearest(playerFrames_, frameId); }
SpriteRef AvatarsProvider::GetPlayerFrame(LeagueType league) const {
  return Nearest(leagueFrames_, static_cast<int>(league));
}

bool AvatarsProvider::HasPlayerAvatar(int avatarId) const {
  // The outside account's id is -1 and would fail the range test, so it is decided by the login.
  // GetPlayerAvatar also handles it first, or it would be clamped to index 0.
  if (avatarId != FacebookPlayerAvatarId) return Has(ordererAvatars_, avatarId);
  return Lookups::Player().IsLoggedInWith(ThirdPartyLoginTypes::Facebook);
}
SpriteRef AvatarsProvider::GetPlayerAvatar(int avatarId) const {
  return avatarId == FacebookPlayerAvatarId ? playerFBAvatar_ : Nearest(ordererAvatars_, avatarId).sprite;
}

bool AvatarsProvider::HasClubBadge(int badgeId) const { return Has(ordererBadges_, badgeId); }
SpriteRef AvatarsProvider::GetClubBadge(int badgeId) const { return Nearest(ordererBadges_, badgeId).sprite; }

std::vector<AvatarsProvider::Choice> AvatarsProvider::ByGroup(const std::vector<OrderedAvatar>& pictures) {
  std::vector<Choice> choices;
  for (const OrderedAvatar& picture : pictures) {
    // Ids are taken before sorting, so they remain list indexes. Groups 2, 1, 2 give the ids 1, 0,
    // 2, as the stable sort keeps the list order within a group.
    choices.push_back({static_cast<int>(choices.size()), picture.groupId, picture.sprite});
  }
  std::ranges::stable_sort(choices, {}, &Choice::GroupId);
  return choices;
}

}  // namespace Quorvel
