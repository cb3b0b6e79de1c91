#pragma once

#include "sdk/analytics/records/Record.h"
#include "sdk/analytics/records/Shared.h"

// Friends, clubs and rankings.
namespace kl::analytics::event {

CHOICES(ConnectChange, Connect, Disconnect, FailedToConnect)
CHOICES(SocialNetwork, Facebook, GooglePlus, Twitter, LinkedIn)
CHOICES(Gender, Male, Female, Other)
CHOICES(ClubMemberType, Leader, SuperAdmin, Admin, Member, NonMember, Other)
CHOICES(ClubActionType, RequestCreateClub, RequestJoinClub, AcceptJoinRequest, DenyJoinRequest, LeaveClub,
        InviteToClub, KickOutFromClub)
CHOICES(ClubGiftRequestActionType, CreateGiftRequest, GrantGiftRequest, CompleteGiftRequest)
CHOICES(ClubGiftRequestResult, GiftRequestRedeemed, GiftRequestCanceled)
FULL_EVENT(SocialConnect, 1249, (ConnectChange, changeType), (SocialNetwork, network),
           (Identifier, networkId), (Maybe<std::string>, userName), (Maybe<Gender>, userGender),
           (Maybe<std::string>, userEmail), (Maybe<std::int32_t>, numberOfAppFriends),
           (Maybe<std::int32_t>, numberOfFriends), (Given<Dictionary<std::string>>, permissions),
           (Maybe<std::string>, lastInviteRequestId))
FULL_EVENT(ClubLifecycle, 1220, (ClubMemberType, memberType), (Maybe<Identifier>, targetUserIdentifier),
           (ClubActionType, action), (Maybe<std::string>, clubId))
NESTED(UserGift, (ResourceQuantity, resourceQuantity), (Maybe<Identifier>, userId))
FULL_EVENT(ClubGiftRequestLifecycle, 1219, (std::string, clubId), (UUID, requestUUID),
           (ClubGiftRequestActionType, action), (Given<List<ResourceQuantity>>, requestedItems),
           (Given<List<ResourceQuantity>>, actionsItems), (Given<List<UserGift>>, acceptedGifts),
           (Maybe<UUID>, itemActionUUID), (Maybe<ClubGiftRequestResult>, result))
FULL_EVENT(ChatSession, 1218, (Maybe<std::string>, clubId), (std::string, serviceSessionID),
           (std::string, channelID), (std::int64_t, chatStartEpochSec), (std::int64_t, chatEndEpochSec),
           (Maybe<std::int32_t>, messagesReceived), (Maybe<std::int32_t>, messagesSent))
FULL_EVENT(PvpJoinGroup, 1242, (std::string, pvpUserId), (std::string, eventId), (std::string, groupId),
           (Maybe<std::string>, bandId), (Maybe<std::int32_t>, initialVal),
           (Maybe<std::int32_t>, joinPosition), (Given<List<std::string>>, opponentIds))
FULL_EVENT(PvpUpdateScore, 1245, (std::string, pvpUserId), (std::string, eventId), (std::string, groupId),
           (Maybe<std::string>, bandId), (std::int32_t, previousVal), (std::int32_t, newVal),
           (std::int32_t, score))
FULL_EVENT(PvpReward, 1244, (std::string, pvpUserId), (std::string, eventId), (std::string, groupId),
           (Maybe<std::string>, bandId), (std::string, rewardType), (std::string, rewardLocation),
           (std::string, itemId), (std::int32_t, amount), (std::int32_t, score),
           (Maybe<std::int32_t>, position))
FULL_EVENT(PvpFinalResult, 1241, (std::string, pvpUserId), (std::string, eventId), (std::string, groupId),
           (Maybe<std::string>, bandId), (std::int32_t, initialVal), (std::int32_t, score),
           (std::int32_t, position), (Maybe<std::int32_t>, groupPosition))
FULL_EVENT(PvpMigrate, 1243, (std::string, eventId), (std::string, groupId), (Maybe<std::string>, bandId),
           (std::string, oldUserId), (std::string, newUserId), (std::int32_t, score),
           (std::int32_t, oldCurrentVal), (std::int32_t, newCurrentVal))

}  // namespace kl::analytics::event
