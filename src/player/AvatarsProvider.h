#pragma once

#include <string>
#include <vector>

#include "core/types/Tournaments.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/template/Template.h"
#include "presentation/assets/FallbackAddressable.h"

namespace Quorvel {

// The pictures by which players and clubs are told apart. Profiles store their places in these lists: add new
// ones at the end. An id from a newer version shows the nearest one there is.
class AvatarsProvider : public DataAsset {
  COMPONENT_BODY(AvatarsProvider)
 public:
  static constexpr int FacebookPlayerAvatarId = -1;  // the picture of the player's outside account

  struct OrderedAvatar {
    std::string groupName;
    int groupId = 0;  // shown together, in this order
    SpriteRef sprite;
  };
  struct Choice {
    int Id, GroupId;
    SpriteRef Sprite;
  };

  // The newest copy of the table; none only when the built-in one is missing.
  static std::shared_ptr<const AvatarsProvider> Current();

  bool HasPlayerFrame(int frameId) const;
  SpriteRef GetPlayerFrame(int frameId) const;
  SpriteRef GetPlayerFrame(LeagueType league) const;
  const std::vector<SpriteRef>& GetPlayerFrames() const { return playerFrames_; }

  bool HasPlayerAvatar(int avatarId) const;
  SpriteRef GetPlayerAvatar(int avatarId) const;  // of an outside account only what stands for it meanwhile
  std::vector<Choice> GetPlayerAvatars() const { return ByGroup(ordererAvatars_); }

  bool HasClubBadge(int badgeId) const;
  SpriteRef GetClubBadge(int badgeId) const;
  std::vector<Choice> GetClubBadges() const { return ByGroup(ordererBadges_); }

 private:
  static std::vector<Choice> ByGroup(const std::vector<OrderedAvatar>& pictures);

  SpriteRef playerFBAvatar_;
  std::vector<SpriteRef> playerFrames_;
  std::vector<SpriteRef> leagueFrames_;  // by LeagueType
  std::vector<OrderedAvatar> ordererAvatars_, ordererBadges_;
};

class AvatarsProviderAddressable : public FallbackAddressableOf<AvatarsProvider> {
 public:
  AvatarsProviderAddressable() : FallbackAddressableOf("AvatarsProvider", "AvatarsProvider", "asset") {}
};

}  // namespace Quorvel
