#pragma once

#include <vector>

#include "base/Event.h"
#include "sdk/services/AuthService.h"

namespace Quorvel {

// Keeps the player logged in to the maker's services, as a guest of this device: at the start, and again
// whenever that login is lost. Made as a service of the libraries: common.Init<AuthHelper>().
class AuthHelper {
 public:
  explicit AuthHelper(Kelvora::CommonServices& common);
  Kelvora::AuthService& Auth() { return auth_; }

  void LoginAsGuest();  // nothing while another login runs
  // When the account is gone: this device is nobody's then, and stays so for the rest of the run.
  static void ForgetPlayer();

 private:
  void Authenticate();

  Kelvora::CommonServices& common_;
  Kelvora::AuthService& auth_;
  Kelvora::ExponentialBackOff pause_{1'000, 60'000, 0};  // between automatic logins
  std::int64_t lastLoss_ = 0;                            // of a login, in UTC milliseconds
  bool loginInProgress_ = false, isWaiting_ = false, isForgotten_ = false;
  std::vector<Subscription> subscriptions_;
};

}  // namespace Quorvel
