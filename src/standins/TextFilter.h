#pragma once

#include <functional>
#include <string>

// Stands for the servers' check of names and chat texts: everything is fine.
namespace Quorvel::TextFilter {

enum class Result { Valid, Invalid, Fallback };
// The answer comes once.
inline void CheckUserName(const std::string& /*name*/, const std::function<void(Result)>& onEnd) {
  onEnd(Result::Valid);
}

}  // namespace Quorvel::TextFilter
