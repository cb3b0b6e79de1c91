#pragma once

#include "analytics/AnalyticsHub.h"
#include "analytics/backends/AnalyticsDataDispatcherKelvora.h"
#include "sdk/analytics/AnalyticsService.h"

// How the game's values become those of the maker's collector, which knows texts only.
namespace Quorvel::KelvoraValues {

template <class T>
std::string Text(const T& value) {
  if constexpr (std::is_enum_v<T>) {
    return TextOf(AnalyticsMember{&typeid(T), static_cast<std::int32_t>(value)});
  } else {
    return TextOf(AnalyticsValue(value));
  }
}

// Adds what has a value; the latest one counts.
inline void Add(kl::analytics::event::EventHeader& event, const std::string& key,
                const AnalyticsValue& value) {
  if (HasValue(value)) (*event.customData)[key] = TextOf(value);
}
template <class T>
void Add(kl::analytics::event::EventHeader& event, const std::string& key, const std::optional<T>& value) {
  if (value) (*event.customData)[key] = Text(*value);
}
inline void Add(kl::analytics::event::EventHeader& event, const AnalyticsData& record) {
  for (const auto& [key, value] : record.DataDict) Add(event, key, value);
}

// Sends it, and names it. At the very end of the program nobody takes it any more.
template <class T>
Kelvora::UUID Send(T event) {
  Kelvora::AnalyticsService* service = AnalyticsDataDispatcherKelvora::Service();
  return service ? service->Send(std::move(event)) : Kelvora::UUID();
}

}  // namespace Quorvel::KelvoraValues
