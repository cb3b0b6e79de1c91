#pragma once

#include "meta/boardgame/BoardPlayer.h"
#include "meta/boardgame/BoardRewards.h"
#include "meta/boardgame/BoardTile.h"

namespace Quorvel {

class DiceBoard;

// The stones of one board with the figure among them. It shows what it is told, which may be less than what
// is true by now.
class BoardPathView : public Component {
  COMPONENT_BODY(BoardPathView)
 public:
  // In the place of the last one. The stones of a fresh board still have to rise.
  void Build(const DiceBoard& board, std::shared_ptr<const BoardGameAddressable> skin, bool isFresh);
  void Clear();
  void PlaceRewards(const PlacedRewards& rewards, bool areNew);

  BoardPlayer& Player() const { return *player_; }
  int LastStep() const { return static_cast<int>(steps_.size()) - 1; }
  BoardTile& AtStep(int step) const;
  void UpdatePlayer(int step) {
    if (!steps_.empty()) player_->StandOn(AtStep(step));
  }

  Routine SpawnTiles();
  Routine DespawnTiles();
  // New rewards appear, one after the other. On a board that begins anew a light goes over it.
  Routine JumpStrip(bool isNewTry);
  CommandDelegate MovePlayer(int from, int to);

 private:
  Handle<BoardPlayer> player_;
  Handle<SceneObject> boardUpgraded_;
  TemplateRef tile_;
  std::vector<Handle<BoardTile>> tiles_, steps_;  // along the way: all, and those that one can stand on
};

}  // namespace Quorvel
