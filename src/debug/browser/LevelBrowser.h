#pragma once

#include <set>

#include "debug/browser/BrowserControls.h"

namespace Quorvel {
class RowList;
}

namespace Quorvel::Solitaire::LevelManager {

// A window above the developers' menu: all levels that the game plays from, a row each. A tap plays one.
class LevelBrowser : public Component {
  COMPONENT_BODY(LevelBrowser)
 public:
  void CloseBrowser() { Object().SetActive(false); }

 protected:
  void OnWake() override;
  void OnEnabled() override;
  void OnFrame() override;
  void OnDisabled() override { backKey_ = {}; }

 private:
  void ReadLevels();
  void Filter(LevelDetails::CardType type, bool isOn);
  void Group(int alike);
  void ShowLevels();
  void FitCells();
  void Play(int levelNumber);

  Handle<Label> title_;
  Handle<SceneObject> headers_, filters_;
  Handle<RowList> list_;
  std::vector<LevelDetails> levels_;
  bool hasRead_ = false;
  std::set<LevelDetails::CardType> wanted_;  // only levels that have each of them
  std::size_t sortedBy_ = 0;                 // the column
  bool isAscending_ = true;
  int alike_ = 80;
  std::vector<Subscription> listeners_;
  Subscription backKey_;
};

}  // namespace Quorvel::Solitaire::LevelManager
