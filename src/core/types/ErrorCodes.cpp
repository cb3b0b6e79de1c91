/*
 * Lists the names of the error codes for ENUM, in one long enumeration that covers accounts, saved
 * progress, clubs, purchases and tournaments alike.
 */
#include "core/types/ErrorCodes.h"

#include "base/Types.h"

namespace Quorvel {

// The codes stand in groups by subject: configuration and connection, accounts and versions,
// progress, then clubs with their invitations, donations, messages, weekly stats and gift boxes,
// and at the end caching, referrals, rankings, the database, purchases, tournaments and the
// environment. Many groups begin with a generic code and go on with precise ones:
// genericReferralError comes before userAlreadyReferred and invalidReferrerId. Whoever handles a
// whole group must therefore name both sorts, as the generic code is a value of its own and
// doesn't include the others. Unlike the other enumerations here, these names begin with a small
// letter.
ENUM(ErrorCodes, genericPairsError, getConfiguratonHasNotBeenCalled, internetIsUnreachable,
     iapHandlerNotInitialized, lambdaIsAlreadyRunning, genericAccountError, alreadyConnectedToDifferentId,
     genericUpdateVersionError, unknownVersion, updateRecomended, updateRequired, notLive, unknownStatus,
     newerVersionSaved, genericPutProgressError, protectedKeyAlreadyDefined, progressModifiedByADifferentId,
     progressBelowCurrentMaximumPushed, invalidGiftCodes, genericMissingBodyError, genericOutOfSyncError,
     genericInternalFacebookError, genericClubError, clubIdsNotAnArray, clubIdsMustHaveOneClubId,
     clubNotFound, clubNameIsNotString, clubNameMustHaveThreeChars, unreachedLevel, cantJoinFullClub,
     cantJoinInviteOnlyClub, cantRequestInviteClubFull, invitePending, inviteRejected, permissionDenied,
     invalidInviteId, inviteAlreadyHandled, invalidAction, recentDonationRequestMade, invalidDonationId,
     donationRequesterLeft, donationExpired, cantContributeToOwnRequest, donationCompleted,
     alreadyContributedToDonation, historyIndexNaN, messageNotAString, messageFoulmouthed, invalidMessageId,
     onlyUserMessagesCanBeFlagged, cantFlagOwnMessages, messageAlreadyFlagged, maxLengthExceeded,
     maxInviteRequestsExceeded, noWeeklyStats, invalidWeeklyStatId, weeklyStatRequesterLeft,
     weeklyStatExpired, cantContributeToOwnWeeklyStat, alreadyContributedToWeeklyStat, clubsUnderMaintenance,
     clubsUnderMaintenanceUntil, clubBundleIsInvalid, noGiftBoxes, invalidGiftBoxId, expiredGiftBoxId,
     cantClaimOwnGiftBox, notAllowedToClaimGiftBox, giftBoxAlreadyClaimed, invitedUserInsideAClub,
     genericCachingError, invalidCachingParams, invalidS3, unknownCacheType, genericReferralError,
     userAlreadyReferred, invalidReferrerId, userNotYetReferred, userCannotReferHimself, genericRankingError,
     rankingTypeIsNotSupported, genericPostgressError, postgresParameterInvalid, genericPurchaseError,
     userHasNotEnoughCurrency, nullPrice, genericTournamentError, tournamentEndAlreadyRan,
     tournamentNoParticipants, tournamentConfigInvalid, tournamentModifyingRunningConfig,
     ranksWithoutGhostsIsEmpty, genericEnvironmentError, invalidEnvironmentError, profanityFilterError)

}  // namespace Quorvel
