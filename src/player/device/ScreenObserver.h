#pragma once

#include "engine/Engine.h"

namespace Quorvel {

// Knows which screen the player is on: "Title", "Menu" or "Game". The first two are scenes; "Game" is set by
// whoever opens a level above the menu.
class ScreenObserver : public Component {
  COMPONENT_BODY(ScreenObserver)
 public:
  const std::string& CurrentSceneName() const { return currentSceneName_; }
  void SetCurrentSceneName(const std::string& name);
  bool IsMenuScreen() const { return currentSceneName_ == "Menu"; }
  bool IsGameScreen() const { return currentSceneName_ == "Game"; }

  Event<const std::string&, const std::string&> ActiveSceneChanged;  // old and new

 protected:
  void OnWake() override;

 private:
  std::string currentSceneName_;
  Subscription sceneSubscription_;
};

}  // namespace Quorvel
