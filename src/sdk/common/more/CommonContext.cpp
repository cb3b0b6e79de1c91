#include "sdk/common/more/CommonContext.h"

#include "sdk/common/more/StringCase.h"

namespace Kelvora {
namespace {

using enum CommonContextKey;
using Quorvel::Json;

struct KeyFacts {
  CommonContextKey Key;
  std::string_view Name;
  bool IsRequired = false;
};
constexpr std::array keys{
    KeyFacts{AppVersion, "appVersion", true},
    KeyFacts{OsVersion, "osVersion", true},
    KeyFacts{DeviceModel, "deviceModel", true},
    KeyFacts{Platform, "platform", true},
    KeyFacts{Ruvex, "ruvex", true},
    KeyFacts{SocialId, "socialId"},
    KeyFacts{CommonContextKey::DeviceId, "deviceId", true},
    KeyFacts{CurrentLevel, "currentLevel", true},
    KeyFacts{Locale, "locale", true},
    KeyFacts{Timezone, "timezone", true},
    KeyFacts{AnalyticsGameName, "analyticsGameName"},
    KeyFacts{CommonContextKey::AnalyticsMarket, "analyticsMarket"},
    KeyFacts{Store, "store", true},
    KeyFacts{PlayerId, "playerId"},
};

CommonContext::Accumulator::ValidationErrors MissingIn(const CommonContext::Values& values) {
  CommonContext::Accumulator::ValidationErrors errors;
  for (const KeyFacts& key : keys) {
    const Json* value = values.Find(std::string(key.Name));
    if (key.IsRequired && (!value || value->IsNull()))
      errors.push_back({std::string(key.Name), {}, "Missing required context key", LogLevel::Error});
  }
  return errors;
}

}  // namespace

std::string Externalize(CommonContextKey key) {
  return std::string(keys[static_cast<std::size_t>(key)].Name);
}

CommonContext::CommonContext(const CommonSettings& settings, const Kelvora::DeviceId& device,
                             Executor& executor)
    : executor_(executor), accumulator_(executor, LogValidationErrors<std::string, Json>("CommonContext")) {
  const auto set = [&](CommonContextKey key, Json value) { (*fixed_)[Externalize(key)] = std::move(value); };
  const auto setKnown = [&](CommonContextKey key, const std::string& text) {
    if (!text.empty()) set(key, text);
  };
  set(Locale, settings.ApplicationLocale);
  set(Timezone, settings.TimezoneOffset / 1000);
  set(AppVersion, settings.ApplicationVersion);
  setKnown(Platform, settings.DeviceFamily);
  setKnown(DeviceModel, settings.DeviceModel);
  setKnown(OsVersion, settings.OsVersion);
  setKnown(AnalyticsGameName, settings.AnalyticsGameName);
  if (const auto market = settings.AnalyticsMarket) {
    const std::string_view name = Quorvel::NameOf(*market);
    set(CommonContextKey::AnalyticsMarket, name);
    set(Store, *market == Kelvora::AnalyticsMarket::Google  ? "android"
               : *market == Kelvora::AnalyticsMarket::Apple ? "ios"
                                                            : Lowered(name));
  }
  set(CommonContextKey::DeviceId, device.IsKnown() ? Json(device.Id) : Json());
  if (!settings.FacebookId.empty()) set(SocialId, "fb" + settings.FacebookId);
  accumulator_.AddProvider([fixed = fixed_] { return std::optional(*fixed); });
  accumulator_.AddDictionaryValidator(MissingIn);
}

void CommonContext::AddProvider(const std::string& key, Json value) {
  functions_.Remove(key);
  if (value.IsNull()) {
    fixed_->Remove(key);
  } else {
    (*fixed_)[key] = std::move(value);
  }
}
void CommonContext::AddProvider(const std::string& key, std::function<Json()> value) {
  fixed_->Remove(key);
  if (value) {
    functions_[key] = std::move(value);
  } else {
    functions_.Remove(key);
  }
}
void CommonContext::AddProvider(Accumulator::Provider provider) {
  hasProviders_ = true;
  accumulator_.AddProvider(std::move(provider));
}
void CommonContext::AddFutureProvider(Accumulator::FutureProvider provider) {
  hasProviders_ = true;
  accumulator_.AddFutureProvider(std::move(provider));
}

Future<CommonContext::Values> CommonContext::GetContextFuture() {
  try {
    for (const auto& [key, value] : auto(functions_)) (*fixed_)[key] = value();
  } catch (...) {
    return FailedFuture<Values>(executor_, std::current_exception());
  }
  if (hasProviders_) return accumulator_.AccumulateFuture();
  return CompletedFuture(executor_, Values(*fixed_));
}

}  // namespace Kelvora
