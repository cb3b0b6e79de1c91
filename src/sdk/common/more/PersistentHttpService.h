#pragma once

#include <filesystem>

#include "sdk/common/Http.h"

namespace Kelvora {

// Keeps each request in the folder until it is done, and sends what an earlier run has left there at once.
// Nothing that lets somebody in is written, so such requests go out again without it.
HttpService PersistentHttpService(Executor& executor, HttpService inner, std::filesystem::path folder);

}  // namespace Kelvora
