#include "sdk/services/ComplianceService.h"

#include "base/Clock.h"
#include "sdk/common/Uri.h"

namespace Kelvora {
namespace {

using Quorvel::Json;

const Logger& ComplianceLog() {
  static const Logger log("Kelvora.ComplianceSdk.ComplianceService");
  return log;
}

// One for all games of the maker, whatever ServiceUrlEnvironment says.
std::string Endpoint(CommonSettings common) {
  using enum RuntimeEnvironment;
  common.QzGameId = "main";
  return GenerateServiceUrl(common, "compliance", "v1",
                            common.RuntimeEnvironment == Production ? Production : Staging);
}

}  // namespace

ComplianceService::ComplianceService(CommonServices& common, const ComplianceSettings& settings)
    : common_(common),
      endpoint_(Endpoint(common.Settings)),
      deviceId_(settings.DeviceIdentity),
      ages_(settings.AgeMap),
      permissions_(settings.Permissions.IsNull() ? Permissions() : Permissions(settings.Permissions)),
      persist_(settings.Persister ? settings.Persister
                                  : std::make_shared<CompliancePersist>(common.Settings.ApplicationDataPath,
                                                                        settings.PersistentFolder)) {
  if (auto stored = persist_->Retrieve()) {
    state_ = *std::move(stored);
  } else {
    state_.DeviceId = deviceId_;
    state_.Action =
        ages_.ForCountry(common.Facts.Country).ageGate ? AgeAction::ShowAgeGate : AgeAction::DoNothing;
    state_.CountryCode = common.Facts.Country;
  }
  SetIdentifier("Ruvex", deviceId_);
  SetIdentifier("FacebookId", common.Settings.FacebookId);
  TakeDeviceIdentifiers();
  // Devices tell them late. One that the player takes back is no reason to ask: his choice may be known under
  // it alone.
  deviceChanged_ = common.Identifiers.IdentifiersChanged.Subscribe([this] {
    const auto before = identifiers_;
    TakeDeviceIdentifiers();
    if (!common_.Identifiers.Advertising().IsKnown() || identifiers_ == before) return;
    ++choices_;
    RefreshComplianceStatus().Finally([] {});
  });
}

void ComplianceService::TakeDeviceIdentifiers() {
  if (const DeviceId& device = common_.Identifiers.Device(); device.IsKnown())
    SetIdentifier(device.Type == DeviceIdType::AppleIdfv ? "AppleIdfv" : "AndroidId", device.Id);
  identifiers_.erase(advertisingType_);
  if (const AdvertisingId& advertising = common_.Identifiers.Advertising(); advertising.IsKnown()) {
    constexpr std::array names{"AppleIdfa", "GoogleAdvertisingId", "AmazonAdvertisingId"};
    advertisingType_ = names[static_cast<std::size_t>(advertising.Type) - 1];
    SetIdentifier(advertisingType_, advertising.Id);
  }
}

void ComplianceService::SetIdentifier(const std::string& type, const std::string& id) {
  if (id.empty()) {
    identifiers_.erase(type);
  } else {
    identifiers_[type] = id;
  }
}

void ComplianceService::Persist() {
  persist_->Store(state_);
  OnComplianceStateChanged.Raise(state_);
}

// The state may come from a copy of another device.
void ComplianceService::CheckRuvexFlapping() {
  if (state_.DeviceId == deviceId_) return;
  state_.DeviceId = deviceId_;
  Persist();
}

const ComplianceState& ComplianceService::State() {
  CheckRuvexFlapping();
  return state_;
}

// --- age

const ComplianceState& ComplianceService::SetAge(int age) {
  if (age < 1) return state_;
  const Ages rules = ages_.ForCountry(common_.Facts.Country);
  const AgeClass next = !rules.ageGate                       ? AgeClass::UnknownAge
                        : rules.adult && age >= *rules.adult ? AgeClass::Adult
                        : rules.teen && age >= *rules.teen   ? AgeClass::Teen
                                                             : AgeClass::Child;
  SetAgeClass(next, common_.Facts.Country);
  return state_;
}

void ComplianceService::SetAgeClass(AgeClass next, const std::optional<std::string>& country) {
  if (next == state_.AgeClass) return;
  ComplianceLog().Info("Age Gate state changed from {} to {}!", Quorvel::NameOf(state_.AgeClass),
                       Quorvel::NameOf(next));
  state_.PreviousAgeClass = std::exchange(state_.AgeClass, next);
  state_.PendingClassAge = AgeClass::UnknownAge;
  state_.Action = AgeAction::DoNothing;
  state_.CountryCode = country;
  state_.Timestamp = Quorvel::Clock::UtcNow();
  Persist();
  OnAgeGateSelected.Raise(state_);
}

bool ComplianceService::ShowAgeGate() {
  if (state_.Action == AgeAction::UpdateAge) SetAgeClass(state_.PendingClassAge, state_.CountryCode);
  CheckRuvexFlapping();
  return state_.Action == AgeAction::ShowAgeGate;
}

void ComplianceService::Reset() {
  if (state_.AgeClass != AgeClass::UnknownAge) {
    ComplianceLog().Warn("Compliance SDK state was reset!");
    state_.PreviousAgeClass = state_.PendingClassAge = state_.AgeClass = AgeClass::UnknownAge;
    state_.CountryCode.reset();
    state_.Action = AgeAction::ShowAgeGate;
    persist_->Clear();
  }
  state_.ComplianceStatus.clear();
  OnComplianceStateChanged.Raise(state_);
}

// --- permissions

PermissionValue ComplianceService::PlayerPermission(PermissionName name, AgeClass ageClass) const {
  const PermissionValue byAge = permissions_.Check(name, ageClass, PermissionValue::Conditional);
  for (const auto& [option, value] : state_.ComplianceStatus) {
    if (value != PermissionValue::Permitted &&
        permissions_.Check(name, option, PermissionValue::Conditional) == PermissionValue::Restricted)
      return PermissionValue::Restricted;
  }
  return byAge;
}

bool ComplianceService::UnderAgePermission(PermissionName name) const {
  const auto isPermitted = [&](AgeClass age) {
    return PlayerPermission(name, age) == PermissionValue::Permitted;
  };
  if (state_.AgeClass == AgeClass::Child) return isPermitted(AgeClass::Child);
  if (state_.AgeClass == AgeClass::Teen) return isPermitted(AgeClass::Teen) || isPermitted(AgeClass::Child);
  return isPermitted(AgeClass::Adult);
}

// --- the player's choices

HttpRequest ComplianceService::Request(HttpRequestMethod method, const Json& options) const {
  const auto primary = [this] {
    for (const char* type : {"Ruvex", "FacebookId"}) {
      if (const auto found = identifiers_.find(type); found != identifiers_.end()) return found;
    }
    throw std::logic_error("No valid device identifiers for compliance service.");
  }();
  Json others = Json::MakeList();
  for (const auto& [type, id] : identifiers_) {
    if (type == "Ruvex" || type == "FacebookId") continue;
    Json other;
    other.Set("idType", type);
    other.Set("value", id);
    others.Add(other);
  }
  Json body;
  body.Set("identifiers", others);
  body.Set("gameName", common_.Settings.AnalyticsGameName);
  if (!options.IsNull()) body.Set("options", options);
  return JsonRequest(method, AddPath(endpoint_, {"options", "idType", primary->first, "id", primary->second}),
                     body);
}

Future<ComplianceState> ComplianceService::RefreshComplianceStatus() {
  refresh_ = common_.Http(Request(HttpRequestMethod::POST, {}))
                 .Then([this, choices = choices_](const HttpResponse& response) {
                   TakeAnswer(response, choices);
                   return state_;
                 });
  return *refresh_;
}

Future<ComplianceState> ComplianceService::SetComplianceStatus(ComplianceOption option,
                                                               ComplianceStatus status) {
  state_.ComplianceStatus[option] =
      status == ComplianceStatus::OptIn ? PermissionValue::Permitted : PermissionValue::Restricted;
  ++choices_;
  OnComplianceStatusSet.Raise(option, status);
  Json options = Json::MakeObject();
  for (const auto& [one, value] : state_.ComplianceStatus)
    options.Set(Quorvel::NameOf(one), value == PermissionValue::Permitted);
  return common_.Http(Request(HttpRequestMethod::PUT, options))
      .Then([this, choices = choices_](const HttpResponse& response) {
        TakeAnswer(response, choices);
        Persist();
        return state_;
      });
}

void ComplianceService::TakeAnswer(const HttpResponse& response, int choices) {
  if (response.StatusCode != 200 && response.StatusCode != 201) {
    const std::string message =  // without the body, which may name the player
        fmt::format("Compliance service request failed with status code {}.", response.StatusCode);
    ComplianceLog().Error("{}", message);
    throw HttpServiceException(message);
  }
  const Json answer = ReadJson(response);
  if (!answer["options"].IsObject()) RefuseAnswer("an answer without options");
  Quorvel::OrderedMap<ComplianceOption, PermissionValue> status;
  for (const auto& member : answer["options"].Members()) {
    if (const auto option = Quorvel::EnumFrom<ComplianceOption>(member.Key))
      status[*option] = member.Value.Bool() ? PermissionValue::Permitted : PermissionValue::Restricted;
  }
  if (status == state_.ComplianceStatus || choices != choices_) return;
  state_.ComplianceStatus = std::move(status);
  Persist();
}

}  // namespace Kelvora
