#include "framework/config/LocalNotificationConfiguration.h"

namespace Quorvel {

RECORD(LocalNotificationConfigurationWrapper, version, localNotifications)

}  // namespace Quorvel
