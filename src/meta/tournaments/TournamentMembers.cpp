#include "meta/tournaments/TournamentMembers.h"

#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/extension/Extensions.h"

namespace Quorvel {

COMPONENT(BaseTournamentMember, RankingUserItem, FIELDS(chestReward_))
COMPONENT(TournamentUserMember, BaseTournamentMember,
          FIELDS(goodAssetProvider_, leaguesAssetProvider_, otherImage_, badgeImage_, scoreImage_,
                 backgroundImage_, otherRewardIndicator_, upArrow_, downArrow_, upColor_, stayColor_,
                 downColor_))
COMPONENT(CrownRunUserMember, BaseTournamentMember, FIELDS(goodAssetProvider_, gemsReward_, gemsText_))

namespace {

constexpr int lastChest = 3;  // all places behind the third share it

ChestType ChestFrom(ChestType first, int rank) {
  return static_cast<ChestType>(static_cast<int>(first) + std::clamp(rank, 0, lastChest));
}

}  // namespace

ChestType CrownChestOf(int rank) { return ChestFrom(ChestType::Crown1, rank); }

void BaseTournamentMember::SetMemberProfile(const LeagueUserProfile& profile, int rankIndex,
                                            const std::optional<Bundle>& reward,
                                            std::span<const GoodTypes> nonChestGoods) {
  score_ = profile.score;
  SetFacebookUserProfile(profile, rankIndex);
  nonChestGood_ = reward ? GoodWithoutChest(*reward, nonChestGoods) : std::nullopt;
  hasChest_ = reward && !nonChestGood_;
  SetReward(nonChestGood_);
}

std::string BaseTournamentMember::PointsText() const { return Extension::AsGoldString(score_); }

void BaseTournamentMember::SetReward(const SingleGood&) { chestReward_->Object().SetActive(hasChest_); }

// --- weekly tournaments

void TournamentUserMember::SetMemberProfile(const LeagueUserProfile& profile, int rankIndex,
                                            const std::optional<Bundle>& reward, int movement,
                                            TournamentTypes tournament, LeagueType league) {
  tournament_ = tournament;
  BaseTournamentMember::SetMemberProfile(profile, rankIndex, reward, WeeklyGoodsWithoutChest);
  upArrow_->SetActive(movement > 0);
  downArrow_->SetActive(movement < 0);
  const int next = std::clamp(static_cast<int>(league) + movement, 0, static_cast<int>(LeagueType::Platinum));
  badgeImage_->SetSprite(leaguesAssetProvider_->GetLeagueAsset(static_cast<LeagueType>(next)).icon);
  const auto& assets = leaguesAssetProvider_->GetTournamentAsset(tournament);
  scoreImage_->SetSprite(assets.scoreIcon);
  backgroundImage_->SetTint(IsMine()       ? assets.rankingItemSelfBackground
                            : movement > 0 ? upColor_
                            : movement < 0 ? downColor_
                                           : stayColor_);
}

void TournamentUserMember::SetReward(const SingleGood& nonChestGood) {
  BaseTournamentMember::SetReward(nonChestGood);
  if (HasChest()) {
    const ChestType first = leaguesAssetProvider_->GetTournamentAsset(tournament_).chestType;
    chestReward_->SetSprite(goodAssetProvider_->GetewardChestSprite(ChestFrom(first, Rank())));
  }
  otherImage_->Object().SetActive(nonChestGood.has_value());
  if (!nonChestGood) return;
  const auto [good, amount] = *nonChestGood;
  otherImage_->SetSprite(good == GoodTypes::Gold ? leaguesAssetProvider_->GetGoldSprite(amount)
                                                 : goodAssetProvider_->GetSeparatedGoodSprites(good).first);
  otherRewardIndicator_->SetAmount(good == GoodTypes::Gold ? 0 : amount, true);
}

// --- the crown run

void CrownRunUserMember::SetMemberProfile(const LeagueUserProfile& profile, int rankIndex,
                                          const std::optional<Bundle>& reward, RoyalTitle title) {
  title_ = title;
  BaseTournamentMember::SetMemberProfile(profile, rankIndex, reward, CrownRunGoodsWithoutChest);
}

std::string CrownRunUserMember::NameText() const {
  const std::string name = BaseTournamentMember::NameText();
  return title_ == RoyalTitle::None ? name : WithTitle(name, title_);
}

void CrownRunUserMember::SetAnimationState(bool isSeen) {
  if (std::exchange(isSeen_, isSeen) == isSeen || !isSeen || !HasChest()) return;
  const Handle<SceneObject> chest = chestReward_->Object();
  chest->SetLocalScale(glm::vec3(1));
  Commands::RunOn(Commands::Delayed(0.2, Commands::PulsateScale(ToScaleRef(chest), 0.2f, 0.35)), *this);
}

void CrownRunUserMember::SetReward(const SingleGood& nonChestGood) {
  BaseTournamentMember::SetReward(nonChestGood);
  if (HasChest()) chestReward_->SetSprite(goodAssetProvider_->GetewardChestSprite(CrownChestOf(Rank())));
  gemsReward_->SetActive(nonChestGood.has_value());
  gemsText_->SetText(nonChestGood ? Extension::AsGoldString(nonChestGood->second) : "");
}

}  // namespace Quorvel
