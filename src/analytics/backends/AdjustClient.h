#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "core/services/Service.h"

namespace Quorvel {

// Which campaign brought the player.
struct AdjustAttribution {
  std::string adid, network, adgroup, campaign, creative, clickLabel, trackerName, trackerToken, costType;
  std::optional<double> costAmount;
  std::string costCurrency, fbInstallReferrer;
};

struct AdjustConfiguration {
  std::string AppToken;
  bool IsProduction = false;
  std::array<std::int64_t, 5> AppSecret{};                                          // its id comes first
  std::function<void(const std::optional<AdjustAttribution>&)> AttributionChanged;  // on any thread
};

// What the game needs of the attribution service's client on the device. It writes no log of its own, and
// leaves the stores' own attribution alone. An implementation provides itself as Service<IAdjustClient>.
class IAdjustClient {
 public:
  virtual ~IAdjustClient() = default;
  virtual std::string DeviceIdentifier() const = 0;
  // Stands in everything that it reports.
  virtual void AddSessionCallbackParameter(const std::string& name, const std::string& value) = 0;
  virtual void SetDeviceToken(const std::string& token) = 0;  // of push messages
  virtual void Start(AdjustConfiguration configuration) = 0;
  virtual std::optional<AdjustAttribution> Attribution() const = 0;
  virtual void TrackEvent(const std::string& eventToken) = 0;
};

}  // namespace Quorvel
