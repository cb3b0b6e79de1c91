#include "ui/widgets/PlayerImage.h"

#include "backend/logins/FBHandler.h"
#include "base/Contains.h"
#include "base/Random.h"
#include "commands/Commands.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/clubs/ClubSettings.h"
#include "player/AvatarsProvider.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/ProfileSettings.h"
#include "player/UserSettings.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(PlayerImage, Component,
          FIELDS(frameImage_, avatarImage_, facebookImage_, laurelWreathGO_, avatarMask_, sparkAnimators_))

namespace {

bool CanShowTournament() {
  const auto config = Lookups::Configuration();
  return config && config->CanShowTournament();
}

std::optional<LeagueType> AsLeague(std::optional<int> id) {
  return id ? std::optional(static_cast<LeagueType>(*id)) : std::nullopt;
}

FBHandler* Facebook() {
  return DataFramework::IsNotNull() ? &DataFramework::Instance()->FBHandler() : nullptr;
}

}  // namespace

void PlayerImage::OnWake() {
  for (const auto& spark : sparkAnimators_) {
    if (spark) spark->SetKeepsStateWhileDisabled(true);
  }
}

void PlayerImage::SetProfile(const std::string& cognitoId, bool canShowLaurelWreath) {
  if (Lookups::Configuration() && cognitoId == Lookups::Configuration()->myLinkedCognitoId)
    return SetProfile(GetMyFacebookUserProfile(), canShowLaurelWreath);
  FacebookUserProfile stranger;
  stranger.userId = cognitoId;
  SetProfile(stranger, canShowLaurelWreath);
}

void PlayerImage::SetProfile(const FacebookUserProfile& given, bool canShowLaurelWreath) {
  subscriptions_.clear();
  // What the club says of its members is newer than what a message or a ranking says.
  const ClubMemberProfile* member = Lookups::HasPlayer() ? Lookups::Club().FindMember(given.userId) : nullptr;
  FacebookUserProfile profile = member && !given.IsMine() ? *member : given;
  if (profile.IsMine() && Lookups::HasPlayer()) FillMyBaseProfile(profile);  // his own settings are newest
  const int frame = profile.frameId;
  const std::optional<int> league = profile.LeagueId();
  const std::string facebookId = profile.facebook ? profile.facebook->id : "";
  if (profile.avatarId == AvatarsProvider::FacebookPlayerAvatarId && !facebookId.empty()) {
    AskForPicture(facebookId, [this, frame, league](SpriteRef picture) {
      SetFrameAndAvatar(frame, picture ? AvatarsProvider::FacebookPlayerAvatarId : DefaultAvatar, picture,
                        league, false);
    });
  } else {
    SetFrameAndAvatar(frame, std::max(DefaultAvatar, profile.avatarId), {}, league, false);
  }
  const auto config = Lookups::Configuration();
  const TournamentData* crownRun = config ? config->CrownRun() : nullptr;
  const auto& won = profile.wonLeaderboardIds;
  laurelWreathGO_->SetActive(canShowLaurelWreath && crownRun && Contains(won, crownRun->lastLeaderboardId));
  if (profile.IsMine()) FollowMyProfile();
}

void PlayerImage::FollowMyProfile() {
  ProfileSettings& mine = Lookups::Settings().Profile;
  subscriptions_.push_back(mine.Changed.Subscribe([this](Setting<>&) { SetMyFrameAndAvatar({}, {}, {}); }));
  if (DataFramework::IsNotNull()) {  // he may have chosen one that didn't come with the game
    subscriptions_.push_back(
        Lookups::Assets().FallbackUpdated.Subscribe([this] { SetMyFrameAndAvatar({}, {}, {}); }));
  }
  if (FBHandler* facebook = Facebook()) {
    subscriptions_.push_back(facebook->Me().PictureChanged.Subscribe(
        [this, &mine](const SpriteRef& picture) { SetAvatar(mine.PictureSpriteId.Value(), picture); }));
  }
}

