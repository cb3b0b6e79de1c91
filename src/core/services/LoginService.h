#pragma once

#include <string>

#include "base/Event.h"
#include "core/types/ThirdPartyLoginTypes.h"

namespace Quorvel {

// An account elsewhere that the player can log in with, so that the same progress comes to each of his
// devices.
class ILoginService {
 public:
  virtual ~ILoginService() = default;
  virtual ThirdPartyLoginTypes LoginType() const = 0;
  virtual bool IsLoggedIn() const = 0;
  virtual std::string LoginId() const = 0;
  virtual std::string LoginToken() const { return {}; }
  virtual void LogOut() = 0;

  Event<bool> LoginChanged;  // whether that was found at the start, and nobody waits for it
};

}  // namespace Quorvel
