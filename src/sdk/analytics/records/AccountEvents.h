#pragma once

#include "sdk/analytics/records/Record.h"

// Accounts, consent and experiments.
namespace kl::analytics::event {

CHOICES(ComplianceOption, DataSharing)
CHOICES(ComplianceChoice, OptIn, OptOut)
CHOICES(ConsentManagementPlatform, Usercentrics)
CHOICES(AgeClass, Adult, Teen, Child)
CHOICES(IdentityProvider, Guest, Facebook, GooglePlay, GoogleSignIn, Apple, Cognito, PlayFab)
CHOICES(AuthenticationOperation, Login, Link, Unlink, ForceLink)
CHOICES(AuthenticationResult, Success, Fail, FailAccountLinkedToOtherPlayer)
CHOICES(KlidEventType, Viewed, Created, Connected, Updated, Disconnected)
CHOICES(KlidPathway, Indeterminate, EntryPoint, Splash, Register, Login, Logout)
NESTED(ComplianceOptionChoice, (ComplianceOption, option), (ComplianceChoice, choice))
FULL_EVENT(Compliance, 1221, (List<ComplianceOptionChoice>, choices))
FULL_EVENT(ConsentManagement, 1222, (ConsentManagementPlatform, consentManagementPlatform),
           (std::string, cmpDeviceId), (std::string, tcConsentString))
FULL_EVENT(AgeGateResult, 1207, (Maybe<AgeClass>, reportedAgeClass), (Maybe<AgeClass>, previousAgeClass))
FULL_EVENT(PlayerAuthentication, 1240, (Maybe<std::string>, playerId), (IdentityProvider, identityProvider),
           (AuthenticationOperation, authenticationOperation), (AuthenticationResult, authenticationResult))
NESTED(KlidProperties, (Maybe<bool>, wantsNews), (Maybe<bool>, remembered), (std::int32_t, totalConnected))
FULL_EVENT(KlidFlow, 1237, (KlidEventType, eventType), (std::string, klidPluginVersion),
           (Maybe<std::string>, klid), (KlidPathway, pathway), (std::string, screenId),
           (Maybe<std::string>, subScreenId), (Maybe<KlidProperties>, properties))
FULL_EVENT(AbTestGroup, 1203, (Dictionary<Maybe<std::string>>, experimentTreatments))
NESTED(Group, (std::string, groupId), (Maybe<std::string>, parentGroupId), (Maybe<std::string>, origin))
FULL_EVENT(GroupsAssigned, 1234, (List<Group>, groups))

}  // namespace kl::analytics::event
