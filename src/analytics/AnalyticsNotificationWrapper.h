#pragma once

#include <string>

#include "base/Json.h"

namespace Quorvel {

// A notification that opened the game, or brought it back to the front.
struct AnalyticsNotificationWrapper {
  std::string title, message;
  int badge = 0;
  std::string fb_push_payload;  // of the social network, as JSON; mostly empty
  bool isOnLaunch = false;

  std::string Campaign() const {
    const auto payload = Json::Parse(fb_push_payload);
    return payload ? (*payload)["campaign"].Text() : "";
  }
};

}  // namespace Quorvel
