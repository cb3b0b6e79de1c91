#pragma once

#include <string>

namespace Quorvel {

// The outside accounts that can keep a player's progress. Sent as numbers, and as names to analytics.
enum class ThirdPartyLoginTypes { None, Facebook, SignInWithApple, SignInWithGoogle };

// The servers refused an account that the player is logged in to.
struct SocialAccountErrorEventArgs {
  ThirdPartyLoginTypes ThirdPartyLoginType = ThirdPartyLoginTypes::None;
  std::string ErrorMessage, ErrorType;
};

}  // namespace Quorvel
