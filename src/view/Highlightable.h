#pragma once

#include "engine/render/SpriteRenderer.h"

namespace Quorvel::View {

// Something that a tutorial can point at. The highlight itself stays invisible until then.
class Highlightable : public Component {
  COMPONENT_BODY(Highlightable)
 public:
  const Handle<SceneObject>& BaseTransform() const { return baseTransform_; }
  const Handle<SceneObject>& PointerAnchor() const { return pointerAnchor_; }  // where an arrow goes

 private:
  Handle<SceneObject> baseTransform_, pointerAnchor_;
};

class HighlightableSpriteRenderer : public Highlightable {
  COMPONENT_BODY(HighlightableSpriteRenderer)
 public:
  const Handle<SpriteRenderer>& Highlight() const { return spriteRenderer_; }

 protected:
  void OnWake() override;

 private:
  Handle<SpriteRenderer> spriteRenderer_;
};

class IHighlightable {
 public:
  virtual ~IHighlightable() = default;
  virtual Handle<Highlightable> GetHighlightable() const = 0;
};

}  // namespace Quorvel::View
