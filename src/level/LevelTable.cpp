#include "level/LevelTable.h"

#include "engine/ui/Canvas.h"
#include "view/EffectsRoot.h"

namespace Quorvel {

COMPONENT(LevelTable, Component, FIELDS(board_, stockPlace_, wastePlace_, boardArea_, stockRow_))

namespace {

constexpr glm::vec2 CardSize{1.53f, 2.125f};

}  // namespace

Rect LevelTable::Room() const {
  const Rect row = stockRow_->WorldRect(), area = boardArea_->WorldRect();
  return {area.X, row.Y, area.Width, area.Top() - row.Y};
}

float LevelTable::MaxScale() const { return stockRow_->WorldRect().Height * 0.45f; }

glm::vec2 LevelTable::SizeOf(const BoardDefinition& level) const {
  glm::vec2 size(0);
  for (const BoardDefinition* board = &level; board; board = board->NextBoard.get()) {
    glm::vec2 low(std::numeric_limits<float>::max()), high = -low;
    for (const auto& card : board->Cards) {
      const float angle = glm::radians(static_cast<float>(card->View.Rotation));
      const float x = std::abs(std::cos(angle)), y = std::abs(std::sin(angle));
      const glm::vec2 half =
          glm::vec2(x * CardSize.x + y * CardSize.y, y * CardSize.x + x * CardSize.y) * 0.5f;
      const glm::vec2 middle(board_->GetViewDataPosition(card->View));
      low = glm::min(low, middle - half);
      high = glm::max(high, middle + half);
    }
    size = glm::max(size, high - low);
  }
  return size;
}

void LevelTable::LayFor(const BoardDefinition& level) {
  const Rect area = boardArea_->WorldRect(), row = stockRow_->WorldRect();
  const glm::vec2 size = SizeOf(level), fit = area.Size() / size;
  room_ = placedRoom_ = Room();
  scale_ = std::min({fit.x, fit.y, MaxScale()});
  position_ = area.Center();
  width_ = size.x * scale_;
  Place(position_, scale_);

  const float depth = (row.Center().y - position_.y) / scale_;
  for (const Handle<SceneObject>& place : {stockPlace_, wastePlace_}) {
    place->SetLocalPosition({place->LocalPosition().x, depth, 0});
  }
}

bool LevelTable::IsOutOfPlace() const { return HasChangedSince(room_); }
bool LevelTable::HasChangedSince(const Rect& room) const {
  auto* hud = stockRow_->Object().GetAbove<CanvasScaler>();
  if (hud) hud->Fit();  // else its rectangles have the new window's places in the old one's size
  return room.Width > 0 && Room() != room && (!hud || hud->Zoom() == 1);
}

void LevelTable::Place(const glm::vec2& position, float scale) {
  Object().SetLocalPosition({position, 0});
  Object().SetLocalScale(glm::vec3(scale));
  View::EffectsRoot(GetEngine()).SetLocalScale(glm::vec3(scale));
}

void LevelTable::OnFrame() {
  if (!HasChangedSince(placedRoom_)) return;  // nor while an explosion shakes the camera
  const Rect room = placedRoom_ = Room();
  const float zoom = std::min({room.Width / width_, room.Height / room_.Height, MaxScale() / scale_});
  Place(room.Center() + (position_ - room_.Center()) * zoom, scale_ * zoom);
}

}  // namespace Quorvel
