#pragma once

#include "core/types/Bundle.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardPath.h"
#include "meta/boardgame/BoardRewards.h"
#include "meta/boardgame/Rolls.h"

namespace Quorvel {

class BoardGameSetting;
class Player;

// The board that the player is on, and its rules. It stands for one moment: after each of its calls that
// change something ask for a new one.
//
// A turn has three moments: Roll, Land and EndLap. Each changes everything at once and tells what happened,
// which a screen then plays. A save holds a moment whole or not at all, so whoever opens the board goes on
// with Land.
class DiceBoard {
 public:
  explicit DiceBoard(Player& player);
  static DiceBoard Current();  // of the player

  const std::shared_ptr<const BoardGame>& Event() const { return event_; }
  const BoardGame::Chapter* Chapter() const { return chapter_; }
  const BoardGame::SubChapter* SubChapter() const { return subChapter_; }
  const BoardPath& Path() const { return path_; }
  BoardGameSetting& State() const { return state_; }
  // Not when all is done, or when the configuration has no such board any more.
  bool IsPlayable() const { return subChapter_ && path_.LastStep() > 0; }
  int CurrentTileIndex() const;  // who goes too far stands on the last one
  bool IsInFinshedLine() const { return IsPlayable() && path_.AtStep(CurrentTileIndex()).IsFinish; }

  // What lies on its tiles; what the configuration lost is gone.
  PlacedRewards Rewards() const;
  // Lays out new ones when they are due, and says which.
  PlacedRewards PlaceRewards(Random& random, std::span<const FTUE_Step> lesson = {});

  // Takes a die and moves on by what it shows. None without a die.
  [[nodiscard]] std::optional<int> Roll(Rolls& rolls, std::optional<int> taught = {});
  void GiveDice(int count);  // so that the first lesson can begin
  // Pays what lies on the player's tile. None when nothing does.
  std::optional<Bundle> Land();

  struct LapEnd {
    bool HasRestarted = false;  // he stands at the start again, of this board or of the next
    bool IsBoardComplete = false, IsChapterComplete = false, IsEventComplete = false;
    std::optional<Bundle> ChapterReward, EventReward;  // paid
  };
  LapEnd EndLap();
  void EndEvent();  // once all of it is complete

 private:
  std::optional<Bundle> Pay(const std::string& bundleId, const std::string& reason) const;

  Player& player_;
  BoardGameSetting& state_;
  std::shared_ptr<const BoardGame> event_;
  const BoardGame::Chapter* chapter_ = nullptr;
  const BoardGame::SubChapter* subChapter_ = nullptr;
  BoardPath path_;
};

}  // namespace Quorvel
