#pragma once

#include "analytics/payload/AnalyticsData.h"

// Records of the log, screens, accounts and clubs.
namespace Quorvel {

// A record of the game's log.
struct AnalyticsLogData : AnalyticsData {
  ANALYTICS(std::string, Type, "log.type")
  ANALYTICS(std::string, Code, "log.code")
  ANALYTICS(std::string, StackTrace, "log.stackTrace")
  ANALYTICS(std::string, Message, "log.message")
  ANALYTICS(std::string, Details, "log.details")
  ANALYTICS(std::string, Position, "log.position")
  ANALYTICS(bool, IsMainThread, "log.isMainThread")
};

// A call of a server function.
struct AnalyticsLambdaData : AnalyticsData {
  ANALYTICS(std::string, ARN, "lambda.arn")
  ANALYTICS(std::string, GUID, "lambda.guid")
  ANALYTICS(bool, Success, "lambda.success")
  ANALYTICS(std::string, Error, "lambda.error")
};

// A line of a server function's log, which came with its answer.
struct AnalyticsLambdaLogData : AnalyticsLogData {
  ANALYTICS(std::string, ARN, "lambda.arn")
  ANALYTICS(std::string, GUID, "lambda.guid")
};

// A tutorial: "Start", or the step that finished it.
struct AnalyticsFTUEData : AnalyticsData {
  ANALYTICS(std::string, Name, "ftue.name")
  ANALYTICS(std::string, StepId, "ftue.stepId")
  ANALYTICS(bool, WasSkipped, "ftue.wasSkipped")
};

// A screen or a popup.
struct AnalyticsNavigationData : AnalyticsData {
  ANALYTICS(std::string, ScreenName, "navigation.screenName")
  ANALYTICS(std::string, PopupName, "navigation.popupName")
  ANALYTICS(std::string, PopupOfferId, "navigation.offerId")
};

// A login with an account of somebody else.
struct AnalyticsLoginData : AnalyticsData {
  ANALYTICS(std::string, ThirdPartyLoginType, "login.thirdPartyLoginType")
  ANALYTICS(std::string, ThirdPartyLoginId, "login.thirdPartyLoginId")
  ANALYTICS(bool, AutoLogin, "login.autoLogin")
  ANALYTICS(std::string, ErrorCode, "login.errorCode")
};

// What the player answered to the questions about consent.
struct AnalyticsCMPData : AnalyticsData {
  ANALYTICS(std::string, Platform, "cmp.ConsentManagementPlatform")
  ANALYTICS(std::string, DeviceId, "cmp.CMPDeviceId")
  ANALYTICS(std::string, TCConsentString, "cmp.TCConsentString")
};

// The reward for coming back.
struct AnalyticsComebackData : AnalyticsData {
  ANALYTICS(float, DaysInactive, "comeback.daysInactive")
  ANALYTICS(std::int32_t, StreakDays, "comeback.streakDaysCount")
};

// The configuration of that reward, when the player gets a new one.
struct AnalyticsComebackAssignedData : AnalyticsComebackData {
  explicit AnalyticsComebackAssignedData(const Json& comeback) { AddAnalyticsData(&comeback, "comeback"); }
};

// The server knows another progress than the device. Fired again with the player's choice.
struct AnalyticsProgressSyncData : AnalyticsData {
  ANALYTICS(std::string, ServerId, "progressSync.serverId")
  ANALYTICS(std::int32_t, ServerLevelIndex, "progressSync.serverLevelIndex")
  ANALYTICS(std::int32_t, ServerGold, "progressSync.serverGold")
};

// The server ordered a copy of the save file, or to go back to one.
struct AnalyticsProgressCheckpointData : AnalyticsData {
  ANALYTICS(std::string, Action, "progressCheckpoint.action")  // "Create" or "Load"
  ANALYTICS(std::string, CheckpointGUID, "progressCheckpoint.checkpointGuid")
};

// The duration is in milliseconds, whatever its name says: its readers know it so.
struct AnalyticsSceneLoadingData : AnalyticsData {
  ANALYTICS(std::string, SceneName, "sceneLoading.sceneName")
  ANALYTICS(double, LoadingDurationInSeconds, "sceneLoading.loadingDurationInSeconds")
};

// A tap, or the back key.
struct AnalyticsUserInputData : AnalyticsData {
  ANALYTICS(std::string, Action, "userInput.action")
  ANALYTICS(std::string, TouchPos, "userInput.touchPos")
  ANALYTICS(std::string, ComponentPath, "userInput.componentPath")
  ANALYTICS(std::string, TilePosition, "userInput.tilePosition")
  ANALYTICS(std::string, TileType, "userInput.tileType")
  ANALYTICS(std::string, Status, "userInput.status")
};

// The notification that brought the player into the game.
struct AnalyticsNotificationData : AnalyticsData {
  ANALYTICS(std::string, Message, "notification.message")
  ANALYTICS(std::string, Title, "notification.title")
  ANALYTICS(std::string, Badge, "notification.badge")
  ANALYTICS(std::string, FireDate, "notification.fireDate")
  ANALYTICS(std::string, Fb_push_campaign, "fb_push_campaign")
};

// What the player did in a club.
struct AnalyticsClubData : AnalyticsData {
  ANALYTICS(std::string, ClubId, "club.clubId")
  ANALYTICS(std::string, TargetUserId, "club.targetUserId")
  ANALYTICS(std::string, MessageType, "club.messageType")
};

struct AnalyticsClubPromotionData : AnalyticsClubData {
  ANALYTICS(std::string, NewMemberState, "club.newMemberState")
};

struct AnalyticsDonationRequestData : AnalyticsClubData {
  bool Successful() const { return Get<bool>("club.donation.successful").value_or(false); }
  void SetSuccessful(bool value) { Set<bool>("club.donation.successful", value); }
};

struct AnalyticsClubChestData : AnalyticsClubData {
  ANALYTICS(std::string, Id, "club.id")
  ANALYTICS(std::int32_t, NumericId, "club.numericId")
  ANALYTICS(std::string, SubId, "club.subId")
  ANALYTICS(std::string, ChestId, "club.chestId")
  ANALYTICS(bool, Claimed, "club.claimed")
  ANALYTICS(std::string, Action, "club.chestAction")
  ANALYTICS(std::int32_t, Target, "club.chest.target")
  ANALYTICS(std::string, Targets, "club.chest.targets")
  ANALYTICS(std::int32_t, StepsAnimated, "club.chest.stepsAnimated")
};

struct AnalyticsExperimentData : AnalyticsData {
  ANALYTICS(std::string, ExperimentName, "experiment.name")
  ANALYTICS(std::string, ExperimentGroup, "experiment.group")
};

struct AnalyticsShareData : AnalyticsData {
  ANALYTICS(std::string, ShareType, "share.type")
};

struct AnalyticsReferredInstallData : AnalyticsData {
  ANALYTICS(std::string, ReferrerId, "referredInstall.referrerId")
  ANALYTICS(std::string, ReferrerCognitoId, "referredInstall.referrerCognitoId")
  ANALYTICS(std::string, UsedShareType, "referredInstall.usedShareType")
};

struct AnalyticsReferredData : AnalyticsData {
  ANALYTICS(std::int32_t, State, "referred.state")
};

// What a service of others answered, as it came. Members of the object become texts; deeper ones stay JSON.
struct AnalyticsJsonData : AnalyticsData {
  AnalyticsJsonData(Json data, std::string_view prefix);
  const Json Data;
  const bool IsReadable;  // an object with members
};

}  // namespace Quorvel
