#pragma once

#include "engine/platform/Device.h"

namespace Quorvel {

class GameConfigBehaviour;

enum class ConnectionType { Local, Mobile, Offline };

// Watches whether the game has a connection, and asks for the server's configuration until one has arrived.
// Until then the network counts as not reachable, whatever the device says.
class NetworkReachabilityChecker : public Component {
  COMPONENT_BODY(NetworkReachabilityChecker)
 public:
  static constexpr double SecondsBeforeChecks = 6;
  static constexpr double SecondsBetweenChecks = 10;

  bool IsNetworkReachable() const;  // what the device says now
  bool IsServerConfigurationReceived() const;
  bool IsNetworkReachableAndConfigurationReceived() const {
    return IsNetworkReachable() && IsServerConfigurationReceived();
  }
  ConnectionType CachedConnectionType = ConnectionType::Offline;  // at the last report
  ConnectionType LatestConnectionType() const;                    // the same; what the device says before one

  // At the first check, and whenever the connection comes or goes; not for another kind of network.
  Event<Reachability> NetworkReachabilityChanged;
  void ForceCheck();  // begins anew with the first wait

 protected:
  void OnWake() override;
  void OnStart() override { ForceCheck(); }

 private:
  Routine Check();
  void Report(Reachability reachability);

  Handle<GameConfigBehaviour> gameConfig_;
  std::optional<Reachability> lastState_;  // the one reported last
};

}  // namespace Quorvel
