/*
 * Turns the server's JSON entries into gifts of the right kind, and holds what differs between the
 * kinds: when one may be claimed, which goods it brings, how it is recorded and how it is shown.
 * ReadRequest finds the kind by its type and lets the table's reader fill it. For a support gift,
 * MayGiveGoods has to come before the payment, because it puts the bundle that counts into
 * `bundle`. After the payment Show hands the result to the Inbox, as a command in the queue or as
 * a contribution.
 */
#include "meta/inbox/UnclaimedRequest.h"

#include "analytics/records/GameRecords.h"
#include "backend/records/ClubRecords.h"
#include "base/Records.h"
#include "base/Text.h"
#include "core/Assert.h"
#include "core/Logger.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/inbox/Inbox.h"
#include "meta/missions/MissionsSetting.h"
#include "meta/rewards/HeldGoods.h"
#include "meta/tournaments/TournamentMoments.h"
#include "player/Bundles.h"
#include "player/device/ScreenObserver.h"
#include "player/Lookups.h"
#include "player/Profiles.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

using Type = UnclaimedRequest::Type;
ENUM(UnclaimedRequest::Type, None, Support, Tournament, Donation, WeeklyStat)
RECORD(UnclaimedRequest, redeemCode, bundleId, bundle)
RECORD_OF(SupportRequest, UnclaimedRequest)
RECORD_OF(ContributedRequest, UnclaimedRequest, contributorId, contributorName, donationRequestId)
RECORD_OF(DonationRequest, ContributedRequest)
RECORD_OF(WeeklyStatRewardRequest, ContributedRequest)

namespace {

// Ends in one of three ways: with the request, with null and a log entry for a broken one, or with
// null and no log entry for goods that this program doesn't know.
template <class T>
UnclaimedRequestPointer ReadAs(const Json& entry) {
  const auto request = std::make_shared<T>();
  Reading reading({.FromServer = true});
  FromJson(entry, *request, reading);
  // Checked only when nothing else went wrong, so that an earlier problem is the one that gets
  // logged.
  if (reading.Problems.empty() && request->redeemCode.empty()) reading.Refuse("no redeemCode");
  if (reading.Problems.empty()) {
    // Take an entry whose bundle holds only unknown goods. If it also has a bundleId, it comes
    // through with an empty `bundle`, and the id can be looked up later; without a bundleId the
    // result is null.
    const bool isUnknown = request->bundle && HasOnlyUnknownGoods(*request->bundle, entry["bundle"]);
    if (isUnknown) request->bundle.reset();  // the configuration's own may do
    return isUnknown && request->bundleId.empty() ? nullptr : request;
  }
  Logger::Log(LogCode::RequestParseError, reading.Problems.front(), entry["type"].Text());
  return nullptr;
}

struct Kind {
  Type Of;
  UnclaimedRequestPointer (*Read)(const Json& entry);
};
// None has no row, so an entry of that type gives no request.
constexpr Kind kinds[] = {
    {Type::Support, ReadAs<SupportRequest>},
    {Type::Tournament, ReadAs<TournamentGift>},
    {Type::Donation, ReadAs<DonationRequest>},
    {Type::WeeklyStat, ReadAs<WeeklyStatRewardRequest>},
};

// The type may come as a name or as a number. Numbers follow the order of the enum, "1" being
// Support and "2" Tournament, so new kinds belong at its end.
std::optional<Type> TypeOf(const Json& entry) {
  const std::string& name = entry["type"].Text();
  // The cast checks no range. A number such as "9" matches no row in `kinds`, and ReadRequest then
  // gives null.
  if (const auto number = ToNumber<int>(name)) return static_cast<Type>(*number);
  return EnumFrom<Type>(name, true);
}

// Fills in what both gifts from club members share; the group of the reason is left to the caller.
void DescribeGift(AnalyticsItemReceivedData& record, const ContributedRequest& request,
                  const std::string& reason) {
  record.Action = kl::analytics::event::Action::SocialGift;
  record.SetSenderId(
      kl::analytics::event::Identifier{kl::analytics::event::IdType::BackendId, request.contributorId});
  record.SetReason(reason);
}

}  // namespace

UnclaimedRequestPointer ReadRequest(const Json& entry) {
  const auto type = TypeOf(entry);
  const auto kind = std::ranges::find_if(kinds, [&](const Kind& one) { return one.Of == type; });
  return kind == std::end(kinds) ? nullptr : kind->Read(entry);
}

// Its sticker packs go into the next album where one is just over.
bool SupportRequest::CanBeClaimedNow() const {
  // Looks at `bundle` as it stands and doesn't look up bundleId.
  const bool hasPacks = bundle && !bundle->cardPacks.empty();
  return DataFramework::Instance()->ScreenObserver().IsMenuScreen() && !(hasPacks && AlbumSwitch::IsEndDue());
}

// False in one case only: an id is given, no bundle came along, and the configuration doesn't know
// the id.
bool UnclaimedRequest::HasKnownBundle() const {
  return bundleId.empty() || bundle || Lookups::Configuration()->GetBundleById(bundleId);
}

bool SupportRequest::IsKnown() const { return HasKnownBundle(); }
// The configuration's own bundle counts before the one that came along.
bool SupportRequest::MayGiveGoods() {
  // Without an id there is nothing to look up, and the bundle that came along decides.
  if (bundleId.empty()) return bundle.has_value();
  if (const auto known = Lookups::Configuration()->GetBundleById(bundleId)) {
    bundle = UpdatedGoldCopy(*known, 0);
  } else {
    // Reports that the server's bundle stands in for one the configuration lacks. If none came
    // along either, there is nothing to report and the gift brings no goods.
    Assert::IsFalse(bundle.has_value(), "used server bundle " + bundleId);
  }
  return bundle.has_value();
}

void SupportRequest::Describe(AnalyticsItemReceivedData& record) const {
  record.SetReason("SupportRequest");
  record.SetReasonGroup("SupportRequest");
}
void DonationRequest::Describe(AnalyticsItemReceivedData& record) const {
  DescribeGift(record, *this, "DonationRequestReceive");
  record.SetReasonGroup("DonationRequest");
}
void WeeklyStatRewardRequest::Describe(AnalyticsItemReceivedData& record) const {
  DescribeGift(record, *this, "WeeklyStatReceiveWeeklyStat");
  record.SetReasonGroup("WeeklyStats");
}

void SupportRequest::Show(Inbox& inbox, const std::optional<Bundle>& paid) const {
  if (!paid) return;
  inbox.Enqueue(HoldGoldUntilShown(paid->goods, PopupManager::Instance().ShowBundlePopupsAndWaitForClose(
                                                    *paid, {.headerText = Translate("support_gift")})));
}

// Puts the name into a temporary profile, so that it goes through the same cleaning and escaping
// as the name of a profile. CleanTexts has to run before the escaped name is read.
std::string ContributedRequest::EscapedContributorName() const {
  BaseProfile contributor;
  contributor.name = contributorName;
  CleanTexts(contributor);
  return contributor.GetEscapedName();
}
// The mission counts the donation even when no goods were paid; only the contribution needs them.
void DonationRequest::Show(Inbox& inbox, const std::optional<Bundle>& paid) const {
  MissionsSetting::Update(MissionType::GetDonation, 1);
  if (paid) inbox.AddContribution(Inbox::RequestType::Donation, EscapedContributorName(), *paid);
}
void WeeklyStatRewardRequest::Show(Inbox& inbox, const std::optional<Bundle>& paid) const {
  if (paid) inbox.AddContribution(Inbox::RequestType::WeeklyStat, EscapedContributorName(), *paid);
}

}  // namespace Quorvel
