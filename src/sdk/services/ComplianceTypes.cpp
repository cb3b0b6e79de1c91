#include "sdk/services/ComplianceTypes.h"

#include "base/Files.h"
#include "base/Records.h"
#include "sdk/common/Log.h"
#include "sdk/common/Storage.h"

namespace Kelvora {

namespace fs = std::filesystem;
using Quorvel::Json;

ENUM(AgeClass, UnknownAge, Adult, Teen, Child)
ENUM(AgeAction, DoNothing, ShowAgeGate, UpdateAge)
ENUM(ComplianceOption, DataSharing)
ENUM(PermissionValue, Restricted, Conditional, Permitted)
ENUM(PermissionName, SocialNetworks, EmailCampaigns, FirstPartyEmailLogin, BehavioralMarketingAdvertising,
     PushNotifications, PromotionalLanguage, Chat, ClubsTeams, ShowIdfaConsent, ShowCmp)
RECORD(ComplianceState, ComplianceStatus, PendingClassAge, CountryCode, Timestamp, Action, AgeClass,
       PreviousAgeClass, DeviceId, CoppaId)
RECORD(Ages, countries, ageGate, adult, teen)
RECORD(PermissionData, ageGate, compliance)
RECORD(Permission, child, teen, adult)

namespace {

// The oldest library knew whether somebody is old enough, and no more.
enum class OldCoppaType { UnknownAge, UnderAge, OfAge };
struct OldCoppaState {
  OldCoppaType Type{};
  std::optional<std::string> CoppaId;
};
ENUM(OldCoppaType, UnknownAge, UnderAge, OfAge)
RECORD(OldCoppaState, Type, CoppaId)

const Logger& PersistLog() {
  static const Logger log("Kelvora.ComplianceSdk.CompliancePersist");
  return log;
}

std::optional<ComplianceState> ReadState(const std::string& text) {
  const auto json = Json::Parse(text);
  if (!json || !json->IsObject()) return std::nullopt;
  ComplianceState state;
  Quorvel::Reading reading({.EnumsAsNames = true});
  return Quorvel::FromJson(*json, state, reading) ? std::optional(std::move(state)) : std::nullopt;
}

std::optional<ComplianceState> ReadCoppaState(const std::string& text) {
  const auto json = Json::Parse(text);
  if (!json || !json->IsObject()) return std::nullopt;
  const auto old = Quorvel::FromJson<OldCoppaState>(*json);
  ComplianceState state;
  if (old.Type == OldCoppaType::UnderAge) state.AgeClass = AgeClass::Child;
  if (old.Type == OldCoppaType::OfAge) state.AgeClass = AgeClass::Adult;
  state.CoppaId = old.CoppaId;
  return state;
}

}  // namespace

CompliancePersist::CompliancePersist(const fs::path& dataFolder, const fs::path& persistentFolder)
    : file_(dataFolder / "Kelvora.ComplianceSdk" / "compliance.json") {
  std::error_code error;
  fs::create_directories(file_.parent_path(), error);
  if (error) {
    PersistLog().Error("Could not create age state storage directory {}: {}", file_.parent_path().string(),
                       error.message());
  }
  const fs::path dictionaries = dataFolder / "LocalDictionary";
  const std::string coppa = "Kelvora.CoppaSdk.CoppaPersist";
  if (StorageDictionary::Exists(dictionaries, coppa)) {
    const auto text = StorageDictionary(dictionaries, coppa).Get("state");
    const auto state = text ? ReadCoppaState(*text) : std::nullopt;
    if (!state || Store(*state)) StorageDictionary::Delete(dictionaries, coppa);
  }
  TakeOver(persistentFolder / "coppa" / "coppa.json", ReadCoppaState);
  TakeOver(dataFolder / "Kelvora.AgeGateSdk" / "age-state.json", ReadState);
}

void CompliancePersist::TakeOver(const fs::path& file, Reader read) {
  std::error_code ignored;
  if (!fs::exists(file, ignored)) return;
  const auto text = Quorvel::Files::Read(file);
  const auto state = text ? read(*text) : std::nullopt;
  if (state && Store(*state)) fs::remove(file, ignored);
}

bool CompliancePersist::Store(const ComplianceState& state) {
  const std::string text = Quorvel::ToJson(state, {.EnumsAsNames = true}).Write();
  const auto written = Quorvel::Files::Write(file_, text, Quorvel::Files::Readers::Owner);
  if (!written) PersistLog().Warn("Could not persist compliance state: {}", written.error());
  return written.has_value();
}

std::optional<ComplianceState> CompliancePersist::Retrieve() const {
  std::error_code ignored;
  if (!fs::exists(file_, ignored)) return std::nullopt;
  const auto text = Quorvel::Files::Read(file_);
  auto state = text ? ReadState(*text) : std::nullopt;
  if (!state)
    PersistLog().Warn("Could not retreive compliance state: {}", text ? "it is damaged" : text.error());
  return state;
}

void CompliancePersist::Clear() {
  std::error_code error;
  fs::remove(file_, error);
  if (error) PersistLog().Warn("Could not delete compliance state: {}", error.message());
}

AgeMapper::AgeMapper(const Json& rules) {
  bool hasDefault = false;
  for (const Json& region : rules["regions"].Items()) {
    const Ages ages = Quorvel::FromJson<Ages>(region);
    if (ages.countries.empty()) {
      if (std::exchange(hasDefault, true))
        throw std::invalid_argument(
            "More than one default section detected (no countries specified) in age-mapper.json!");
      default_ = ages;
    }
    for (const std::string& code : ages.countries) {
      if (!countries_.emplace(code, ages).second) {
        throw std::invalid_argument(fmt::format(
            "Country code '{} is defined in two or more regions in the age-mapper.json file.", code));
      }
    }
  }
}

Ages AgeMapper::ForCountry(const std::string& code) const {
  const auto found = countries_.find(code);
  if (found == countries_.end()) return default_;
  Ages ages = found->second;
  ages.adult = ages.ageGate ? ages.adult.or_else([this] { return default_.adult; }) : std::nullopt;
  ages.teen = ages.ageGate ? ages.teen.or_else([this] { return default_.teen; }) : std::nullopt;
  return ages;
}

std::vector<std::string> AgeMapper::CountryCodes() const {
  std::vector<std::string> codes;
  for (const auto& [code, ages] : countries_) codes.push_back(code);
  return codes;
}

// Cautious: nothing for children, and nothing that advertises for teens. Of an unknown age it says nothing.
Permissions::Permissions() {
  using enum PermissionName;
  using enum PermissionValue;
  const auto add = [this](std::initializer_list<PermissionName> names, Permission allowed) {
    for (const PermissionName name : names) {
      table_[name].ageGate = {
          {AgeClass::Child, allowed.child}, {AgeClass::Teen, allowed.teen}, {AgeClass::Adult, allowed.adult}};
    }
  };
  add({SocialNetworks, FirstPartyEmailLogin, PushNotifications, Chat, ClubsTeams, ShowCmp},
      {.child = Restricted, .teen = Permitted, .adult = Permitted});
  add({EmailCampaigns, BehavioralMarketingAdvertising, PromotionalLanguage, ShowIdfaConsent},
      {.child = Restricted, .teen = Restricted, .adult = Permitted});
  table_[BehavioralMarketingAdvertising].compliance[ComplianceOption::DataSharing] = Restricted;
}

Permissions::Permissions(const Json& table) {
  static const Logger log("Kelvora.ComplianceSdk.Permissions");
  Quorvel::Reading reading({.EnumsAsNames = true});
  Quorvel::FromJson(table, table_, reading);
  for (const auto& [name, value] : Quorvel::Types::FindEnum(typeid(PermissionName))->Members) {
    if (!table_.Contains(static_cast<PermissionName>(value)))
      log.Error("Age Gate Permissions missing an entry for {}", name);
  }
}

namespace {
template <class Rules, class Key>
PermissionValue Find(const Rules& rules, Key key, PermissionValue unsaid) {
  const PermissionValue* value = rules.Find(key);
  return value ? *value : unsaid;
}
}  // namespace

PermissionValue Permissions::Check(PermissionName name, AgeClass ageClass, PermissionValue unsaid) const {
  const PermissionData* rules = table_.Find(name);
  return rules ? Find(rules->ageGate, ageClass, unsaid) : unsaid;
}
PermissionValue Permissions::Check(PermissionName name, ComplianceOption option,
                                   PermissionValue unsaid) const {
  const PermissionData* rules = table_.Find(name);
  return rules ? Find(rules->compliance, option, unsaid) : unsaid;
}

}  // namespace Kelvora
