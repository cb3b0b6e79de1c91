#include "analytics/backends/FirebaseRemoteConfig.h"

#include "base/Log.h"
#include "base/Text.h"

namespace Quorvel::FirebaseRemoteConfig {
namespace {

std::vector<std::string_view> Split(std::string_view key) {
  std::vector<std::string_view> parts;
  for (std::size_t begin = 0; begin <= key.size();) {
    const std::size_t end = std::min(key.find('_', begin), key.size());
    parts.push_back(key.substr(begin, end - begin));
    begin = end + 1;
  }
  return parts;
}

double BoundOf(std::string_view text) {
  if (const auto bound = ToNumber<double>(text)) return *bound;
  throw std::invalid_argument(fmt::format("\"{}\" is no number", text));
}

struct Prediction {
  std::string Name;
  double Max = 0;
};

// "predict_NAME_MIN_MAX", or without the first part.
Prediction ParsePrediction(std::string_view key) {
  const auto parts = Split(key);
  if (parts.size() != 3 && parts.size() != 4)
    throw std::out_of_range(fmt::format("\"{}\" has {} parts", key, parts.size()));
  const std::size_t first = parts.size() - 3;
  BoundOf(parts[first + 1]);
  return {std::string(parts[first]), BoundOf(parts[first + 2])};
}

// What was read before a key that can't be read stays.
template <class F>
void ReadAll(const std::vector<std::string>& keys, std::string_view mark, std::string_view kind, F&& read) {
  try {
    for (const std::string& key : keys) {
      if (key.contains(mark)) read(key);
    }
  } catch (const std::exception& error) {
    Log::Error("Failed to parse {}: {}", kind, error.what());
  }
}

}  // namespace

std::vector<std::string> Keys(const IFirebaseClient& client, bool isProduction) {
  std::vector<std::string> keys = client.RemoteConfigKeys();
  if (isProduction) std::erase_if(keys, [](const std::string& key) { return key.starts_with("test_"); });
  return keys;
}

OrderedMap<std::string, bool> Events(const IFirebaseClient& client, const std::vector<std::string>& keys) {
  OrderedMap<std::string, bool> events;
  ReadAll(keys, "event_", "events", [&](const std::string& key) {
    const bool isSet = client.RemoteConfigFlag(key);
    events[key] = isSet;
  });
  return events;
}

OrderedMap<std::string, std::optional<double>> Percentiles(const IFirebaseClient& client,
                                                           const std::vector<std::string>& keys) {
  OrderedMap<std::string, std::optional<double>> percentiles;
  ReadAll(keys, "predict_", "percentiles", [&](const std::string& key) {
    const Prediction prediction = ParsePrediction(key);
    const bool isSet = client.RemoteConfigFlag(key);
    std::optional<double>& percentile = percentiles[prediction.Name];
    if (isSet && prediction.Max >= 0) percentile = std::max(percentile.value_or(-1), prediction.Max / 100);
  });
  return percentiles;
}

}  // namespace Quorvel::FirebaseRemoteConfig