void PlayerImage::SetMyFrameAndAvatar(std::optional<int> frameId, std::optional<int> avatarId,
                                      std::optional<int> leagueId) {
  const ProfileSettings& mine = Lookups::Settings().Profile;
  FBHandler* facebook = Facebook();
  SetFrameAndAvatar(
      frameId.value_or(mine.BorderSpriteId.Value()), avatarId.value_or(mine.PictureSpriteId.Value()),
      facebook ? facebook->Me().Picture() : nullptr, leagueId ? leagueId : mine.UserLeaguesFrameId(), true);
}

void PlayerImage::SetFrameAndAvatar(int frameId, int avatarId, SpriteRef fbSprite,
                                    std::optional<int> leagueId, bool isMe) {
  SetFrameLeagueId(AsLeague(leagueId));
  if (frameLeagueId_ && CanShowTournament()) {
    SetFrame(*frameLeagueId_);
  } else {
    SetFrame(frameId);
  }
  const std::string facebookId =
      isMe ? Lookups::Player().LoginIdOf(ThirdPartyLoginTypes::Facebook).value_or("") : "";
  if (avatarId == AvatarsProvider::FacebookPlayerAvatarId && !fbSprite && !facebookId.empty()) {
    AskForPicture(facebookId, [this, avatarId](SpriteRef picture) { SetAvatar(avatarId, picture); });
  } else {
    SetAvatar(avatarId, std::move(fbSprite));
  }
}

void PlayerImage::SetAvatar(int avatarId, SpriteRef fbSprite) {
  ++question_;
  const bool useFacebook = avatarId == AvatarsProvider::FacebookPlayerAvatarId && fbSprite;
  const int shown =
      avatarId == AvatarsProvider::FacebookPlayerAvatarId && !fbSprite ? DefaultAvatar : avatarId;
  if (const auto avatars = AvatarsProvider::Current())
    avatarImage_->SetSprite(avatars->GetPlayerAvatar(shown));
  avatarMask_->SetActive(useFacebook);
  facebookImage_->SetSprite(std::move(fbSprite));
}

void PlayerImage::SetFrame(int frameId) {
  if (const auto avatars = AvatarsProvider::Current()) SetFrame(avatars->GetPlayerFrame(frameId));
}
void PlayerImage::SetFrame(LeagueType league) {
  if (const auto avatars = AvatarsProvider::Current()) SetFrame(avatars->GetPlayerFrame(league));
}
void PlayerImage::SetFrame(const SpriteRef& sprite) { frameImage_->SetSprite(sprite); }

void PlayerImage::AskForPicture(const std::string& facebookId, std::function<void(SpriteRef)> onEnd) {
  FBHandler* facebook = Facebook();
  if (!facebook) return onEnd({});
  const auto answer = [self = Handle<PlayerImage>(this), question = ++question_, onEnd](SpriteRef picture) {
    if (self && self->question_ == question) onEnd(std::move(picture));
  };
  facebook->GetPicture(facebookId, answer, [answer](const std::string&) { answer({}); });
}

void PlayerImage::SetFrameLeagueId(std::optional<LeagueType> league) {
  frameLeagueId_ = league;
  UpdateSparks();
}

// Only the frame of the highest league sparkles.
void PlayerImage::UpdateSparks() {
  sparks_.Stop();
  if (IsOn() && frameLeagueId_ == LeagueType::Platinum && !sparkAnimators_.empty() && CanShowTournament())
    sparks_ = StartRoutine(Spark());
}

Routine PlayerImage::Spark() {
  Random& random = Random::Shared();
  const float delay = random.Range(3.0f, 7.0f);
  while (true) {
    co_yield Commands::WaitForSeconds(delay);
    const auto& spark =
        sparkAnimators_[static_cast<std::size_t>(random.Next(0, std::ssize(sparkAnimators_)))];
    if (spark) spark->SetTrigger("Play");
  }
}

}  // namespace Quorvel
