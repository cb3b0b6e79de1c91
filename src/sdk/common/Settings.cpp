#include "sdk/common/Settings.h"

#include <ctime>

#include "base/Clock.h"

ENUM(Kelvora::LogLevel, Trace, Debug, Info, Warn, Error, None)
ENUM(Kelvora::RuntimeEnvironment, Development, Qa1, Staging, Production)
ENUM(Kelvora::LoggingEnvironment, All, Development, Qa, Staging, Production)
ENUM(Kelvora::AnalyticsMarket, Apple, Google, Facebook, Samsung, Amazon, Flexion)
ENUM(Kelvora::DecimalStorageUnits, B, KB, MB, GB, TB)
RECORD(Kelvora::DecimalStorageValue, UnsignedBytes, Units)
ENUM(Kelvora::BinaryStorageUnits, B, KiB, MiB, GiB, TiB)
RECORD(Kelvora::BinaryStorageValue, UnsignedBytes, Units)
RECORD(Kelvora::ServiceSettings, ServiceId, ServicePath, Endpoint)
// What belongs in the document, so without its base.
RECORD(Kelvora::CommonSdkPrefs, (LogCategories, As("logLevels")), (DefaultLogLevel, As("defaultLogLevel")),
       (DisablePrefsLogConfig, As("disablePrefsLogConfig")),
       (NetworkStateMaxFailures, As("networkStateMaxFailures")),
       (NetworkStateFailureWindow, As("networkStateFailureWindow")),
       (NetworkStateRecheckDelay, As("networkStateRecheckDelay")),
       (HttpServiceTimeout, As("httpServiceTimeout")), (HttpCacheMaxAge, As("httpCacheMaxAge")),
       (HttpCacheMaxSize, As("httpCacheMaxSize")), (HttpCacheMaxMemoryBytes, As("httpCacheMaxMemoryBytes")),
       (HttpCacheMaxStorageBytes, As("httpCacheMaxStorageBytes")),
       (HttpCachePruneFrequency, As("httpCachePruneFrequency")),
       (LogServiceCacheSize, As("logServiceCacheSize")), (LogServiceMinLatency, As("logServiceMinLatency")),
       (LogServiceMaxLatency, As("logServiceMaxLatency")),
       (LogServiceHttpTimeout, As("logServiceHttpTimeout")),
       (LogServiceRetryBackoff, As("logServiceRetryBackoff")),
       (LogServiceMinLogLevel, As("logServiceMinLogLevel")),
       (LogServiceEngineLogs, As("logServiceEngineLogs")),
       (LogServiceLocalPersistence, As("logServiceLocalPersistence")),
       (LogServiceSamplePercentage, As("logServiceSamplePercentage")),
       (SdkServicesDomain, As("sdkServicesDomain")), (ContentDeliveryDomain, As("contentDeliveryDomain")))
// For the log, so without what tells of the player or his files.
RECORD_OF(Kelvora::CommonSettings, Kelvora::CommonSdkPrefs, QzGameId, AnalyticsGameName, ApplicationVersion,
          ApplicationLocale, DefaultLocale, ServiceUrlEnvironment, RuntimeEnvironment, AnalyticsMarket,
          DeviceModel, DeviceFamily, OsVersion, TimezoneOffset, FramesPerThreadCheck, LogServiceEnabled,
          LogServiceEndpoint)

