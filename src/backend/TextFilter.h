#pragma once

#include <functional>
#include <optional>
#include <string>

// Whether others may read what the player writes.
namespace Quorvel::TextFilter {

enum class Kind { UserName, ClubName, ClubDescription, ChatMessage };
enum class Result { Valid, Invalid, Fallback };
using Answer = std::optional<Result>;  // none: the check failed

// The answer comes once. Ask for no empty texts.
void Check(Kind kind, const std::string& text, const std::function<void(Answer)>& onEnd);
// The same, and a failed check is Fallback.
void CheckUserName(const std::string& name, const std::function<void(Result)>& onEnd);

}  // namespace Quorvel::TextFilter
