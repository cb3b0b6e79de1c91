#pragma once

#include <set>

#include "sdk/common/Services.h"

namespace Kelvora {

struct CcpaSettings {
  std::string EndpointUri;
  std::int64_t MinRetryBackOffMillis = 5'000, MaxRetryBackOffMillis = 3'600'000;
  std::string DeviceIdentity;
  std::vector<std::string> Ids;  // all by which the player is known
};

// Whether the player may be shown ads that know him. The last answer holds until there is another one; until
// the first one he may.
class CcpaService {
 public:
  CcpaService(CommonServices& common, CcpaSettings settings);
  CcpaService(const CcpaService&) = delete;

  bool ShowAds();
  bool IsAsking() const { return isQuerying_; }
  const std::set<std::string>& Ids() const { return ids_; }
  void SetIds(const std::vector<std::string>& ids);  // asks anew when they are others
  Quorvel::Event<bool> CcpaStateChange;              // each answer, also the same again

 private:
  void Ask();
  static Future<void> Query(Executor&, CcpaService& self);
  std::string Address();

  CommonServices& common_;
  const CcpaSettings settings_;
  StorageDictionary storage_;
  ExponentialBackOff backOff_;
  std::set<std::string> ids_;
  std::string asked_;  // the latest address
  bool isQuerying_ = false;
  Quorvel::Subscription deviceChanged_;
};

}  // namespace Kelvora
