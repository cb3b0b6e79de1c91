#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

// Beside a command that works on something: while that isn't there the button is grey, and says what it
// lacks.
class DebugNeeds : public Component {
  COMPONENT_BODY(DebugNeeds)
 public:
  enum class Thing {
    Streak,
    PiggyBank,
    BattlePass,
    DiceBoard,
    Missions,
    Quest,
    Album,
    ClubChest,
    Lesson,
    Level,
    EditedLevel,
    NewWorld
  };

 protected:
  void OnEnabled() override { Look(); }
  void OnFrame() override { Look(); }

 private:
  void Look();

  Thing thing_ = Thing::Level;
  Handle<Label> text_;
  std::string command_;  // what the button says while all is there
  bool isThere_ = true;
};

}  // namespace Quorvel
