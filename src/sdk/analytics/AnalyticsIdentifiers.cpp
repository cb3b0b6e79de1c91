/*
 * Collects the identifiers for analytics events and answers which of them counts as the device,
 * user or advertising ID. Changes to ordinary identifiers are only noted and set isStale_; the
 * work waits until a getter calls Update. That asks the providers, if there are any, and Compute
 * then builds current_ from three layers: the application's callback lowest, then the providers'
 * answers, then given_. A restricted ID goes round all of this and is then the only one that the
 * getters give. The optimizer UUID and the fingerprint are separate values kept in storage.
 */
#include "sdk/analytics/AnalyticsIdentifiers.h"

#include "base/Base64.h"
#include "base/Contains.h"
#include "sdk/common/FutureCollector.h"
#include "sdk/common/Log.h"

namespace Kelvora {
namespace {

using enum kl::analytics::event::IdType;
using IdTypes = std::vector<kl::analytics::event::IdType>;
using Quorvel::Json;

constexpr std::string_view optimizerUuidKey = "OptimizerUuid", configFingerprintKey = "ConfigFingerprint";

const Logger& IdLog() {
  static const Logger log("Kelvora.AnalyticsSdk.AnalyticsIdentifiers");
  return log;
}

// Kinds that don't identify what is asked for are left out.
IdTypes Filtered(IdTypes configured, const IdTypes& valid) {
  // The configured order is kept, because First reads it as the precedence.
  std::erase_if(configured, [&](auto type) { return !Quorvel::Contains(valid, type); });
  return configured;
}

std::optional<std::string> StoredText(const StorageDictionary& storage, std::string_view key) {
  // A missing key reads as "null", the text that the setters write to clear a value, so both give
  // nullopt.
  const auto json = Json::Parse(storage.Get(key).value_or("null"));
  return json && json->IsText() ? std::optional(json->Text()) : std::nullopt;
}

std::optional<UUID> StoredUuid(const StorageDictionary& storage) {
  const auto text = StoredText(storage, optimizerUuidKey);
  if (!text) return std::nullopt;
  const auto bytes = Quorvel::Base64::Decode(*text);
  // Checked before the copy below, which writes as many bytes as were decoded and knows no bound
  // of id.Bytes.
  if (!bytes || bytes->size() != UUID::FixedSize) {
    IdLog().Warn("The stored \"{}\" is no identifier and is ignored.", optimizerUuidKey);
    return std::nullopt;
  }
  UUID id;
  std::ranges::copy(*bytes, id.Bytes.begin());
  return id;
}

}  // namespace

// Members are initialised in the order of their declaration, so storage_ has to be declared before
// optimizerUuid_ and configFingerprint_, which are read from it.
AnalyticsIdentifiers::AnalyticsIdentifiers(const AnalyticsCallbacks& callbacks, PlatformIdentifiers& platform,
                                           const AnalyticsSettings& settings, StorageDictionary storage,
                                           Executor& executor)
    : callbacks_(callbacks),
      platform_(platform),
      storage_(std::move(storage)),
      executor_(executor),
      deviceIds_(
          Filtered(settings.DeviceIdPrecedence, {Ruvex, AppleIdfv, AndroidId, ThirdPartyDeviceIdentifier})),
      userIds_(Filtered(settings.UserIdPrecedence,
                        {PlayerId, KelvoraId, FacebookId, SignInWithAppleUserId, ThirdPartyUserIdentifier})),
      advertisingIds_(
          Filtered(settings.AdvertisingIdPrecedence, {AppleIdfa, GoogleAdvertisingId, AmazonAdvertisingId})),
      optimizerUuid_(StoredUuid(storage_)),
      configFingerprint_(StoredText(storage_, configFingerprintKey)),
      isAppInitialized_(settings.LegacyAppInit) {
  platformChanged_ = platform_.IdentifiersChanged.Subscribe([this] { RefreshPlatformIdentifiers(); });
  RefreshPlatformIdentifiers();
  if (!settings.DeviceIdentity.empty()) {
    SetIdentifier(Ruvex, settings.DeviceIdentity);
  } else if (!callbacks_.Identifiers) {
    IdLog().Warn("The settings have no DeviceIdentity: no event says from which installation it comes.");
  }
  if (!settings.FacebookId.empty()) SetIdentifier(FacebookId, settings.FacebookId);
}

void AnalyticsIdentifiers::RefreshPlatformIdentifiers() {
  const Kelvora::AdvertisingId& advertising = platform_.Advertising();
  // The old advertising ID goes first, under its old type. Otherwise it would stay beside the new
  // one when the type changes, or remain when none is known any more.
  if (advertisingType_) SetIdentifier(*std::exchange(advertisingType_, std::nullopt), std::nullopt);
  if (advertising.IsKnown()) {
    constexpr std::array types{AppleIdfa, GoogleAdvertisingId, AmazonAdvertisingId};
    // Counts on the known types being numbered from 1 in this order: 1 gives types[0], AppleIdfa,
    // and 3 gives AmazonAdvertisingId.
    advertisingType_ = types[static_cast<std::size_t>(advertising.Type) - 1];
    SetIdentifier(*advertisingType_, advertising.Id);
  }
  if (platform_.Device().IsKnown())
    SetIdentifier(platform_.Device().Type == DeviceIdType::AppleIdfv ? AppleIdfv : AndroidId,
                  platform_.Device().Id);
  isStale_ = true;  // the application may know them, too
}

void AnalyticsIdentifiers::SetIdentifier(IdType type, const std::optional<std::string>& id) {
  if (id) {
    given_[type] = *id;
  } else {
    given_.Remove(type);
  }
  isStale_ = true;
}

std::shared_ptr<void> AnalyticsIdentifiers::AddIdentifierProvider(Provider provider) {
  // The list only observes the provider; the caller owns it through the returned pointer. Once
  // that is dropped, Update removes the expired entry and computes anew.
  const auto kept = std::make_shared<Provider>(std::move(provider));
  providers_.push_back(kept);
  isStale_ = true;
  return kept;
}

void AnalyticsIdentifiers::RefreshIdentifiers() {
  if (callbacks_.Identifiers || !providers_.empty()) isStale_ = true;
}

void AnalyticsIdentifiers::EnforceAgeRestrictedIds() {
  isAgeRestricted_ = true;
  isStale_ = true;
}

void AnalyticsIdentifiers::SetRestrictedDeviceId(const std::optional<std::string>& id) {
  // isStale_ needs no change here, since the getters test restricted_ themselves and it never
  // enters current_.
  restricted_ = id ? std::optional(Identifier{CoppaRestrictedDeviceId, *id}) : std::nullopt;
}

// Until the providers have answered, the identifiers stay as they are.
void AnalyticsIdentifiers::Update() {
  if (isAsking_) return;
  if (std::erase_if(providers_, [](const auto& provider) { return provider.expired(); }) > 0) isStale_ = true;
  if (!std::exchange(isStale_, false)) return;  // what changes while providers are asked counts next time
  // Without providers the result is there within this call. With them, the getter that asked may
  // still see the old current_.
  if (providers_.empty()) return Compute(given_);
  std::vector<Future<IdentifierMap>> answers;
  for (const auto& kept : providers_) {
    const Promise<IdentifierMap> answer(executor_);
    if (const auto provider = kept.lock()) answer.Complete(*provider);
    answers.push_back(answer.GetFuture());
  }
  // Set before the wait begins, so that a continuation that ran at once would still leave it
  // false.
  isAsking_ = true;
  // The answers may come after this object is gone; alive_ has then expired and no member is
  // touched.
  AllOf(executor_, answers).Finally([this, answers, alive = std::weak_ptr(alive_)] {
    if (alive.expired()) return;
    isAsking_ = false;
    IdentifierMap known;
    for (const auto& answer : answers) {
      if (answer.Exception())
        IdLog().Warn("Identifiers accumulator failed, ignoring: {}", MessageOf(answer.Exception()));
      for (const auto& [type, id] : answer.Value()) known[type] = id;
    }
    // Written last, so an identifier from SetIdentifier wins over a provider's of the same type.
    for (const auto& [type, id] : given_) known[type] = id;
    Compute(known);
  });
}

void AnalyticsIdentifiers::Compute(const IdentifierMap& given) {
  current_ = isAppInitialized_ && callbacks_.Identifiers ? callbacks_.Identifiers() : IdentifierMap();
  for (const auto& [type, id] : given) current_[type] = id;
  if (!isAgeRestricted_) return;
  // Removed after all layers are merged, so that none of them can bring such a type back.
  for (const IdType type : AgeRestrictedIds) current_.Remove(type);
}

std::optional<AnalyticsIdentifiers::Identifier> AnalyticsIdentifiers::First(const IdTypes& precedence) {
  Update();
  for (const IdType type : precedence) {
    if (const std::string* id = current_.Find(type)) return Identifier{type, *id};
  }
  return std::nullopt;
}

std::optional<AnalyticsIdentifiers::Identifier> AnalyticsIdentifiers::DeviceId() {
  return restricted_ ? restricted_ : First(deviceIds_);
}
std::optional<AnalyticsIdentifiers::Identifier> AnalyticsIdentifiers::UserId() {
  return restricted_ ? std::nullopt : First(userIds_);
}
std::optional<AnalyticsIdentifiers::Identifier> AnalyticsIdentifiers::AdvertisingId() {
  return restricted_ ? std::nullopt : First(advertisingIds_);
}

std::vector<AnalyticsIdentifiers::Identifier> AnalyticsIdentifiers::Identifiers() {
  if (restricted_) return {*restricted_};
  Update();
  std::vector<Identifier> all;
  for (const auto& [type, id] : current_) all.push_back({type, id});
  return all;
}

void AnalyticsIdentifiers::SetOptimizationEvaluationUuid(const std::optional<UUID>& value) {
  const auto text = [&] { return std::string(value->Bytes.begin(), value->Bytes.end()); };
  // Raw bytes need not be valid text, so they are stored as Base64, the form that StoredUuid
  // decodes.
  storage_.Set(std::string(optimizerUuidKey), value ? Json(Quorvel::Base64::Encode(text())).Write() : "null");
  optimizerUuid_ = value;
}

void AnalyticsIdentifiers::SetConfigFingerprint(const std::optional<std::string>& value) {
  storage_.Set(std::string(configFingerprintKey), value ? Json(*value).Write() : "null");
  configFingerprint_ = value;
}

}  // namespace Kelvora
