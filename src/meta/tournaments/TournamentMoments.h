#pragma once

#include "backend/records/TournamentRecords.h"
#include "base/CommandDelegate.h"
#include "meta/inbox/UnclaimedRequest.h"

// When the map speaks of tournaments by itself.
namespace Quorvel {

// The prize of one that has ended.
struct TournamentGift : UnclaimedRequest, TournamentRequest {
  bool CanBeClaimedNow() const override;  // its ceremony wants the map, and for a while its pictures
  bool MayGiveGoods() override;
  bool IsKnown() const override;
  void Describe(AnalyticsItemReceivedData& record) const override;
  void Show(Inbox& inbox, const std::optional<Bundle>& paid) const override;

 private:
  bool IsHidden() const;  // then it pays nothing
  bool WaitsForSkin() const;

  mutable std::optional<double> waitingSince_;  // of the engine
};

// Whether the player still has to hear how one ended: nobody is invited to the next one before that.
bool IsTournamentEndUntold();

// Invites the player to the tournament that has begun. Whoever still waits for a prize gets that first,
// unless there is none for him.
CommandDelegate ActivateTournaments(bool ignoreRewardedStatus);
// Somebody else leads the crown run now.
CommandDelegate ShowPossibleCrownRunChange();
// The crown run had another name once.
CommandDelegate ShowPossibleChampionsLeagueToCrownRunTransition();

}  // namespace Quorvel
