#include "engine/render/SpriteShape.h"

namespace Quorvel {
namespace {

struct Painter {
  DrawList& List;
  const Sprite& Picture;
  glm::vec3 Origin, X, Y;
  std::uint32_t Color, Effect;
  const glm::vec4* Window = nullptr;  // only what lies inside is drawn

  DrawVertex Corner(float x, float y, float u, float v) const {
    return {Origin + X * x + Y * y, {u, v}, Color, Effect};
  }
  // Both are {left, bottom, right, top}.
  void Rect(glm::vec4 box, glm::vec4 uv) const {
    if (Window && !Cut(box, uv)) return;
    List.Quad(Picture.Source, {Corner(box.x, box.y, uv.x, uv.y), Corner(box.x, box.w, uv.x, uv.w),
                               Corner(box.z, box.w, uv.z, uv.w), Corner(box.z, box.y, uv.z, uv.y)});
  }
  // To the window; false when nothing is left.
  bool Cut(glm::vec4& box, glm::vec4& uv) const {
    const glm::vec4 whole = box, all = uv;
    for (int axis = 0; axis < 2; ++axis) {
      const float low = std::max(whole[axis], (*Window)[axis]);
      const float high = std::min(whole[axis + 2], (*Window)[axis + 2]);
      if (low >= high) return false;
      const auto at = [&](float place) {
        return glm::mix(all[axis], all[axis + 2], (place - whole[axis]) / (whole[axis + 2] - whole[axis]));
      };
      box[axis] = low;
      box[axis + 2] = high;
      uv[axis] = at(low);
      uv[axis + 2] = at(high);
    }
    return true;
  }
};

// A part of the sprite, in fractions of its size, as texture coordinates.
glm::vec4 PartUv(const glm::vec4& uv, const glm::vec4& part) {
  return {glm::mix(uv.x, uv.z, part.x), glm::mix(uv.y, uv.w, part.y), glm::mix(uv.x, uv.z, part.z),
          glm::mix(uv.y, uv.w, part.w)};
}

// One cell of a nine-slice, filled with whole and cut tiles of the given size.
void Tile(const Painter& painter, const glm::vec4& box, const glm::vec4& uv, glm::vec2 tile) {
  const glm::vec2 size(box.z - box.x, box.w - box.y);
  constexpr float mostTiles = 64;  // along a side: a tiny tile on a huge box must not eat the memory
  tile = glm::max(tile, size / mostTiles);
  if (size.x <= 0 || size.y <= 0) return;
  for (float y = 0; y < size.y - tile.y * 1e-3f; y += tile.y) {
    for (float x = 0; x < size.x - tile.x * 1e-3f; x += tile.x) {
      const glm::vec2 used = glm::min(glm::vec2(1), (size - glm::vec2(x, y)) / tile);
      painter.Rect({box.x + x, box.y + y, box.x + x + tile.x * used.x, box.y + y + tile.y * used.y},
                   PartUv(uv, {0, 0, used.x, used.y}));
    }
  }
}

void Slices(const Painter& painter, const glm::vec4& box, float unitsPerPixel, const SpriteShape& shape) {
  const Sprite& sprite = painter.Picture;
  const glm::vec2 size(box.z - box.x, box.w - box.y);
  glm::vec4 border = sprite.Border * unitsPerPixel;
  float fits = 1;  // a box smaller than its borders shrinks all of them alike: corners keep their shape
  for (int axis = 0; axis < 2; ++axis) {
    const float both = border[axis] + border[axis + 2];
    const float room = std::max(size[axis], 0.0f);
    if (both > room) fits = std::min(fits, room / both);
  }
  border *= fits;
  const glm::vec4 cut = sprite.Border / glm::vec4(sprite.Size, sprite.Size);
  const float xs[] = {box.x, box.x + border.x, box.z - border.z, box.z};
  const float ys[] = {box.y, box.y + border.y, box.w - border.w, box.w};
  const float us[] = {0, cut.x, 1 - cut.z, 1}, vs[] = {0, cut.y, 1 - cut.w, 1};
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      if (row == 1 && column == 1 && !shape.ShowsMiddle) continue;
      const glm::vec4 cell(xs[column], ys[row], xs[column + 1], ys[row + 1]);
      if (cell.z <= cell.x || cell.w <= cell.y) continue;
      const glm::vec4 part(us[column], vs[row], us[column + 1], vs[row + 1]);
      const glm::vec4 uv = PartUv(sprite.Uv, part);
      if (shape.Mode == SpriteMode::Tiled) {
        glm::vec2 tile = glm::vec2(part.z - part.x, part.w - part.y) * sprite.Size * unitsPerPixel;
        if (column != 1) tile.x = cell.z - cell.x;
        if (row != 1) tile.y = cell.w - cell.y;
        Tile(painter, cell, uv, tile);
      } else {
        painter.Rect(cell, uv);
      }
    }
  }
}

