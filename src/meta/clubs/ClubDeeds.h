#pragma once

#include "backend/records/ClubRecords.h"

// What members do for one another. A deed asks the servers, pays the player and notes it in his club,
// whichever screen is open by then. `onEnd` hears once whether it was done; a failure was shown before. Where
// no answer came, the club's next news pay what the servers have counted all the same.
namespace Quorvel::ClubDeeds {

using OnEnd = std::function<void(bool isDone)>;

// With a free play. Also pays who comes a moment too late.
void Help(const ClubDonationRequest& request, const OnEnd& onEnd);
void OpenGift(const GiftBox& box, const OnEnd& onEnd);
// The best of a week; also pays when he has left meanwhile.
void Thank(const ClubWeeklyStats& stats, ClubWeeklyStatsUserType whom, const OnEnd& onEnd);

void PayWhatCounted(const PrivateClubProfile& club);  // for each new record of the player's club

}  // namespace Quorvel::ClubDeeds
