#pragma once

#include "sdk/analytics/records/Record.h"
#include "sdk/analytics/records/Shared.h"

// Loading, foreground and background, settings and errors of the application.
namespace kl::analytics::event {

CHOICES(AppInitTimeline, LoadStart, LoadEnd)
CHOICES(AppOpenMethod, standard, localNotification, pushNotification, URL)
CHOICES(Orientation, Portrait, Landscape, Both)
CHOICES(AppPopupSource, CRM, Game)
CHOICES(AppPopupAction, Ok, Cancel, Close, Custom)
FULL_EVENT(AppInit, 1213, (AppInitTimeline, timeline), (Given<List<Identifier>>, identifiers))
FULL_EVENT(AppForegroundedAndInit, 1212, (List<Identifier>, identifiers), (GameBalances, balances),
           (AppOpenMethod, openMethod), (Maybe<PlayerState>, playerState),
           (Maybe<std::string>, openInfo, NoDefault()), (Maybe<std::int32_t>, currentTZOffsetMinutes),
           (Maybe<std::string>, deviceFamily), (Maybe<std::string>, deviceModel),
           (Maybe<ConnectionType>, connection), (Given<Dictionary<std::string>>, libraryVersions),
           (Maybe<std::string>, locale), (Maybe<std::string>, os), (Maybe<std::string>, browserName),
           (Maybe<std::string>, pushNotificationToken, NoDefault()))
FULL_EVENT(AppBackgrounded, 1210, (List<Identifier>, identifiers), (GameBalances, balances),
           (Maybe<PlayerState>, playerState), (Maybe<std::int32_t>, sessionDurationMS),
           (Maybe<std::int32_t>, currentTZOffsetMinutes), (Maybe<std::string>, deviceFamily),
           (Maybe<std::string>, deviceModel), (Maybe<ConnectionType>, connection),
           (Given<Dictionary<std::string>>, libraryVersions), (Maybe<std::string>, locale),
           (Maybe<std::string>, os), (Maybe<std::string>, browserName))
FULL_EVENT(AppSettings, 1215, (Maybe<Orientation>, orientation), (Maybe<std::int32_t>, musicVolume),
           (Maybe<std::int32_t>, sfxVolume), (Maybe<bool>, notificationsEnabled),
           (Maybe<std::string>, inGameSelectedLanguage), (Given<Dictionary<std::string>>, customSettings))
FULL_EVENT(AppError, 1211, (std::string, errorId), (Maybe<std::string>, errorDescription),
           (Maybe<PlayerState>, playerState))
FULL_EVENT(AppPopup, 1214, (std::string, popupId), (AppPopupSource, source), (AppPopupAction, action),
           (Maybe<std::string>, customAction), (Maybe<PlayerState>, playerState))
FULL_EVENT(AnalyticsClientError, 1208, (Maybe<std::string>, errorDescription),
           (Maybe<std::string>, stackTrace))
PLAIN_EVENT(Install, 581, (std::string, source), (std::string, eventJson))
SDK_INTERNAL(AnalyticsClientError, AppBackgrounded)

}  // namespace kl::analytics::event
