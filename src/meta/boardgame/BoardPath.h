#pragma once

#include "base/Rect.h"
#include "meta/boardgame/BoardGame.h"

namespace Quorvel {

// The places of a board, as its stretches lead over the screen. The first one is the start, the last one the
// end; lines before and behind the finish zone are drawn, but nobody stops there.
class BoardPath {
 public:
  enum class Style {
    Start,
    StartUp,
    StartLeft,
    StartDown,
    StartRight,
    End,
    FinishLine,
    FinishLineVertical,
    FinishLineHorizontal,
    Regular
  };
  struct Place {
    glm::vec2 Position{0};  // from the start
    BoardPath::Style Style{};
    bool IsFinish = false;    // a stop here begins the board anew
    std::optional<int> Step;  // from the start; none for lines
  };

  BoardPath() = default;
  explicit BoardPath(std::span<const BoardGame::TileStretch> stretches);

  const std::vector<Place>& Places() const { return places_; }
  const Place& AtStep(int step) const { return places_[steps_[static_cast<std::size_t>(step)]]; }
  int LastStep() const { return static_cast<int>(steps_.size()) - 1; }  // below 0 without a path
  int FirstFinishStep() const;  // behind the last one where there is no finish zone
  Rect Bounds() const;          // of the places' middles

 private:
  enum class Kind { Start, FinishLine, Regular, End };
  void Add(Kind kind, BoardGame::Direction direction, bool isFinish);

  std::vector<Place> places_;
  std::vector<std::size_t> steps_;
  Kind last_ = Kind::Start;
};

}  // namespace Quorvel
