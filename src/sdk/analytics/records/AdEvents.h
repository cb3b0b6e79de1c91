#pragma once

#include "sdk/analytics/records/PurchaseEvents.h"
#include "sdk/analytics/records/Record.h"
#include "sdk/analytics/records/Shared.h"

// Advertisements.
namespace kl::analytics::event {

CHOICES(AdProcessMediationLayer, Fyber, IronSource)
CHOICES(AdProcessAdType, Rewarded, Interstitial, Banner)
CHOICES(AdProcessTimeIntervalType, UTCDay, LocalTimeZoneDay, Session)
CHOICES(AdOpportunityTargetResult, Targeted, NotTargeted)
CHOICES(AdOpportunityTargetSource, Game, Config, Optimizer, AdNetwork, Custom)
CHOICES(AdProcessRequestResult, Fill, NoFill, Failed)
CHOICES(AdProcessLoadResult, Loaded, Failed)
CHOICES(AdOpportunityActionResult, WatchAd, PlayOn, Exit)
CHOICES(AdProcessShowResult, Complete, Skipped, Failed)
CHOICES(AppAdTimeline, LoadStart, LoadEnd, Shown, Clicked)
CHOICES(AdPlacement, PreGameBooster, OutOfLives, OutOfMoves, ExtraSpin, Interstitial, Other)
CHOICES(AppleSkAdNetworkCallMethod, RegisterAppForAdNetworkAttribution, UpdateConversionScore)
CHOICES(AppleSkAdNetworkConversionScoreUpdateReason, InAppPurchase, CvService)
CHOICES(AppleAdTrackingTransparencyStatus, NotDetermined, Restricted, Denied, Authorized)
FULL_EVENT(AdClick, 1204, (std::string, adType), (std::string, campaignId), (Maybe<Game>, promotedGame))
FULL_EVENT(AdImpression, 1205, (std::string, adType), (std::string, campaignId), (Game, promotedGame))
NESTED(AdProcessLoadStep, (AdProcessLoadResult, result), (Maybe<std::string>, failureCode),
       (Maybe<std::int64_t>, startEpochMs), (Maybe<std::int64_t>, endEpochMs))
NESTED(AdProcessOpportunityStep, (Maybe<AdOpportunityActionResult>, userActionResult),
       (std::int64_t, userActionEpochMs), (Given<List<AdOpportunityActionResult>>, userActionsAvailable),
       (Maybe<UUID>, appPopupEventUUID))
NESTED(AdProcessRequestStep, (AdProcessRequestResult, result), (Maybe<std::string>, failureCode),
       (Maybe<std::string>, adNetwork), (Maybe<std::string>, advertiserCreativeId),
       (Maybe<std::string>, advertiserDomain), (Maybe<std::string>, advertiserCampaignId),
       (Maybe<float>, price), (Maybe<CurrencyType>, priceCurrency))
NESTED(AdProcessRewardStep, (std::int64_t, rewardEpochMs), (Maybe<UUID>, itemActionEventUUID))
NESTED(AdProcessShowStep, (AdProcessShowResult, result), (Maybe<std::string>, failureCode),
       (Maybe<std::int64_t>, startEpochMs), (Maybe<std::int64_t>, endEpochMs),
       (Given<List<std::int64_t>>, clicksEpochMs))
NESTED(AdProcessTargetSource, (AdOpportunityTargetSource, targetSource), (Maybe<bool>, sourceResult),
       (Maybe<std::string>, predicateId))
NESTED(AdProcessTargetStep, (AdOpportunityTargetResult, adTargetResult),
       (Given<List<AdProcessTargetSource>>, adTargetSourceResults))
NESTED(AdProcessIntervalCap, (AdProcessTimeIntervalType, timeIntervalType),
       (Maybe<std::int32_t>, impressionCount), (std::int32_t, impressionCap))
NESTED(AdProcessTrigger, (std::string, triggerId), (Maybe<std::string>, mediatorPlacementId),
       (std::int64_t, triggerEpochMs), (Maybe<AdProcessAdType>, adType),
       (Maybe<AdProcessIntervalCap>, intervalAdCap), (Maybe<std::int32_t>, allowedSkipAfterSeconds))
FULL_EVENT(AdProcess, 1206, (AdProcessMediationLayer, adMediation), (Maybe<AdProcessTargetStep>, targetStep),
           (AdProcessTrigger, trigger), (Maybe<AdProcessRequestStep>, requestStep),
           (Maybe<AdProcessLoadStep>, loadStep), (Maybe<AdProcessOpportunityStep>, opportunityStep),
           (Maybe<AdProcessShowStep>, showStep), (Maybe<AdProcessRewardStep>, rewardStep),
           (bool, suspectedCrash, false))
FULL_EVENT(AppAd, 1209, (Maybe<AppAdTimeline>, timeline), (Maybe<PlayerState>, playerState),
           (Maybe<UUID>, gameBonusEventUUID), (Maybe<AdPlacement>, placement),
           (Maybe<std::string>, customPlacement), (Maybe<std::string>, adNetwork),
           (Maybe<std::string>, adProvider))
FULL_EVENT(AppleSkAdNetwork, 1217, (AppleSkAdNetworkCallMethod, callMethod),
           (Maybe<std::int32_t>, conversionScoreUpdateValue),
           (Maybe<AppleSkAdNetworkConversionScoreUpdateReason>, conversionScoreUpdateReason))
FULL_EVENT(AppleAdTrackingTransparency, 1216, (AppleAdTrackingTransparencyStatus, adTrackingStatus),
           (std::string, idfa))
PLAIN_EVENT(AdjustEvent, 688, (std::int64_t, serverTimestamp), (std::string, collectorVersion),
            (std::string, collectorId), (std::string, collectorEnv), (std::string, actionKind),
            (std::string, gameId), (Dictionary<std::string>, parameters))
SDK_INTERNAL(AdjustEvent)

}  // namespace kl::analytics::event
