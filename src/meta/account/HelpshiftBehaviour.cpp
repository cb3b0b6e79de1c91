#include "meta/account/HelpshiftBehaviour.h"

#include "backend/CredentialsObject.h"
#include "backend/records/ClubRecords.h"
#include "base/Text.h"
#include "core/services/InitializationReports.h"
#include "core/services/Localization.h"
#include "engine/platform/Device.h"
#include "framework/config/GameConfiguration.h"
#include "meta/account/AccountDeletion.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "sdk/services/RuvexService.h"

namespace Quorvel {

COMPONENT(HelpshiftBehaviour, Component, FIELDS(),
          METHODS(newConversationStarted, userRepliedToConversation, conversationEnded))

namespace {

constexpr const char* issueFieldsKey = "HSCUSTOMISSUEFIELDKEY";
constexpr const char *line = "sl", *number = "n", *flag = "b";  // kinds of issue fields

void SetField(Json& fields, std::string_view name, const char* kind, const std::string& value) {
  fields.Set(name, Json::List{kind, value});
}

// With a client library on the device.
class HelpshiftRuntime : public IHelpshift {
 public:
  HelpshiftRuntime(ISupportSdk& sdk, const Json& settings, const std::string& objectName) : sdk_(sdk) {
    Json configuration;
    configuration.Set(settings["objectNameKey"].Text(), objectName);
    sdk_.Install(settings["platformId"].Text(), settings["domain"].Text(), configuration);
  }
  bool Available() const override { return true; }

  bool ShowSupport() override {
    const std::string device = Kelvora::RuvexManager::GetRUVEX();
    const auto config = Lookups::Configuration();
    const std::string linkedId = config ? config->myLinkedCognitoId : "";
    Json extra, fields, configuration;
    extra.Set("backendId", IsBlank(linkedId) ? device : linkedId);
    extra.Set("clubId", config ? config->ClubId() : "");
    extra.Set("totalPaymentTier", fmt::format("{}", Lookups::Settings().Segmentation.TotalTier.Value()));
    SetField(fields, "game", line, HelpshiftBehaviour::GameName);
    SetField(fields, "client_id", number, device);
    SetField(fields, "extra_data", number, extra.Write());
    SetField(fields, "device_id", number, device);
    const std::optional<std::string> facebookId = FacebookId();
    SetField(fields, "facebook_connected", flag, facebookId ? "true" : "false");
    SetField(fields, "game_level", number, fmt::format("{}", Lookups::Progress().CurrentLevelNumber()));
    if (facebookId) SetField(fields, "facebook_id", number, *facebookId);
    configuration.Set(issueFieldsKey, std::move(fields));
    sdk_.ShowFAQs(configuration);
    return true;
  }

  void ShowDeleteAccountConversation(const std::string& siwaId) override {
    const std::string device = Kelvora::RuvexManager::GetRUVEX();
    Json fields, configuration;
    SetField(fields, "category", line, "Account Deletion Request");
    SetField(fields, "siwa_id", line, siwaId);
    for (const char* name : {"client_id", "device_id", "klid"}) SetField(fields, name, line, device);
    if (const auto facebookId = FacebookId()) SetField(fields, "facebook_id", line, *facebookId);
    configuration.Set("conversationPrefillText",
                      Translate(HelpshiftBehaviour::DeleteAccountPrefilledMessageLocTag));
    configuration.Set("HSCUSTOMMETADATAKEY").Set("HSTAGSKEY", Json::List{"ios_account_deletion_request"});
    configuration.Set(issueFieldsKey, std::move(fields));
    sdk_.ShowConversation(configuration);
  }

 private:
  static std::optional<std::string> FacebookId() {
    return Lookups::Player().LoginIdOf(ThirdPartyLoginTypes::Facebook);
  }

  ISupportSdk& sdk_;
};

// Without one: the support's page on the web, and nobody who has to confirm a deletion.
class HelpshiftDummy : public IHelpshift {
 public:
  HelpshiftDummy(Device& device, std::string portal) : device_(device), portal_(std::move(portal)) {}
  bool Available() const override { return false; }
  bool ShowSupport() override { return device_.OpenAddress(portal_); }
  void ShowDeleteAccountConversation(const std::string&) override {}

 private:
  Device& device_;
  const std::string portal_;
};

}  // namespace

void HelpshiftBehaviour::OnWake() {
  sdk_ = std::make_unique<HelpshiftDummy>(GetEngine().System<Device>(),
                                          LoadServerDocument("supportAsset")["portal"].Text());
}

Routine HelpshiftBehaviour::Start() {
  FireStateChanged("HelpshiftBehaviour", InitializationState::Starting);
  if (ISupportSdk* sdk = Service<ISupportSdk>::Get())  // it may have provided itself as it woke
    sdk_ = std::make_unique<HelpshiftRuntime>(*sdk, LoadServerDocument("supportAsset"), Object().Name());
  FireStateChanged("HelpshiftBehaviour", InitializationState::Started);
  co_yield {};
}

Routine HelpshiftBehaviour::LateStart() {
  if (IsDeletionAgreed()) AskAgreed();
  co_return;
}

void HelpshiftBehaviour::AskAgreed() {
  question_.Stop();
  question_ = StartRoutine(DeleteAgreedAccount(), RoutineTime::Unscaled);
}

void HelpshiftBehaviour::ShowDeleteAccountConversation(const std::string& siwaId) {
  initializingAccountDeletion_ = true;
  Sdk().ShowDeleteAccountConversation(siwaId);
}

// Kept with the progress, as the answer may take days, and on the device, as his game may have been replaced
// by then.
bool HelpshiftBehaviour::AwaitingForDeletionConfirmation() const {
  return Lookups::Progress().AwaitingAccountDeletionConfirmation.Value() || IsDeletionRequested();
}
void HelpshiftBehaviour::SetAwaiting(bool isAwaiting) {
  Lookups::Progress().AwaitingAccountDeletionConfirmation.SetValue(isAwaiting);
  SetDeletionRequested(isAwaiting);
}

void HelpshiftBehaviour::newConversationStarted(const std::string&) {
  if (std::exchange(initializingAccountDeletion_, false)) SetAwaiting(true);
}
void HelpshiftBehaviour::userRepliedToConversation(const std::string& message) {
  if (!AwaitingForDeletionConfirmation() || !message.contains('1')) return;
  AgreeToDeletion();
  SetAwaiting(false);
  AskAgreed();
}
void HelpshiftBehaviour::conversationEnded() { SetAwaiting(false); }

}  // namespace Quorvel
