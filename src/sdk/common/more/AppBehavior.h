#pragma once

#include "sdk/common/MainThread.h"

namespace Kelvora {

class CommonServices;

// Passes on what the program's main loop does, to those who want more of it than MainThread. The program
// calls the functions; nothing else raises the events. Listeners find it as common.Service<AppBehavior>().
// They don't make frames come: a program that rests has few.
class AppBehavior {
 public:
  explicit AppBehavior(CommonServices&) {}

  void Update() { OnUpdate.Raise(); }            // each frame
  void LateUpdate() { OnLateUpdate.Raise(); }    // each frame, after all else
  void FixedUpdate() { OnFixedUpdate.Raise(); }  // each step of the physics
  void ReceiveNativeMessage(const std::string& message) { OnNativeMessage.Raise(message); }

  Quorvel::Event<> OnUpdate, OnLateUpdate, OnFixedUpdate;
  Quorvel::Event<const std::string&> OnNativeMessage;
};

struct AppState {
  bool Paused = false;
};

// Whether the program is paused, and a word on each change.
class AppStateMonitor {
 public:
  explicit AppStateMonitor(MainThread& main)
      : paused_(main.OnPause.Subscribe([this] { Change(true); })),
        resumed_(main.OnResume.Subscribe([this] { Change(false); })) {}
  AppStateMonitor(const AppStateMonitor&) = delete;

  const AppState& State() const { return state_; }
  Quorvel::Event<const AppState&> AppStateHandler;

 private:
  void Change(bool isPaused) {
    state_.Paused = isPaused;
    AppStateHandler.Raise(AppState(state_));
  }

  AppState state_;
  Quorvel::Subscription paused_, resumed_;
};

}  // namespace Kelvora
