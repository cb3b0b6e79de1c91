#pragma once

#include "sdk/common/Http.h"

namespace Kelvora {

// Whole messages for people who look for a fault. Headers that open doors are left out; bodies are not, so
// these texts don't belong in the log of a service that sends or gets secrets.
std::string ToText(const HttpRequest& request);
std::string ToText(const HttpResponse& response);

}  // namespace Kelvora
