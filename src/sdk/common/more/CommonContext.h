#pragma once

#include "sdk/common/more/DictionaryAccumulator.h"
#include "sdk/common/Settings.h"

namespace Kelvora {

enum class CommonContextKey {
  AppVersion,
  OsVersion,
  DeviceModel,
  Platform,
  Ruvex,
  SocialId,
  DeviceId,
  CurrentLevel,
  Locale,
  Timezone,
  AnalyticsGameName,
  AnalyticsMarket,
  Store,
  PlayerId
};
std::string Externalize(CommonContextKey key);  // "appVersion"

// What requests tell of the program, the device and the player. It begins with the settings; services add
// what they find out.
class CommonContext {
 public:
  using Accumulator = DictionaryAccumulator<std::string, Quorvel::Json>;
  using Values = Accumulator::Dictionary;

  CommonContext(const CommonSettings& settings, const DeviceId& device, Executor& executor);

  // Null takes the key out.
  void AddProvider(const std::string& key, Quorvel::Json value);
  // Asked each time; none takes the key out.
  void AddProvider(const std::string& key, std::function<Quorvel::Json()> value);
  template <class V>
  void AddProvider(CommonContextKey key, V value) {
    AddProvider(Externalize(key), std::move(value));
  }
  void AddProvider(Accumulator::Provider provider);
  void AddFutureProvider(Accumulator::FutureProvider provider);

  // Everything that is known now. With providers of whole dictionaries, what is missing is logged.
  Future<Values> GetContextFuture();

 private:
  Executor& executor_;
  std::shared_ptr<Values> fixed_ = std::make_shared<Values>();
  Quorvel::OrderedMap<std::string, std::function<Quorvel::Json()>> functions_;
  Accumulator accumulator_;
  bool hasProviders_ = false;
};

}  // namespace Kelvora
