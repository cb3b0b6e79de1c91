/*
 * Keeps the referral rules and data current, makes and shares the player's links, and works
 * through those he opens. An opened link passes two queues: OnFrame waits until the player is
 * known before it opens the place named in the link, then holds back what can be claimed until he
 * may receive goods. Links to share are prepared ahead for the channels and kept in the saved
 * ReferralSetting, where ShareReferralLink looks first.
 */
#include "meta/referral/ReferralHelper.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/AccountRecords.h"
#include "backend/AWSCognitoLambda.h"
#include "backend/DeploymentSettings.h"
#include "backend/logins/FacebookClient.h"
#include "backend/OutsideAnswer.h"
#include "base/Contains.h"
#include "base/Text.h"
#include "commands/CommandBehaviour.h"
#include "core/extension/StringExtensions.h"
#include "core/services/InitializationReports.h"
#include "core/services/Localization.h"
#include "core/services/Sharing.h"
#include "engine/platform/Device.h"
#include "framework/config/ConfigSection.h"
#include "framework/DataFramework.h"
#include "meta/inbox/InboxHelper.h"
#include "meta/referral/PopupReferred.h"
#include "meta/referral/ReferralSetting.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/flow/ShowAndWait.h"

namespace Quorvel {

COMPONENT(ReferralHelper, Component)

namespace {

ReferralSetting& Saved() { return *Lookups::Progress().Referral; }

std::string PartOf(const std::map<std::string, std::string>& link, const char* name) {
  const auto found = link.find(name);
  return found == link.end() || IsBlank(found->second) ? std::string() : found->second;
}

// One that the device has.
bool OpenChannel(ShareType shareType, const std::string& link) {
  using ReferralLinks::EscapeText;
  const std::string subject = Translate("referral_subject"),
                    body = Extension::FormatWith(Translate("referral_body"), link, Saved().SharingId.Value());
  ISharing* phone = Service<ISharing>::Get();
  switch (shareType) {
    case ShareType::Facebook:
      Service<IFacebookClient>::Get()->ShareLink(link, subject, "");
      return true;
    case ShareType::WhatsApp:
      // Subject and body become part of an address here, so they are escaped together with the
      // line break; the chooser below takes them as plain text.
      return phone->OpenAddress("whatsapp://send?text=" + EscapeText(subject + "\n" + body));
    case ShareType::Email:
      return DataFramework::Instance()->GetEngine().System<Device>().OpenAddress(
          fmt::format("mailto:?subject={}&body={}", EscapeText(subject), EscapeText(body)));
    case ShareType::SMS:
      return phone->OpenAddress("sms:?body=" + EscapeText(subject + "\n" + body));
    case ShareType::Other:
      return phone->ShowChooser("Invite", subject, body);
  }
  return false;
}

}  // namespace

void ReferralHelper::OnStart() {
  FireStateChanged("ReferralHelper", InitializationState::Starting);
  // Emptied as it is read, so a later start does not handle the same link again.
  if (!OpenedLink.empty()) OnDynamicLinkReceived(std::exchange(OpenedLink, ""));
}

bool ReferralHelper::IsPlayerKnown() {
  return DataFramework::IsNotNull() && Lookups::UserData().IsInitialized() &&
         Lookups::Servers().HasFinishedGetConfiguration;
}

void ReferralHelper::OnFrame() {
  if (!IsPlayerKnown()) return;
  // Done once, in the first frame with a known player, because the links are made from his code
  // and kept in his progress.
  if (!std::exchange(hasLinks_, true)) {
    InitShareLinks();
    FireStateChanged("ReferralHelper", InitializationState::Started);
  }
  // The queue is swapped for an empty one before the loop, here and for the claims below, so a
  // link added meanwhile waits for a later pass and cannot disturb the iteration.
  for (const LinkParts& link : std::exchange(receivedLinks_, {})) {
    OpenPlace(link);
    if (link.contains("referrer") || link.contains("rwb")) unclaimedLinks_.push_back(link);
  }
  if (unclaimedLinks_.empty() || !Lookups::UserData().MayReceiveGoods()) return;
  for (const LinkParts& link : std::exchange(unclaimedLinks_, {})) Claim(link);
}

// --- rules and data

const ReferralConfig& ReferralHelper::Config() const {
  const auto configuration = Lookups::Configuration();
  // Compares the configuration object, not its contents. The weak pointer keeps no old
  // configuration alive, and once that has expired, a new one at the same address still counts as
  // new.
  if (configOf_.lock() != configuration) {
    config_ = ConfigSection<ReferralConfig>(*configuration, &GameConfigData::referral);
    configOf_ = configuration;
  }
  return config_;
}

// Config has to run before data is set: a configuration not read until then would otherwise
// replace the new data at the next call.
void ReferralHelper::SetData(const ReferralData& data) {
  Config();  // the next answer of the configuration counts again
  config_.data = data;
  DataChanged.Raise();
}

void ReferralHelper::HandleReferred(const ReferralData& data, const std::string& code,
                                    const std::string& shareType) {
  SetData(data);
  const auto record = std::make_shared<AnalyticsReferredInstallData>();
  record->SetReferrerId(code);
  if (data.referrer) record->SetReferrerCognitoId(data.referrer->cognitoId);
  record->SetUsedShareType(shareType);
  Lookups::Analytics().FireReferredInstalled(record, AnalyticsFireMode::Instant);
}

void ReferralHelper::UpdateReferralState() {
  if (!Config().GetIsReferred()) return;
  const ReferralState state = Config().CalculateCurrentReferralState();
  if (static_cast<int>(state) == Saved().LastSyncedState.Value()) return;
  const auto onResult = [state] {
    // Saved only with the servers' answer, so after a failed call the state still differs and the
    // next UpdateReferralState sends it again.
    Saved().LastSyncedState.SetValue(static_cast<int>(state));
    const auto record = std::make_shared<AnalyticsReferredData>();
    record->SetState(static_cast<int>(state));
    Lookups::Analytics().FireReferralStateUpdated(record, AnalyticsFireMode::Instant);
  };
  Lookups::Servers().UpdateReferralState(state, {.OnResult = onResult});
}

// --- links that the player shares

void ReferralHelper::InitShareLinks() {
  ReferralSetting& kept = Saved();
  const std::string code = Config().GetReferralId().value_or("");
  const std::string& address = DeploymentSettings::Get().BaseDynamicLinkUrl;
  // Kept links hold only for the version, code and address they were made with, and a change in
  // one of these drops them all. This also replaces links made before the player had a code.
  if (kept.SharingVersion.Value() != SharingVersion || kept.SharingId.Value() != code ||
      kept.SharingAddress.Value() != address) {
    kept.SharingVersion.SetValue(SharingVersion);
    kept.SharingId.SetValue(code);
    kept.SharingAddress.SetValue(address);
    kept.SharingLinks.Reset();
  }
  using enum ShareType;
  for (const ShareType type : {Facebook, WhatsApp, Email, SMS, Other}) {
    // A channel that has its link is left alone, so calling this again before each sharing asks
    // only for the missing ones.
    if (!IsBlank(kept.SharingLinks[NameOf(type)].Value())) continue;
    CreateReferralLink(type, [type, code](const std::string& link) {
      // A late answer may be one for the code that he had before.
      if (DataFramework::IsNotNull() && Saved().SharingId.Value() == code)
        Saved().SharingLinks[NameOf(type)].SetValue(link);
    });
  }
}

void ReferralHelper::CreateReferralLink(ShareType shareType, std::function<void(const std::string&)> onEnd) {
  const std::string link = ReferralLinks::LongLink(Config().GetReferralId().value_or(""), shareType);
  ILinkShortener* shortener = Service<ILinkShortener>::Get();
  if (!shortener) return onEnd(link);
  // The timer and the shortener share this one answer, and only the first call gets through. After
  // 5 seconds the timer's empty text selects the long link, and a short one arriving in the sixth
  // second is ignored.
  const auto answer = OnceOnMainThread(std::function(
      [link, onEnd](std::string shorter) { onEnd(shorter.empty() ? link : std::move(shorter)); }));
  Commands::RunOnUnscaled(Commands::DelayedAction(LongestShortening, [answer] { answer(""); }), *this);
  shortener->Shorten(link, answer);
}

void ReferralHelper::ShareReferralLink(ShareType shareType) {
  InitShareLinks();  // the player may have got his code since
  const Setting<std::string>* kept = Saved().SharingLinks.Find(NameOf(shareType));
  if (kept && kept->Value().starts_with("https://")) return ShareLink(shareType, kept->Value());
  // Sharing then waits for the answer, which with a slow shortener takes up to LongestShortening.
  CreateReferralLink(shareType, [shareType](const std::string& link) { ShareLink(shareType, link); });
}

bool ReferralHelper::CanShare(ShareType shareType) {
  if (shareType == ShareType::Facebook) {
    const IFacebookClient* network = Service<IFacebookClient>::Get();
    return network && network->IsInitialized();
  }
  const ISharing* phone = Service<ISharing>::Get();
  // Mail works without the sharing service; WhatsApp needs both the service and its own app.
  return shareType == ShareType::Email ||
         (phone && (shareType != ShareType::WhatsApp || phone->IsInstalled("com.whatsapp")));
}

void ReferralHelper::ShareLink(ShareType shareType, const std::string& link) {
  // CanShare has to come first, because OpenChannel uses the services without checking them for
  // null. A channel that did not open is not reported to analytics.
  if (!CanShare(shareType) || DataFramework::IsNull() || !OpenChannel(shareType, link)) return;
  const auto record = std::make_shared<AnalyticsShareData>();
  record->SetShareType(std::string(NameOf(shareType)));
  Lookups::Analytics().FireReferralLinkShared(record, AnalyticsFireMode::Instant);
}

// --- links that he opens

void ReferralHelper::OnDynamicLinkReceived(const std::string& link) {
  // The link is read and queued on the main thread, where OnFrame empties the queue, so no lock is
  // needed.
  OnMainThread(WhileAlive(*this, [this, link] { receivedLinks_.push_back(ReferralLinks::Read(link)); }));
}

void ReferralHelper::OpenPlace(const LinkParts& link) {
  const std::string location = PartOf(link, "location");
  const auto number = ToNumber<int>(location);
  if (const auto popup =
          number ? std::optional(static_cast<PopupLink>(*number)) : EnumFrom<PopupLink>(location, true))
    DataFramework::Instance()->InboxHelper().SetLink(*popup);
}

// On a new device an old player's level reads 0 until his game has come.
void ReferralHelper::Claim(const LinkParts& link) {
  // The limit itself still counts: with 5, a player at index 5 can be referred and one at 6
  // cannot. Without rules the limit is -1, which an index from 0 never meets.
  if (const std::string code = PartOf(link, "referrer");
      !code.empty() && Lookups::Progress().LevelIndex() <= Config().GetMaxLevelToBeReferred())
    BecomeReferee(code, PartOf(link, "share_type"));
  // Independent of the referrer, so one link can carry both, and a player beyond the level limit
  // still gets this reward.
  if (const std::string key = PartOf(link, "rwb"); !key.empty()) GrantLinkReward(key);
}

void ReferralHelper::BecomeReferee(const std::string& code, const std::string& shareType) {
  Lookups::Servers().UpdateReferrer(
      code, {.OnResult = [self = Handle<ReferralHelper>(this), code, shareType](const ReferralData& data) {
        if (!self) return;
        self->HandleReferred(data, code, shareType.empty() ? "UnknownDeeplinking" : shareType);
        // The title still stands there, without texts.
        const auto welcome = [self, code]() -> CommandDelegate {
          // Checked again because the queue may run this long after the answer. The texts are
          // built only now, from the rules and data of that moment.
          if (!self) return Commands::None();
          return ShowAndWait<PopupReferred>(ReferredData::From(self->Config(), code));
        };
        DataFramework::Instance()->InboxHelper().Enqueue(
            "welcome of a friend",
            Commands::Sequence(PopupManager::Instance().WaitTillSafe(), Commands::Defer(welcome)));
      }});
}

// Once for each key, also when its bundle is missing.
void ReferralHelper::GrantLinkReward(const std::string& key) {
  const auto configuration = Lookups::Configuration();
  const std::string* bundleId = configuration->notificationRewards.Find(key);
  auto& claimed = Lookups::Settings().ClaimedDeeplinkRewards;
  std::vector<std::string> keys = claimed.ParsedValue();
  // A key that the configuration does not know is not marked, so the same link can still pay once
  // it is configured.
  if (!bundleId || Contains(keys, key)) return;
  const auto bundle = configuration->GetBundleById(*bundleId);
  keys.push_back(key);
  // Marked before the grant, so opening the link again finds the key already used.
  claimed.SetParsedValue(std::move(keys));
  if (!bundle) return;
  const Bundle paid = Grant(*bundle, "Notification", "Notification");
  PopupManager::Instance().ShowBundlePopups(paid, {.waitForMenu = true});
}

}  // namespace Quorvel
