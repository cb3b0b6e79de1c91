#pragma once

#include "engine/text/Label.h"

namespace Quorvel {

// Moves the player over the dice board.
class DebugBoardCommands : public Component {
  COMPONENT_BODY(DebugBoardCommands)
 public:
  void ChapterUp() { ChangeChapter(true); }
  void ChapterDown() { ChangeChapter(false); }
  void SubChapterUp() { ChangeSubChapter(true); }
  void SubChapterDown() { ChangeSubChapter(false); }
  void JumpToWin();
  void StartBoardGame();  // players don't get it

 protected:
  void OnEnabled() override { UpdateBoardGame(); }

 private:
  void ChangeChapter(bool up);
  void ChangeSubChapter(bool up);
  void UpdateBoardGame();

  Handle<Label> boardGameText_;
};

}  // namespace Quorvel
