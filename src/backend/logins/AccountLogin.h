#pragma once

#include <optional>
#include <string>

#include "backend/OutsideAnswer.h"
#include "base/Event.h"
#include "core/services/LoginService.h"
#include "engine/scene/Component.h"

namespace Quorvel {

class UserDataBehaviour;

// What the logins to all outside accounts have in common. The owner of the player's data knows them as
// ILoginService, and links each account to the progress.
class AccountLogin : public Component, public ILoginService {
  COMPONENT_BODY(AccountLogin)
 public:
  // (isLoggedIn, onInit). A login that is remembered from an earlier run comes with onInit: the player
  // doesn't wait for it.
  Event<bool, bool> LoggedInChanged;

 protected:
  void OnStart() override;
  // The servers refuse this account.
  virtual void OnAccountRefused() = 0;

  enum class When : bool { Now, OnInit };
  void RaiseLoggedInChanged(bool isLoggedIn, When when = When::Now);
  UserDataBehaviour* UserData() const;
  bool HasNetwork() const;
  // From the preferences, at once: with his id he would be signed in again after a crash, beside whoever has
  // taken his place.
  static void Erase(std::string_view key);

  // To analytics.
  void FireAttempting() const;
  void FireSucceeded(const std::string& loginId, bool autoLogin) const;
  void FireFailed(const std::string& errorCode) const;
  void FireCancelled() const;

  // The same as OnceOnMainThread; nothing comes when this component is gone.
  template <class... A>
  std::function<void(A...)> Expect(std::function<void(A...)> answer) {
    return OnceOnMainThread(std::function([self = Handle<Component>(this), answer](A... arguments) {
      if (self) answer(std::move(arguments)...);
    }));
  }

 private:
  Subscription refusals_;
};

}  // namespace Quorvel
