#pragma once

#include <functional>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "core/services/LogReceivers.h"

namespace Quorvel {

struct FirebaseParameter {
  std::string Name;
  std::variant<std::string, std::int64_t, double> Value;
};

// Events and parameters for which the service has names of its own.
enum class FirebaseName {
  LevelStart,
  LevelEnd,
  PostScore,
  AppOpen,
  Login,
  JoinGroup,
  EarnVirtualCurrency,
  SpendVirtualCurrency,
  LevelName,
  Success,
  Score,
  Level,
  GroupId,
  Value,
  VirtualCurrencyName,
  ItemName
};

// What the game needs of this service's client on the device: events, a configuration of its own, tokens of
// push messages, and reports of crashes. An implementation provides itself as Service<IFirebaseClient>; it
// may answer on any thread.
class IFirebaseClient {
 public:
  virtual ~IFirebaseClient() = default;
  // "" when all that it needs is there, else what is missing.
  virtual void CheckDependencies(std::function<void(std::string)> answer) = 0;
  // For events and crashes; both are collected from then on.
  virtual void Start(const std::string& userId, const std::string& environment) = 0;
  virtual ICrashReporter& CrashReporter() = 0;

  virtual std::string NameOf(FirebaseName name) const = 0;
  virtual void LogEvent(const std::string& name, const std::vector<FirebaseParameter>& parameters) = 0;

  virtual void FetchRemoteConfig(int cacheExpirationSeconds, std::function<void()> done) = 0;
  virtual void ActivateRemoteConfig(std::function<void(bool isNew)> answer) = 0;
  virtual std::vector<std::string> RemoteConfigKeys() const = 0;
  virtual std::string RemoteConfigText(const std::string& key) const = 0;
  // Throws for what is neither true nor false.
  virtual bool RemoteConfigFlag(const std::string& key) const = 0;

  virtual void OnMessagingToken(std::function<void(std::string)> handler) = 0;
};

}  // namespace Quorvel
