#include "meta/players/UserItem.h"

#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/text/RichText.h"
#include "meta/clubs/ClubSettings.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"

namespace Quorvel {

COMPONENT(UserItem, Component,
          FIELDS(playerImage_, nameText_, (levelText_, MayBeUnbound), (trophiesText_, MayBeUnbound),
                 (backgroundGO_, MayBeUnbound)),
          METHODS(OnInfoButtonTriggered))
COMPONENT(RankedUserItem, UserItem, FIELDS(medals_, rankImage_, rankText_))
COMPONENT(RankingUserItem, RankedUserItem, FIELDS((clubBadge_, MayBeUnbound), (clubName_, MayBeUnbound)))
COMPONENT(CrownRunnerUserItem, UserItem, FIELDS(rankText_, separator_))

void UserItem::SetUserProfile(const FacebookUserProfile& profile) {
  userProfile_ = profile;
  isMine_ = profile.IsMine();
  profileChanged_ = {};
  if (isMine_) {
    profileChanged_ =
        Lookups::Settings().Profile.Changed.Subscribe([this](Setting<>&) { RefreshUserProfile(); });
  }
  RefreshUserProfile();
}

void UserItem::RefreshUserProfile() {
  if (isMine_) FillMyBaseProfile(userProfile_);
  if (backgroundGO_) backgroundGO_->SetActive(isMine_);
  playerImage_->SetProfile(userProfile_, true);
  nameText_->SetText(NameText());
  if (levelText_)
    levelText_->SetText(Extension::FormatWith(Translate(LevelLocTag), userProfile_.levelIndex + 1));
  if (trophiesText_) trophiesText_->SetText(PointsText());
}

std::string UserItem::NameText() const { return NameOfPlayer(userProfile_); }

std::string UserItem::PointsText() const {
  return userProfile_.trophies < 1
             ? ""
             : Extension::AsAssetString(userProfile_.trophies, SpriteAsset::Crown, true);
}

void RankedUserItem::SetUserProfile(const FacebookUserProfile& profile, int rankIndex) {
  rankIndex_ = rankIndex;
  UserItem::SetUserProfile(profile);
}

void RankedUserItem::RefreshUserProfile() {
  UserItem::RefreshUserProfile();
  const auto place = static_cast<std::size_t>(std::max(0, rankIndex_));
  const bool hasMedal = rankIndex_ >= 0 && place < medals_.size();
  rankImage_->Object().SetActive(hasMedal);
  if (hasMedal) rankImage_->SetSprite(medals_[place]);
  rankText_->SetText(fmt::format("{}", rankIndex_ + 1));
}

void RankingUserItem::SetFacebookUserProfile(const FacebookUserProfile& profile, int rankIndex) {
  SetUserProfile(profile, rankIndex);
  if (clubBadge_ && clubName_) ShowClub(*clubBadge_, *clubName_, profile.clubProfile);
  if (!levelText_) PlaceName(*nameText_, profile.clubProfile.has_value());
}

void CrownRunnerUserItem::SetLeagueUserProfile(const LeagueUserProfile& crownRunProfile, bool showSeparator) {
  score_ = crownRunProfile.score;
  SetUserProfile(crownRunProfile);
  separator_->SetActive(showSeparator);
  rankText_->SetText(fmt::format("{}", crownRunProfile.rank + 1));
}

std::string CrownRunnerUserItem::PointsText() const {
  return Extension::AsAssetString(score_, SpriteAsset::Crown, true);
}

std::string NameOfPlayer(const FacebookUserProfile& profile) {
  const UserSettings& settings = Lookups::Settings();
  return WithoutTags(settings.Club->GetUserName(profile.userId, profile.GetEscapedName()));
}

void PlaceName(Label& name, bool hasLineBelow) {
  constexpr float margin = 14;
  UiRect& rect = *UiRect::Of(name.Object());
  rect.SetOffsetMin({rect.OffsetMin().x, hasLineBelow ? rect.ParentRect()->Size().y * 0.48f : margin});
  rect.SetOffsetMax({rect.OffsetMax().x, -margin});
  name.SetAlign(TextAlign::Left, hasLineBelow ? VerticalAlign::Bottom : VerticalAlign::Middle);
}

void ShowClub(ClubBadge& badge, Label& name, const std::optional<BasicClubProfile>& club) {
  badge.Object().SetActive(club.has_value());
  name.Object().SetActive(club.has_value());
  if (!club) return;
  badge.SetClubProfile(*club, true);
  name.SetText(club->clubData.clubName);
}

std::string WithTitle(const std::string& name, RoyalTitle title) {
  const std::string term = fmt::format("royalTitle_{}", NameOf(title)), format = Translate(term);
  return Extension::FormatWith(
      format == term ? "{0}" : format,
      Extension::WithTextMaterial(WithoutTags(name), "AmsiProCond-Ultra SDF - ChatDark"));
}

}  // namespace Quorvel