// A fan around the centre, an edge's middle or a corner. Angles are measured where each quarter of the box is
// a square, so that half the amount is half the turn.
void Radial(const Painter& painter, const glm::vec4& box, const SpriteShape& shape) {
  const float half = glm::half_pi<float>();
  const int origin = static_cast<int>(shape.Origin);
  constexpr glm::vec2 sides[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
  constexpr glm::vec2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
  glm::vec2 centre(0.5f), reach(0.5f);
  // The angle, counter-clockwise from the right, at which a clockwise filling begins, and its whole turn.
  float start = -half * static_cast<float>(origin + 1), turn = 4 * half;
  if (shape.Method == FillMethod::Radial180) {
    centre = sides[origin];
    reach = origin % 2 == 0 ? glm::vec2(0.5f, 1) : glm::vec2(1, 0.5f);
    start = half * static_cast<float>(2 - origin);
    turn = 2 * half;
  } else if (shape.Method == FillMethod::Radial90) {
    centre = corners[origin];
    reach = glm::vec2(1);
    start = half * static_cast<float>(1 - origin);
    turn = half;
  }
  if (!shape.Clockwise && shape.Method != FillMethod::Radial360) start -= turn;
  const float direction = shape.Clockwise ? -1.0f : 1.0f, end = turn * shape.Amount;

  std::vector<DrawVertex> vertices;
  const auto add = [&](const glm::vec2& part) {
    const glm::vec2 at = glm::clamp(part, glm::vec2(0), glm::vec2(1));
    const glm::vec4 uv = PartUv(painter.Picture.Uv, {at, at});
    vertices.push_back(
        painter.Corner(glm::mix(box.x, box.z, at.x), glm::mix(box.y, box.w, at.y), uv.x, uv.y));
  };
  const auto ray = [&](float angle) {
    const glm::vec2 way(std::cos(start + direction * angle), std::sin(start + direction * angle));
    add(centre + way / std::max(std::abs(way.x), std::abs(way.y)) * reach);
  };
  add(centre);
  ray(0);
  for (float corner = half / 2; corner < end - 1e-4f; corner += half) ray(corner);
  ray(end);
  std::vector<std::uint16_t> triangles;
  for (std::uint16_t i = 2; i < vertices.size(); ++i) {
    triangles.insert(triangles.end(), {0, static_cast<std::uint16_t>(i - 1), i});
  }
  painter.List.Mesh(painter.Picture.Source, vertices, triangles);
}

void Filled(Painter painter, const glm::vec4& box, float unitsPerPixel, SpriteShape shape) {
  shape.Amount = std::clamp(shape.Amount, 0.0f, 1.0f);
  if (shape.Amount <= 0) return;
  if (shape.Method > FillMethod::Vertical) {
    return shape.Amount < 1 ? Radial(painter, box, shape) : painter.Rect(box, painter.Picture.Uv);
  }
  glm::vec4 part(0, 0, 1, 1);
  const int axis = shape.Method == FillMethod::Horizontal ? 0 : 1;
  if (shape.Origin == FillOrigin::Right || shape.Origin == FillOrigin::Top) {
    part[axis] = 1 - shape.Amount;
  } else {
    part[axis + 2] = shape.Amount;
  }
  const glm::vec4 window = PartUv(box, part);
  painter.Window = &window;
  if (painter.Picture.Border == glm::vec4(0) || painter.Picture.Size.x <= 0 || painter.Picture.Size.y <= 0) {
    return painter.Rect(box, painter.Picture.Uv);
  }
  shape.Mode = SpriteMode::Sliced;  // a bar keeps its round ends
  Slices(painter, box, unitsPerPixel, shape);
}

}  // namespace

void DrawSprite(DrawList& list, const Sprite& sprite, const glm::mat4& world, const glm::vec4& box,
                float unitsPerPixel, std::uint32_t color, std::uint32_t effect, const SpriteShape& shape) {
  const Painter painter{list,  sprite, glm::vec3(world[3]), glm::vec3(world[0]), glm::vec3(world[1]),
                        color, effect};
  switch (shape.Mode) {
    case SpriteMode::Simple:
      return painter.Rect(box, sprite.Uv);
    case SpriteMode::Sliced:
    case SpriteMode::Tiled:
      if (sprite.Size.x <= 0 || sprite.Size.y <= 0) return;
      return Slices(painter, box, unitsPerPixel, shape);
    case SpriteMode::Filled:
      return Filled(painter, box, unitsPerPixel, shape);
  }
}

ENUM(SpriteMode, Simple, Sliced, Tiled, Filled)
ENUM(FillMethod, Horizontal, Vertical, Radial90, Radial180, Radial360)
ENUM(FillOrigin, Bottom, Left, Top, Right)

}  // namespace Quorvel
