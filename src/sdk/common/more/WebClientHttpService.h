#pragma once

#include "sdk/common/Http.h"

namespace Kelvora {

// Another way out than WebHttpService: only answers that report success keep their body, and no answer at all
// counts as a time-out.
HttpService WebClientHttpService(Quorvel::IWeb& web, Executor& executor, NetworkState& network, int timeout);

// Gives each request these headers, where it has none of that name itself.
HttpService WithGlobals(HttpService inner, HttpHeaders headers);

}  // namespace Kelvora
