#pragma once

#include <filesystem>

#include "sdk/common/Http.h"

namespace Kelvora {

// The form on disk, without what lets somebody in. Nothing for what is damaged.
std::string ToRecord(const HttpRequest& request);
std::optional<HttpRequest> RequestFromRecord(std::string_view record);

// Keeps each request in the folder until it is done, and sends what an earlier run has left there at once.
// Nothing that lets somebody in is written, so such requests go out again without it.
HttpService PersistentHttpService(Executor& executor, HttpService inner, std::filesystem::path folder);

}  // namespace Kelvora
