#pragma once

#include "tutorial/GuidingFTUE.h"

namespace Quorvel {

// The first level, in which a new player learns the game. It begins at the title, so the step runs before the
// level's objects have woken.
class FTUE_LevelOne : public GuidingFTUE {
  COMPONENT_BODY(FTUE_LevelOne)
 public:
  FTUE_LevelOne();
  static FTUE_LevelOne* Instance();  // that of the menu's scene, once it is loaded

  std::optional<int> RunOnLevelNumber() const override { return 1; }
  GameConstraints Constraints() const override;
  Routine Run() override;
  void Skip() override;

 private:
  void EnterLevel();
  Busy HideGold();
  static Routine ShowLater(Handle<FTUE_LevelOne> self, int hide);
  static void SetRandomAvatar();

  Tutorial::PopupData welcome_, rule_, more_, draw_, clear_;
  int hides_ = 0;
};

}  // namespace Quorvel
