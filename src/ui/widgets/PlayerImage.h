#pragma once

#include "core/types/Tournaments.h"
#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"
#include "player/Profiles.h"

namespace Quorvel {

// A player's picture in its frame. While it shows the player himself it follows his profile.
class PlayerImage : public Component {
  COMPONENT_BODY(PlayerImage)
 public:
  static constexpr int DefaultAvatar = 0, DefaultFrame = 0;

  // By identity: the player himself, or somebody of whom nothing else is known.
  void SetProfile(const std::string& cognitoId, bool canShowLaurelWreath = false);
  void SetProfile(const FacebookUserProfile& profile, bool canShowLaurelWreath = false);

  // The player's own picture, with something else in place of what he has chosen.
  void SetMyAvatar(int avatarId) { SetMyFrameAndAvatar({}, avatarId, {}); }
  void SetMyFrameAndAvatar(std::optional<int> frameId, std::optional<int> avatarId,
                           std::optional<int> leagueId);

  void SetFrameAndAvatar(int frameId, int avatarId, SpriteRef fbSprite, std::optional<int> leagueId,
                         bool isMe);
  void SetAvatar(int avatarId, SpriteRef fbSprite);
  void SetFrame(int frameId);
  void SetFrame(LeagueType league);
  void SetFrame(const SpriteRef& sprite);

  std::optional<LeagueType> FrameLeagueId() const { return frameLeagueId_; }
  void SetFrameLeagueId(std::optional<LeagueType> league);

 protected:
  void OnWake() override;
  void OnEnabled() override { UpdateSparks(); }
  void OnDisabled() override { sparks_.Stop(); }

 private:
  // Calls back once the picture is there, unless this is gone by then; with none when there is none.
  void AskForPicture(const std::string& facebookId, std::function<void(SpriteRef)> onEnd);
  void FollowMyProfile();
  void UpdateSparks();
  Routine Spark();

  Handle<UiImage> frameImage_, avatarImage_, facebookImage_;
  Handle<SceneObject> laurelWreathGO_, avatarMask_;
  std::vector<Handle<Animator>> sparkAnimators_;
  std::optional<LeagueType> frameLeagueId_;
  int question_ = 0;  // answers to an earlier one come too late
  RoutineHandle sparks_;
  std::vector<Subscription> subscriptions_;
};

}  // namespace Quorvel
