#pragma once

#include <vector>

#include "presentation/notifications/LocalNotification.h"

namespace Quorvel {

class Player;

// What reminds somebody who has left the game of his daily reward, ever more rarely; none before the first
// level is won. Always in the morning: the first one today, if that is still to come and today's reward isn't
// taken.
std::vector<LocalNotification> ComebackNotificationGenerateFunc(const Player& player);

}  // namespace Quorvel
