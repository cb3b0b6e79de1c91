#include "player/device/NetworkReachabilityChecker.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/GameRecords.h"
#include "commands/Commands.h"
#include "core/Assert.h"
#include "player/configuration/GameConfigBehaviour.h"

namespace Quorvel {

ENUM(ConnectionType, Local, Mobile, Offline)
COMPONENT(NetworkReachabilityChecker, Component, FIELDS(gameConfig_))

namespace {

struct State {
  ConnectionType Type;
  const char* Name;
};
const State& StateOf(Reachability reachability) {
  static constexpr State states[] = {{ConnectionType::Offline, "NotReachable"},
                                     {ConnectionType::Mobile, "ReachableViaCarrierDataNetwork"},
                                     {ConnectionType::Local, "ReachableViaLocalAreaNetwork"}};
  return states[static_cast<std::size_t>(reachability)];
}

}  // namespace

void NetworkReachabilityChecker::OnWake() { Assert::IsTrue(!!gameConfig_, "gameConfig != null"); }

bool NetworkReachabilityChecker::IsNetworkReachable() const {
  return GetEngine().System<Device>().Reach() != Reachability::None;
}
bool NetworkReachabilityChecker::IsServerConfigurationReceived() const {
  return gameConfig_->ConfigLoader().ServerConfigurationsReceived();
}

void NetworkReachabilityChecker::ForceCheck() {
  StopRoutines();
  StartRoutine(Check(), RoutineTime::Unscaled);
}

Routine NetworkReachabilityChecker::Check() {
  for (double wait = SecondsBeforeChecks;; wait = SecondsBetweenChecks) {
    co_yield Commands::WaitForSeconds(wait);
    Reachability reachability = GetEngine().System<Device>().Reach();
    if (!IsServerConfigurationReceived()) {
      gameConfig_->ConfigLoader().TryToGetConfiguration();
      reachability = Reachability::None;
    }
    const bool isOffline = reachability == Reachability::None;
    if (!lastState_ || isOffline != (*lastState_ == Reachability::None)) Report(reachability);
  }
}

ConnectionType NetworkReachabilityChecker::LatestConnectionType() const {
  return lastState_ ? CachedConnectionType : StateOf(GetEngine().System<Device>().Reach()).Type;
}

void NetworkReachabilityChecker::Report(Reachability reachability) {
  const State& state = StateOf(reachability);
  lastState_ = reachability;
  CachedConnectionType = state.Type;
  if (auto* analytics = Service<AnalyticsDataDispatcher>::Get()) {
    auto data = std::make_shared<AnalyticsNetworkData>();
    data->SetStatus(state.Name);
    analytics->FireNetworkChanged(data);
  }
  NetworkReachabilityChanged.Raise(reachability);
}

}  // namespace Quorvel
