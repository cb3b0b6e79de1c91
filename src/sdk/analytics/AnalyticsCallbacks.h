#pragma once

#include <functional>

#include "sdk/analytics/records/AppEvents.h"

namespace Kelvora {

using IdentifierMap = Quorvel::OrderedMap<kl::analytics::event::IdType, std::string>;

// What only the application knows. It is asked while an event is put together, so the answers must be there
// at once. Each has an answer without it.
struct AnalyticsCallbacks {
  using CustomDataMap = kl::analytics::event::Dictionary<std::string>;

  std::function<std::optional<kl::analytics::event::GameBalances>()> GameBalances = [] {
    return std::nullopt;
  };
  std::function<std::optional<kl::analytics::event::PlayerState>()> PlayerState = [] { return std::nullopt; };
  std::function<CustomDataMap()> SessionStartCustomData = [] { return CustomDataMap(); };
  std::function<CustomDataMap()> SessionEndCustomData = [] { return CustomDataMap(); };
  std::function<std::optional<std::string>()> DeviceToken = [] { return std::nullopt; };
  std::function<kl::analytics::event::ConnectionType()> ConnectionType = [] {
    return kl::analytics::event::ConnectionType::Mobile;
  };
  std::function<kl::analytics::event::AppOpenMethod()> OpenMethod = [] {
    return kl::analytics::event::AppOpenMethod::standard;
  };
  std::function<std::optional<std::string>()> OpenInfo = [] { return std::nullopt; };
  std::function<IdentifierMap()> Identifiers;  // asked once the application has told that it is ready
};

}  // namespace Kelvora
