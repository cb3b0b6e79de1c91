#pragma once

#include "engine/render/DrawList.h"
#include "engine/render/Sprite.h"

namespace Quorvel {

enum class SpriteMode {
  Simple,  // stretched over the box
  Sliced,  // corners keep their size, edges and middle are stretched
  Tiled,   // as Sliced, but edges and middle repeat
  Filled   // only a part is shown: progress bars (whose ends stay as in Sliced), cooldowns
};
enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };
// Where filling begins. Horizontal: Left or Right. Vertical: Bottom or Top. Radial90: the corner reached by
// turning from that side clockwise (Bottom: bottom left). Radial180: the middle of that side. Radial360: the
// ray from the centre to that side.
enum class FillOrigin { Bottom, Left, Top, Right };

struct SpriteShape {
  SpriteMode Mode = SpriteMode::Simple;
  FillMethod Method = FillMethod::Horizontal;
  FillOrigin Origin = FillOrigin::Left;
  float Amount = 1;  // 0 to 1
  bool Clockwise = true;
  bool ShowsMiddle = true;  // of a nine-slice
};

// Draws the sprite over a box {left, bottom, right, top} in the local space of `world`. `unitsPerPixel` sizes
// borders and tiles: 1 / PixelsPerUnit in the world, 1 on a canvas. All images of the game are made here.
void DrawSprite(DrawList& list, const Sprite& sprite, const glm::mat4& world, const glm::vec4& box,
                float unitsPerPixel, std::uint32_t color, std::uint32_t effect = 0,
                const SpriteShape& shape = {});

}  // namespace Quorvel
