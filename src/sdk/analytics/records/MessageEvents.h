#pragma once

#include "sdk/analytics/records/Record.h"

// Campaigns, notifications and links.
namespace kl::analytics::event {

CHOICES(CrmActionType, Custom, Gift, MapBadge, Sale, WebLink, Xpromo)
CHOICES(CrmActionCompleteState, Completed, Canceled)
CHOICES(Source, Server, Client)
CHOICES(SendReceive, Send, Receive)
CHOICES(DeepLinkType, Static, Dynamic)
CHOICES(DeepLinkExecutionResult, Success, BeforeValidDate, AfterValidDate, Disabled, ServiceUnavailable,
        LinkNotFound, Unknown)
CHOICES(DeepLinkInteractionType, Create, Open, Complete, Reward)
CHOICES(DeepLinkDataType, Gift, Location, FriendInvite)
FULL_EVENT(CrmTriggerCheck, 1225, (std::string, triggerId), (UUID, triggerCheckUUID),
           (List<std::string>, actions))
FULL_EVENT(CrmActionStart, 1224, (std::string, triggerId), (std::string, actionId),
           (Maybe<CrmActionType>, actionType), (UUID, triggerCheckUUID))
NESTED(CrmUserInteraction, (std::string, type), (Maybe<std::int64_t>, atEpochMs),
       (Dictionary<std::string>, data))
FULL_EVENT(CrmActionComplete, 1223, (std::string, triggerId), (std::string, actionId),
           (Maybe<CrmActionType>, actionType), (UUID, triggerCheckUUID), (std::int64_t, actionStartEpochMs),
           (CrmActionCompleteState, state), (List<CrmUserInteraction>, userInteractions))
FULL_EVENT(SendPush, 1248, (std::string, pushId))
FULL_EVENT(Inbox, 1235, (Source, source), (SendReceive, sendOrReceive),
           (Maybe<Identifier>, receiverId, NoDefault()), (Maybe<std::string>, messageSubject),
           (Maybe<std::string>, messageDetails))
NESTED(DeepLinkGiftContent, (std::string, klxBundleId))
NESTED(DeepLinkLocationContent, (std::string, destination))
FULL_EVENT(DeepLink, 1226, (std::string, linkId), (UUID, linkInvocationUUID), (Maybe<Identifier>, producerId),
           (Maybe<std::string>, linkTemplateId), (Maybe<DeepLinkType>, linkType),
           (DeepLinkExecutionResult, executionResult), (Maybe<bool>, firstDispatch), (Maybe<bool>, complete),
           (DeepLinkInteractionType, interactionType, DeepLinkInteractionType::Open),
           (Maybe<DeepLinkDataType>, dataType), (Maybe<DeepLinkGiftContent>, giftContent),
           (Maybe<DeepLinkLocationContent>, locationContent), (Given<Dictionary<std::string>>, linkMetadata))
FULL_EVENT(OpenPush, 1239, (std::string, pushId))

}  // namespace kl::analytics::event
