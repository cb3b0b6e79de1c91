#pragma once

#include "analytics/backends/FirebaseClient.h"
#include "base/OrderedMap.h"

// What the keys of that service's configuration mean for the game.
namespace Quorvel::FirebaseRemoteConfig {

// Keys for tests count only outside of production.
std::vector<std::string> Keys(const IFirebaseClient& client, bool isProduction);
// Keys that hold "event_" are switches.
OrderedMap<std::string, bool> Events(const IFirebaseClient& client, const std::vector<std::string>& keys);
// "predict_spend_0_25" is true for players of whom the service expects so much: by name the highest upper
// bound that holds, as a share of 1. Nothing when none does.
OrderedMap<std::string, std::optional<double>> Percentiles(const IFirebaseClient& client,
                                                           const std::vector<std::string>& keys);

}  // namespace Quorvel::FirebaseRemoteConfig
