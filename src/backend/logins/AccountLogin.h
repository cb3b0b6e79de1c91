#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/Event.h"
#include "core/Logger.h"
#include "core/services/LoginService.h"
#include "core/services/MainThreadDispatcher.h"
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

  void RaiseLoggedInChanged(bool isLoggedIn, bool onInit);
  UserDataBehaviour* UserData() const;
  bool HasNetwork() const;

  // To analytics.
  void FireAttempting() const;
  void FireSucceeded(const std::string& loginId, bool autoLogin) const;
  void FireFailed(const std::string& errorCode) const;
  void FireCancelled() const;

  // Makes an answer safe to be given by services outside: it comes on the main thread, once, and not at all
  // when this component is gone.
  template <class... A>
  std::function<void(A...)> Expect(std::function<void(A...)> answer) {
    const auto rest = std::make_shared<std::function<void(A...)>>(std::move(answer));
    return [rest, self = Handle<Component>(this)](A... arguments) {
      const auto give = [rest, self, arguments...] {
        const auto answer = std::exchange(*rest, nullptr);
        if (answer && self) answer(arguments...);
      };
      IMainThreadDispatcher* dispatcher =
          Logger::IsMainThread() ? nullptr : Service<IMainThreadDispatcher>::Get();
      dispatcher ? dispatcher->Enqueue(give) : give();
    };
  }

 private:
  Subscription refusals_;
};

}  // namespace Quorvel
