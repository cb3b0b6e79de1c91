#pragma once

#include "core/types/RewardTypes.h"
#include "meta/players/UserItem.h"
#include "meta/tournaments/Ranking.h"
#include "meta/tournaments/TournamentAssets.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "ui/widgets/Indicator.h"

// The rows of tournaments' rankings: a player, his points, and what his place brings.
namespace Quorvel {

class BaseTournamentMember : public RankingUserItem {
  COMPONENT_BODY(BaseTournamentMember)
 public:
  int Rank() const { return RankIndex(); }
  bool HasChest() const { return hasChest_; }
  bool NonChestRewardActive() const { return nonChestGood_.has_value(); }

 protected:
  void SetMemberProfile(const LeagueUserProfile& profile, int rankIndex, const std::optional<Bundle>& reward,
                        std::span<const GoodTypes> nonChestGoods);
  virtual void SetReward(const SingleGood& nonChestGood);
  std::string PointsText() const override;  // of the tournament

  Handle<UiImage> chestReward_;

 private:
  int score_ = 0;
  bool hasChest_ = false;
  SingleGood nonChestGood_;
};

class TournamentUserMember : public BaseTournamentMember {
  COMPONENT_BODY(TournamentUserMember)
 public:
  // `movement` is 1 for those who move up a league, -1 for those who move down.
  void SetMemberProfile(const LeagueUserProfile& profile, int rankIndex, const std::optional<Bundle>& reward,
                        int movement, TournamentTypes tournament, LeagueType league);

 protected:
  void SetReward(const SingleGood& nonChestGood) override;

 private:
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  std::shared_ptr<const LeaguesAssetProvider> leaguesAssetProvider_;
  Handle<UiImage> otherImage_, badgeImage_, scoreImage_, backgroundImage_;
  Handle<Indicator> otherRewardIndicator_;
  Handle<SceneObject> upArrow_, downArrow_;
  Color upColor_, stayColor_, downColor_;
  TournamentTypes tournament_{};
};

class CrownRunUserMember : public BaseTournamentMember {
  COMPONENT_BODY(CrownRunUserMember)
 public:
  void SetMemberProfile(const LeagueUserProfile& profile, int rankIndex, const std::optional<Bundle>& reward,
                        RoyalTitle title = RoyalTitle::None);
  std::string DiamondsReward() const { return gemsText_->Text(); }
  // The chest hops when the row comes into sight.
  void SetAnimationState(bool isSeen);

 protected:
  void SetReward(const SingleGood& nonChestGood) override;
  std::string NameText() const override;

 private:
  RoyalTitle title_{};
  bool isSeen_ = false;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  Handle<SceneObject> gemsReward_;
  Handle<Label> gemsText_;
};

// Of the crown run, by rank.
ChestType CrownChestOf(int rank);

}  // namespace Quorvel
