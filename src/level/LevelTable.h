#pragma once

#include "engine/ui/UiRect.h"
#include "view/BoardLayout.h"

namespace Quorvel {

// The table that all cards lie on, with the board in its middle. Levels of few cards are shown larger, and
// the stock keeps to the lower edge of the window.
class LevelTable : public Component {
  COMPONENT_BODY(LevelTable)
 public:
  void LayFor(const BoardDefinition& level);
  bool IsOutOfPlace() const;  // the window has changed since

 protected:
  void OnFrame() override;  // a level that is being played stays inside a window that changes

 private:
  bool HasChangedSince(const Rect& room) const;
  Rect Room() const;                                     // from the stock's row to the top of the board
  glm::vec2 SizeOf(const BoardDefinition& level) const;  // in the table's units
  float MaxScale() const;  // so that the stock keeps clear of the buttons beside it
  void Place(const glm::vec2& position, float scale);

  Handle<View::BoardLayout> board_;
  Handle<SceneObject> stockPlace_, wastePlace_;
  Handle<UiRect> boardArea_, stockRow_;
  Rect room_, placedRoom_;  // when the cards were laid, and last placed
  glm::vec2 position_{0};
  float scale_ = 1, width_ = 1;  // of the cards in the window, in units
};

}  // namespace Quorvel
