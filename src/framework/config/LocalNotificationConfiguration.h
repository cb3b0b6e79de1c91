#pragma once

#include <string>

#include "framework/config/BaseConfiguration.h"

namespace Quorvel {

struct LocalNotificationConfigurationWrapper {
  std::string version;
  Json localNotifications;  // texts and times, read by whoever schedules them
};

// The document "localNotificationConfiguration".
class LocalNotificationConfiguration : public BaseConfiguration<LocalNotificationConfigurationWrapper> {
 public:
  LocalNotificationConfiguration() : BaseConfiguration("LocalNotificationConfiguration") {}
  Event<> Loaded;

 protected:
  void OnLoaded() override { Loaded.Raise(); }
};

}  // namespace Quorvel
