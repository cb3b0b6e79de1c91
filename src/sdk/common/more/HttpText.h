#pragma once

#include "sdk/common/Http.h"

namespace Kelvora {

// Whole messages for people who look for a fault. Only headers that open doors are left out.
std::string ToText(const HttpRequest& request);
std::string ToText(const HttpResponse& response);

// The same for the log: without the body and headers that hold addresses, and with its digest for the
// address, as all of them can tell of a player.
std::string ToLogText(HttpRequest request);
std::string ToLogText(const HttpResponse& response);

}  // namespace Kelvora
