#pragma once

#include <array>
#include <span>

#include "base/Color.h"
#include "engine/scene/Component.h"

namespace Quorvel {

class DrawList;
class Texture;
using TextureRef = std::shared_ptr<const Texture>;

// One corner in the world. Everything that differs from sprite to sprite and glyph to glyph travels in the
// corner, so that thousands of them share a draw call.
struct DrawVertex {
  glm::vec3 Position{0};
  glm::vec2 Uv{0};
  std::uint32_t Color = 0xffffffff;  // PackColor
  std::uint32_t Effect = 0;          // SpriteEffect or GlyphEffect
};

// Red in the lowest byte, not premultiplied.
std::uint32_t PackColor(const Color& color);
// Saturation and brightness are factors from -1 to 3, 1 leaves the picture as it is; 0 saturation is grey.
std::uint32_t SpriteEffect(float saturation = 1, float brightness = 1, bool additive = false);
// A glyph of a distance field: `edge` is the distance at which it ends (0.5 the outline of the letter itself,
// less is wider), `softness` the width of the blurred rim (0 sharp, 1 a soft shadow).
std::uint32_t GlyphEffect(float edge = 0.5f, float softness = 0);

// Where a picture belongs in the order of drawing: layers first ("Default", "Top"), then the order number,
// then depth (nearer ones later), then the place in the hierarchy. Inside a SortingGroup or Canvas only order
// and hierarchy count.
struct SortPlace {
  std::string SortingLayer = "Default";
  int Order = 0;
};

// Something that is drawn, or takes taps, or both. The draw list asks each visible one for its quads in the
// right order, and hit tests walk the same order backwards: what lies on top gets the tap.
class Drawable : public Component {
  COMPONENT_BODY(Drawable)
 public:
  Drawable() : Component(DrawRole::Drawable) {}

  const SortPlace& Sorting() const { return sorting_; }
  void SetSorting(SortPlace sorting);
  void SetOrder(int order);
  void SetSortingLayer(std::string layer);

  // Appends quads and meshes; called only when something has changed.
  virtual void Draw(DrawList& list) { static_cast<void>(list); }
  // What it draws lies within this box of its own coordinates: left, bottom, right, top. So whatever a mask
  // hides entirely is left out: most rows of a long list. None: it may draw anywhere.
  virtual std::optional<glm::vec4> DrawBox() { return std::nullopt; }
  // Whether taps can hit it at all; false spares the question below.
  virtual bool TakesTaps() const { return false; }
  // Whether a pointer over this point of the drawable's own plane (world space) touches it.
  virtual bool IsHit(const glm::vec3& worldPoint) const {
    static_cast<void>(worldPoint);
    return false;
  }

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  SortPlace sorting_;
};

}  // namespace Quorvel
