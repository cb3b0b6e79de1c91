#pragma once

#include <functional>
#include <string>

// Whether others may read what the player writes.
namespace Quorvel::TextFilter {

enum class Result { Valid, Invalid, Fallback };
// The answer comes once. Servers that don't give one make it Fallback.
void CheckUserName(const std::string& name, const std::function<void(Result)>& onEnd);

}  // namespace Quorvel::TextFilter
