#pragma once

#include <typeindex>

#include "sdk/common/HttpCache.h"
#include "sdk/common/MainThread.h"
#include "sdk/common/Settings.h"
#include "sdk/common/Storage.h"

namespace Kelvora {

class CommonContext;

// What all service libraries stand on, made in the order of need and ended in the reverse one. The program
// makes one at its start, calls Main.Frame in each frame, and tells of pauses. Ending it cancels all that
// waits: call Main.Pause before, which writes down what events and log lines are still on their way. Don't
// end it from inside Main.Frame.
//
//   CommonServices common(facts, web, CommonSettings::Create("game", facts));
//   common.Init<AuthService>(settings);       // once; later calls give the same one
//   CommonServices::Current().Service<AuthService>()
class CommonServices {
 public:
  CommonServices(DeviceFacts facts, Quorvel::IWeb& web, CommonSettings settings);
  ~CommonServices();
  CommonServices(const CommonServices&) = delete;

  const DeviceFacts Facts;
  CommonSettings Settings;
  MainThread Main;
  NetworkState Network;
  HttpService RawHttp;  // always asks the server
  HttpCache Cache;
  HttpService Http;
  PlatformIdentifiers Identifiers;
  const std::unique_ptr<CommonContext> Context;  // what requests tell of the program and the player

  StorageDictionary Storage(const std::string& nspace) const;

  // Services get the common ones and what else is given.
  template <class S, class... A>
  S& Init(A&&... arguments) {
    if (S* known = Find<S>()) return *known;
    const Scope scope(*this);  // what it makes itself stands on the same ones
    auto made = std::make_shared<S>(*this, std::forward<A>(arguments)...);
    services_.emplace_back(typeid(S), made);
    return *made;
  }
  template <class S>
  S* Find() const {
    for (const auto& [type, service] : services_) {
      if (type == typeid(S)) return static_cast<S*>(service.get());
    }
    return nullptr;
  }
  template <class S>
  S& Service() const {
    if (S* known = Find<S>()) return *known;
    throw std::logic_error("T.Init() has not yet been called!");
  }

  // The latest one that lives, unless another one was made the current one; throws without any.
  static CommonServices& Current();
  void MakeCurrent();
  static bool HasCurrent();
  // These are the current ones while it lives.
  class Scope {
   public:
    explicit Scope(CommonServices& services);
    ~Scope();
    Scope(const Scope&) = delete;

   private:
    CommonServices* before_;
  };

 private:
  std::vector<std::pair<std::type_index, std::shared_ptr<void>>> services_;
};

}  // namespace Kelvora