namespace Kelvora {
namespace {

std::int64_t OffsetOfTimezone() {
  const std::time_t now = Quorvel::Clock::UtcNow() / 1000;
  std::tm local{};
  return localtime_r(&now, &local) ? local.tm_gmtoff * 1000 : 0;
}

// A language of two or three letters, then perhaps a script and a region: "de", "es-419", "zh-Hans-TW".
bool IsLocaleName(std::string_view name) {
  std::string shape;
  for (const unsigned char c : name)
    shape += std::isalpha(c) ? 'a' : std::isdigit(c) ? '0' : static_cast<char>(c);
  for (const std::string_view language : {"aa", "aaa"}) {
    for (const std::string_view rest : {"", "-aa", "-000", "-aaaa", "-aaaa-aa", "-aaaa-000"}) {
      if (shape.starts_with(language) && shape.substr(language.size()) == rest) return true;
    }
  }
  return false;
}

std::string LocaleOf(const DeviceFacts& facts) {
  const auto preferred =
      facts.ReadPreference ? facts.ReadPreference(CommonSettings::GameLocalePref) : std::nullopt;
  return preferred && IsLocaleName(*preferred) ? *preferred : facts.Locale;
}

std::filesystem::path FolderIn(const std::filesystem::path& parent) {
  std::error_code error;
  const auto folder = std::filesystem::absolute(parent / "com.kelvora.qz", error);
  return (error ? parent / "com.kelvora.qz" : folder).lexically_normal();
}

std::string Generate(const CommonSettings& common, std::string_view id, std::string_view path,
                     std::string_view word) {
  const std::string& game = common.QzGameId;
  if (id == "config")
    return fmt::format("https://{}-{}-{}.{}/{}", word, id, game, common.ContentDeliveryDomain, path);
  if (id == "gem" || id == "dcp")
    return fmt::format("https://{}-{}-{}.{}/{}", word, id, game, common.SdkServicesDomain, path);
  return fmt::format("https://{}-{}-{}.{}/{}", id, game, word, common.SdkServicesDomain, path);
}

}  // namespace

CommonSettings CommonSettings::Create(std::string qzGameId, const DeviceFacts& facts) {
  if (qzGameId.empty()) throw std::invalid_argument("A valid qzGameId must be specified!");
  CommonSettings settings;
  static_cast<CommonSdkPrefs&>(settings) = LoadPrefs<CommonSdkPrefs>(facts, "commonSdk");
  settings.QzGameId = std::move(qzGameId);
  settings.ApplicationVersion = facts.ApplicationVersion;
  settings.ApplicationLocale = LocaleOf(facts);
  settings.ApplicationDataPath = FolderIn(facts.DataFolder);
  settings.ApplicationCachePath = FolderIn(facts.CacheFolder);
  settings.DeviceModel = facts.DeviceModel;
  settings.DeviceFamily = facts.DeviceFamily;
  settings.OsVersion = facts.OsVersion;
  settings.TimezoneOffset = OffsetOfTimezone();
  return settings;
}

std::string CommonSettings::ToText() const { return Quorvel::ToJson(*this, {.EnumsAsNames = true}).Write(); }

void LoadPrefs(const DeviceFacts& facts, const std::string& key,
               const std::function<void(const Quorvel::Json&, Quorvel::Reading&)>& fill) {
  static const Logger log("Kelvora.CommonSdk.Utils.KelvoraPrefs");
  const auto text = facts.ReadSettings ? facts.ReadSettings(key) : std::nullopt;
  if (!text) return;
  const auto json = Quorvel::Json::Parse(*text, Quorvel::Json::Comments::Allow);
  if (json && json->IsObject()) {
    Quorvel::Reading reading({.EnumsAsNames = true});
    fill(*json, reading);
    for (const std::string& problem : reading.Problems) log.Error("The settings \"{}\": {}", key, problem);
  } else {
    log.Error("The settings \"{}\" cannot be read: {}", key, json ? "no object" : json.error().ToText());
  }
}

std::string ServiceSettings::ServiceEndpoint(const CommonSettings& common) const {
  if (Endpoint) return *Endpoint;
  if (ServiceId.empty())
    throw std::invalid_argument(
        "ServiceEndpoint must be used with constructor that supports serviceId and servicePath");
  return GenerateServiceUrl(common, ServiceId, ServicePath);
}

std::string ServiceSettings::ToText(const CommonSettings& common, Quorvel::Json own) const {
  for (const char* name : {"CommonSettings", "CommonConfig"})
    own.Set(name, Quorvel::ToJson(common, {.EnumsAsNames = true}));
  own.Set("ServiceEndpoint", ServiceEndpoint(common));
  return own.Write(2);
}

std::string GenerateServiceUrl(const CommonSettings& common, std::string_view serviceId,
                               std::string_view servicePath) {
  if (common.ServiceUrlEnvironment)
    return Generate(common, serviceId, servicePath, *common.ServiceUrlEnvironment);
  const bool isProduction = common.RuntimeEnvironment == RuntimeEnvironment::Production;
  return GenerateServiceUrl(common, serviceId, servicePath,
                            isProduction ? RuntimeEnvironment::Production : RuntimeEnvironment::Staging);
}

std::string GenerateServiceUrl(const CommonSettings& common, std::string_view serviceId,
                               std::string_view servicePath, RuntimeEnvironment environment) {
  constexpr std::array words{"dev", "qa", "stg", "prd"};
  return Generate(common, serviceId, servicePath, words[static_cast<std::size_t>(environment)]);
}

}  // namespace Kelvora
