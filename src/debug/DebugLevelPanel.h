#pragma once

#include "engine/ui/UiDropdown.h"
#include "view/ArtIndicator.h"

namespace Quorvel {

class DebugMenu;
class GameController;

// A strip of tools while a level is on the screen: starts any level, and plays it.
class DebugLevelPanel : public Component {
  COMPONENT_BODY(DebugLevelPanel)
 public:
  void StartLevel(std::optional<int> level);  // by its number, also from the map; else the chosen one
  // Plays on by the rules, quickly and without costs, until the level is won.
  void WinLevel();

 protected:
  void OnStart() override;
  void OnFrame() override;
  void OnDisabled() override { EndWinning(); }

 private:
  GameController* FindLevel();
  void ListLevels(const GameController& level);
  void Play(GameController& level);
  void BuyCards(GameController& level);
  void EndWinning();

  Handle<SceneObject> panel_;
  Handle<UiDropdown> selectLevelDropdown_;
  Handle<UiToggle> testFTUEsToggle_, visualizeSamplingToggle_, useGoldToggle_;
  Handle<UiToggle> artIndicatorToggle_;
  Handle<View::ArtIndicator> artIndicator_;  // shown only when wanted, as it changes what is dealt
  Handle<DebugMenu> menu_;
  Handle<GameController> level_;
  std::optional<int> wanted_;        // level, as soon as the map has gone
  std::optional<glm::vec2> finger_;  // lies on the screen there
  double nextMoveAt_ = 0;
  bool isWinning_ = false;
  Subscription wishes_;
};

}  // namespace Quorvel
