#pragma once

#include <vector>

#include "base/Json.h"
#include "presentation/notifications/LocalNotification.h"

namespace Quorvel {

// The reminders that the server configures, as the member "localNotifications" of their document says: for
// each time one text, among the most urgent ones that fit the player's level.
std::vector<LocalNotification> ConfiguredNotifications(const Json& document, int levelNumber);
// What is wrong with the document; empty when nothing is.
std::string CheckConfiguredNotifications(const Json& document);

}  // namespace Quorvel
