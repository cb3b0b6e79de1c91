#pragma once

#include "ui/ILevelController.h"
#include "ui/MenuUIHandler.h"

namespace Quorvel {

class GameController;
class GameView;

// The same for a level: its bars make way, and the stock and waste cards with them.
class GameUIHandler : public MenuUIHandler, public IGameUIHandler {
  COMPONENT_BODY(GameUIHandler)
 public:
  void Reset() override;

 protected:
  void HandleItems(const ClassInfo& popup, bool showIn, std::vector<CommandDelegate> additionalCmds) override;

 private:
  struct CardPlace {
    Handle<SceneObject> Card;
    glm::vec3 Rest{0};
  };
  CommandDelegate SlideCard(Handle<SceneObject> card, bool showIn);

  Handle<GameController> gameController_;
  Handle<GameView> gameView_;
  glm::vec3 cardsOffset_{0};  // from where a card hides to where it rests
  std::vector<CardPlace> positions_;
};

}  // namespace Quorvel
