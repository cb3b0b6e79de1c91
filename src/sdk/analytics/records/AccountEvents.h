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
EVENT(Compliance, 1221, (List<ComplianceOptionChoice>, choices))
EVENT(ConsentManagement, 1222, (ConsentManagementPlatform, consentManagementPlatform),
      (std::string, cmpDeviceId), (std::string, tcConsentString))
EVENT(AgeGateResult, 1207, (Maybe<AgeClass>, reportedAgeClass), (Maybe<AgeClass>, previousAgeClass))
EVENT(PlayerAuthentication, 1240, (Maybe<std::string>, playerId), (IdentityProvider, identityProvider),
      (AuthenticationOperation, authenticationOperation), (AuthenticationResult, authenticationResult))
NESTED(KlidProperties, (Maybe<bool>, wantsNews), (Maybe<bool>, remembered), (std::int32_t, totalConnected))
EVENT(KlidFlow, 1237, (KlidEventType, eventType), (std::string, klidPluginVersion),
      (Maybe<std::string>, klid), (KlidPathway, pathway), (std::string, screenId),
      (Maybe<std::string>, subScreenId), (Maybe<KlidProperties>, properties))
EVENT(AbTestGroup, 1203, (Dictionary<Maybe<std::string>>, experimentTreatments))
NESTED(Group, (std::string, groupId), (Maybe<std::string>, parentGroupId), (Maybe<std::string>, origin))
EVENT(GroupsAssigned, 1234, (List<Group>, groups))

}  // namespace kl::analytics::event
