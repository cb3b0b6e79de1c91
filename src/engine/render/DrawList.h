#pragma once

#include "engine/render/Drawable.h"

namespace Quorvel {

// Rectangles that cut what is drawn inside them, and pictures whose alpha does (round player photos).
struct ClipArea {
  glm::mat4 ToUnit{1};  // from the world to the area's own square of -1..1
  TextureRef Mask;      // none cuts by the square only
  glm::vec4 MaskUv{0, 0, 1, 1};
};

// The quads of one picture, sorted and joined into as few draw calls as possible. A call ends when more
// textures are needed than a device can bind, or the clip area, the camera or the texture of a glyph's fill
// changes.
class DrawList {
 public:
  // Corners in the order bottom left, top left, top right, bottom right.
  void Quad(const TextureRef& texture, const std::array<DrawVertex, 4>& corners);
  void Mesh(const TextureRef& texture, std::span<const DrawVertex> vertices,
            std::span<const std::uint16_t> triangles);
  // For everything appended until the matching PopClip; areas inside each other all cut.
  void PushClip(const ClipArea& area);
  void PopClip();
  // Multiplies the colour of everything appended until PopTint: canvas groups fade their subtree with it.
  void PushTint(const Color& tint);
  void PopTint();
};

}  // namespace Quorvel
