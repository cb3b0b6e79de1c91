#pragma once

#include "commands/CommandQueue.h"
#include "engine/ui/Canvas.h"
#include "ui/ILevelController.h"

namespace Quorvel {

class MapsPage;
class GameUIHandler;
class MenuUIHandler;

// Takes the player from the menu into a level and back. While it does, no canvas takes taps.
class UIRoot : public Component {
  COMPONENT_BODY(UIRoot)
 public:
  void SwitchToSolitaire(int currentBoost);
  void StartWithSolitaire();  // at once, without a fade
  void SwitchBackFromSolitaire(std::shared_ptr<const LevelEndgame> result);
  // Plays the levels from now on, in place of the scene's own controller.
  void SetLevel(ILevelController& level) { level_ = &level; }
  bool IsSwitching() const { return switching_ && switching_->HasWork(); }

  void DisableAllCGs();
  CommandDelegate SetActive(bool isShown, Handle<CanvasGroup> cg, double duration);
  CommandDelegate EnableAndDeactivate(std::vector<Handle<CanvasGroup>> enabled, double duration,
                                      std::vector<Handle<CanvasGroup>> disabled);

 protected:
  void OnWake() override;

 private:
  ILevelController* Level() const { return level_; }
  SceneObject& ObjectOf(const CanvasGroup& cg) const;
  static void SetUsable(CanvasGroup& cg, bool isUsable);
  void ShowMenu(bool isShown);
  void ActivateHandler(bool isMenu);
  Routine ToLevel(int currentBoost);
  Routine BackToMenu(std::shared_ptr<const LevelEndgame> result, std::weak_ptr<CommandQueue> queue);
  void Run(const std::function<Routine(std::weak_ptr<CommandQueue>)>& flow);

  Handle<CanvasGroup> gameplayCG_, interfaceCG_, solitaireCG_;
  Handle<MapsPage> gameplageMP_;
  Handle<Component> solitaireGC_;
  Handle<MenuUIHandler> menuUIHandler_;
  Handle<GameUIHandler> gameUIHandler_;
  double toSolitaireDuration_ = 0.5, fromSolitaireDuration_ = 0.5;
  ILevelController* level_ = nullptr;  // lives as long as the scene
  std::shared_ptr<CommandQueue> switching_;
};

// Fits a canvas to the screen's shape: narrow ones keep the width, wide ones the height.
struct Scaler {
  static void SetScaleMatchTo(CanvasScaler* scaler);
};

}  // namespace Quorvel
