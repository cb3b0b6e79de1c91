/*
 * Keeps the player's club in the configuration up to date and answers questions about its members.
 * News come in through FetchClub, which lets callers share one request, and the player's own
 * changes through HandleNewUsersClub; both lead to TakeOver, which swaps the record, raises
 * ClubInfoUpdated and hands the club to ClubDeeds for payment. A counter of own changes ties the
 * two paths together: a club asked for before such a change is thrown away and asked for again.
 */
#include "meta/clubs/ClubSettings.h"

#include "backend/AWSCognitoLambda.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "core/extension/JsonExtension.h"
#include "core/Logger.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "framework/settings/SettingPart.h"
#include "meta/clubs/ClubDeeds.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"

namespace Quorvel {

SETTING_PART(ClubSettings)

namespace {

using OwnClub = std::shared_ptr<PrivateClubProfile>;

std::string MyId() {
  const auto config = Lookups::Configuration();
  return config ? config->myLinkedCognitoId : "";
}

}  // namespace

bool ClubSettings::IsOverMinClubLevel() const {
  return Lookups::Progress().LevelIndex() >= Lookups::Config().ClubMinLevelIndex();
}

std::shared_ptr<PrivateClubProfile> ClubSettings::ClubProfile() const {
  const auto config = Lookups::Configuration();
  return config ? config->clubProfile : nullptr;
}

// An answer of the configuration brings another club, so the index belongs to the record it was made from.
const std::unordered_map<std::string, ClubMemberProfile*>& ClubSettings::ClubMembers() const {
  const auto club = ClubProfile();
  // membersOf_ holds the record, so the pointers in the index stay valid after the configuration
  // has let go of it. Only another record rebuilds the index: members added to the same one would
  // be missing.
  if (club != membersOf_) {
    clubMembers_.clear();
    if (club) {
      for (ClubMemberProfile& member : club->clubMembers) clubMembers_[member.userId] = &member;
    }
    membersOf_ = club;
  }
  return clubMembers_;
}

ClubMemberProfile* ClubSettings::FindMember(const std::string& userId) const {
  const auto& members = ClubMembers();
  const auto found = members.find(userId);
  return found == members.end() ? nullptr : found->second;
}

ClubMemberState ClubSettings::GetMyUserRole() const {
  const ClubMemberProfile* me = FindMember(MyId());
  return me ? me->state : ClubMemberState::unknown;
}

std::string ClubSettings::GetUserName(const std::string& cognitoId, const std::string& fallbackName) const {
  // Without a configuration MyId is empty, and an empty id must not pass for the player.
  if (cognitoId == MyId() && !cognitoId.empty()) return Lookups::Settings().Profile.UrlReadyProfileName();
  if (const ClubMemberProfile* member = FindMember(cognitoId)) return member->GetEscapedName();
  return fallbackName.empty() ? Translate(UnknownNameLocTag) : fallbackName;
}

bool ClubSettings::IsNewMessage(const ClubChatMessage& message) const {
  return message.timestamp > LastMessageSeenTimestamp.Value() && message.ownerId != MyId();
}

void ClubSettings::GetUpdatedClubInformation(Refreshed afterAction) {
  if (!nextAvailableUpdate_.IsDue()) return afterAction(nullptr, false);
  // The 5,000 ms run from the request, not the answer, so a failed one uses them up too. A caller
  // within that time hears nullptr and false at once.
  nextAvailableUpdate_.Wait(CooldownSecondsUntilNextRequest * 1000);
  FetchClub({.OnResult = [afterAction](const OwnClub& club) { afterAction(club, true); },
             .OnError = [afterAction](const Json&) { afterAction(nullptr, false); },
             .OnException = [afterAction](const CloudFrontException&) { afterAction(nullptr, false); }});
}

// Who asks while an answer is on its way waits for that one.
struct ClubSettings::Fetch {
  std::vector<LambdaHandlers<const OwnClub&>> Waiting;
};

void ClubSettings::FetchClub(LambdaHandlers<const OwnClub&> handlers) {
  const bool isUnderWay = fetch_ != nullptr;
  if (!isUnderWay) fetch_ = std::make_shared<Fetch>();
  fetch_->Waiting.push_back(std::move(handlers));
  if (!isUnderWay) AskForClub();
}

void ClubSettings::AskForClub() {
  // What was asked before the player's own latest change may not know of it, and what was asked for the
  // player before him tells nothing of his club.
  const auto isOld = [this, changes = ownChanges_, player = MyId()] {
    return changes != ownChanges_ || player != MyId();
  };
  const auto tell = [this](auto handler, const auto& answer) {
    // Cleared before the handlers run, so one that calls FetchClub starts a new request instead of
    // adding to the list being walked.
    const auto fetch = std::exchange(fetch_, nullptr);
    for (const auto& one : fetch->Waiting) {
      if (one.*handler) Guarded("answer with the club", [&] { (one.*handler)(answer); });
    }
  };
  using Handlers = LambdaHandlers<const OwnClub&>;
  const auto onResult = [=, this](const OwnClub& club) {
    // fetch_ stays set, so those waiting hear the later answer. The new round notes the counter
    // and the player afresh.
    if (isOld()) return AskForClub();
    TakeOver(club);
    tell(&Handlers::OnResult, club);
  };
  const auto onError = [=, this](const Json& error) {
    // Only this code takes the club away, and only when the answer isn't old; after other errors
    // the known club stays.
    const bool isNoMember = Extension::GetErrorCode(error) == ErrorCodes::permissionDenied;
    if (isNoMember && isOld()) return AskForClub();
    if (isNoMember && IsInClub()) TakeOver(nullptr);
    tell(&Handlers::OnError, error);
  };
  const auto onException = [tell](const CloudFrontException& exception) {
    tell(&Handlers::OnException, exception);
  };
  Lookups::Servers().GetPrivateClubProfile(
      ClubInformation::all, {.OnResult = onResult, .OnError = onError, .OnException = onException});
}

void ClubSettings::HandleNewUsersClub(std::shared_ptr<PrivateClubProfile> usersClub) {
  // Counted first, so an answer still on its way is already old when listeners in TakeOver ask
  // again.
  ++ownChanges_;
  TakeOver(std::move(usersClub));
}

void ClubSettings::TakeOver(std::shared_ptr<PrivateClubProfile> usersClub) {
  const auto configuration = Lookups::Configuration();
  // Must be read before the record is swapped. Going from no club to one then shows as WasInClub
  // false with IsInClub true, and only that resets the seen messages.
  WasInClub.SetValue(configuration->clubProfile != nullptr);
  const auto isMe = [](const ClubMemberProfile& member) { return member.userId == MyId(); };
  // Servers that don't say who he is don't say either that he is no member.
  if (usersClub && !MyId().empty() && std::ranges::none_of(usersClub->clubMembers, isMe)) {
    Logger::Log(LogCode::GotClubWithoutUserAsMember, "Got club profile without you as a member",
                fmt::format("ClubId {}", usersClub->clubId));
    usersClub = nullptr;
  }
  configuration->clubProfile = std::move(usersClub);
  if (IsInClub() && !WasInClub.Value()) LastMessageSeenTimestamp.SetValue(0);  // all of it is news
  ClubInfoUpdated.Raise();
  // Read afresh, since a listener may have replaced the club during the event.
  if (const auto club = ClubProfile()) ClubDeeds::PayWhatCounted(*club);
}

void ClubSettings::SaveBoardGameMessageData(const std::string& message, ClubSystemChatMessageType messageType,
                                            const std::string& eventId, int completedChapter) {
  std::string key = fmt::format("{}_{}", eventId, NameOf(messageType));
  // Chapters 2 and 3 of one event get records of their own; otherwise a message of the same type
  // and event overwrites the earlier one.
  if (messageType == ClubSystemChatMessageType::completeChapter) key += fmt::format("_{}", completedChapter);
  BoardGameMessageSettings& record = BoardGameMessages[key];
  record.EventId.SetValue(eventId);
  record.MessageType.SetValue(static_cast<int>(messageType));
  record.CompletedChapter.SetValue(completedChapter);
  record.TimeStamp.SetValue(Clock::UtcNow());
  record.Message.SetValue(message);
}

}  // namespace Quorvel
