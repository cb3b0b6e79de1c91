/*
 * Turns a board's stretches into screen places, laid out diagonally one after the other from the
 * start at the origin. places_ holds everything that is drawn, steps_ the indexes of those a
 * player can stand on, so step and place numbers differ once a line has been passed.
 */
#include "meta/boardgame/BoardPath.h"

namespace Quorvel {
namespace {

constexpr glm::vec2 step{113, 64};

}  // namespace

BoardPath::BoardPath(std::span<const BoardGame::TileStretch> stretches) {
  if (stretches.empty()) return;
  using enum Style;
  // Indexed by the direction's number, so the order must match that of BoardGame::Direction.
  constexpr Style starts[] = {StartDown, StartLeft, StartRight, StartUp};
  places_.push_back({.Style = starts[static_cast<std::size_t>(stretches.front().direction)], .Step = 0});
  steps_.push_back(0);
  bool isFinish = false;
  for (const auto& [direction, length, isFinishStretch] : stretches) {
    for (int i = 0; i < length; ++i) {
      // A line goes in where the finish flag changes. Three plain tiles and two finish tiles give
      // start, 3 tiles, line, 2 tiles and end: 8 places, but steps 0 to 6.
      if (isFinish != isFinishStretch) Add(Kind::FinishLine, direction, isFinish);
      isFinish = isFinishStretch;
      Add(Kind::Regular, direction, isFinish);
    }
  }
  Add(Kind::End, stretches.back().direction, isFinish);
}

void BoardPath::Add(Kind kind, BoardGame::Direction direction, bool isFinish) {
  using enum BoardGame::Direction;
  // Lines are narrow, so what lies beside them comes closer.
  const bool isLine = kind == Kind::FinishLine, wasLine = last_ == Kind::FinishLine;
  const float way = isLine                                            ? last_ == Kind::Start ? 0.82f : 0.75f
                    : wasLine                                         ? kind == Kind::End ? 0.82f : 0.75f
                    : last_ == Kind::Regular && kind == Kind::Regular ? 0.955f
                                                                      : 1.0f;
  // At full length Right adds (113, -64) and Up (113, 64); Left and Down are their opposites.
  const bool isRight = direction == Right || direction == Up, isUp = direction == Left || direction == Up;
  const bool isVertical = direction == Up || direction == Down;
  last_ = kind;
  Place place{.Position = places_.back().Position + way * step * glm::vec2(isRight ? 1 : -1, isUp ? 1 : -1),
              .Style = isLine ? isVertical ? Style::FinishLineVertical : Style::FinishLineHorizontal
                       : kind == Kind::End ? Style::End
                                           : Style::Regular,
              .IsFinish = isFinish};
  if (!isLine) {
    place.Step = static_cast<int>(steps_.size());
    // Taken before the place is pushed, so the size is the index it will get.
    steps_.push_back(places_.size());
  }
  places_.push_back(place);
}

int BoardPath::FirstFinishStep() const {
  for (int i = 0; i <= LastStep(); ++i) {
    if (AtStep(i).IsFinish) return i;
  }
  return LastStep() + 1;
}

Rect BoardPath::Bounds() const {
  if (places_.empty()) return {};
  glm::vec2 low = places_.front().Position, high = low;
  for (const Place& place : places_) {
    low = glm::min(low, place.Position);
    high = glm::max(high, place.Position);
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace Quorvel
