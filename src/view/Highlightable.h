#pragma once

#include <optional>

#include "engine/render/SpriteRenderer.h"
#include "engine/ui/UiGraphic.h"

namespace Quorvel::View {

// Something that a lesson can point at and light up. The light itself stays invisible until then.
class Highlightable : public Component {
  COMPONENT_BODY(Highlightable)
 public:
  // What is lifted out of a lesson's shade.
  const Handle<SceneObject>& BaseTransform() const { return baseTransform_; }
  // Where the tip of an arrow goes. It points down, turned as the anchor is.
  const Handle<SceneObject>& PointerAnchor() const { return pointerAnchor_; }

  virtual SpriteRef HighlightSprite() const { return {}; }
  virtual void ChangeHighlightSprite(SpriteRef) {}
  // Fades in with a colour, and out without one. `host` runs what this object can't run itself.
  virtual void SetHighlightColor(Component& /*host*/, std::optional<Color>) {}
  // Hides and shows the light while the lesson is paused.
  virtual void Pause() {}
  virtual void Unpause() {}

 protected:
  void OnWake() override;

 private:
  Handle<SceneObject> baseTransform_, pointerAnchor_;
};

// Of a button or a panel: pictures that fade.
class HighlightableGraphic : public Highlightable {
  COMPONENT_BODY(HighlightableGraphic)
 public:
  UiGraphic* Graphic() const { return graphic_.Get(); }
  void SetNewGraphic(UiGraphic& graphic) { graphic_ = graphic; }
  SpriteRef HighlightSprite() const override;
  void ChangeHighlightSprite(SpriteRef sprite) override;
  void SetHighlightColor(Component& host, std::optional<Color> color) override;
  void Pause() override { SetShown(false); }
  void Unpause() override { SetShown(true); }

 protected:
  void OnWake() override;

 private:
  std::vector<Handle<UiGraphic>> Graphics() const;
  void SetShown(bool isShown);

  Handle<UiGraphic> graphic_;
  std::vector<Handle<UiGraphic>> additionalGraphic_;
  RoutineHandle oldAnimation_;
};

// Of a card: a glow that also grows.
class HighlightableSpriteRenderer : public Highlightable {
  COMPONENT_BODY(HighlightableSpriteRenderer)
 public:
  const Handle<SpriteRenderer>& Highlight() const { return spriteRenderer_; }
  SpriteRef HighlightSprite() const override { return spriteRenderer_->GetSprite(); }
  void ChangeHighlightSprite(SpriteRef sprite) override { spriteRenderer_->SetSprite(std::move(sprite)); }
  void SetHighlightColor(Component& host, std::optional<Color> color) override;
  void Pause() override { spriteRenderer_->Object().SetActive(false); }
  void Unpause() override { spriteRenderer_->Object().SetActive(true); }

 protected:
  void OnWake() override;

 private:
  Handle<SpriteRenderer> spriteRenderer_;
  RoutineHandle oldAnimation_;
};

// Only has a place for the arrow.
class HighlightableSceneObject : public Highlightable {
  COMPONENT_BODY(HighlightableSceneObject)
};

class IHighlightable {
 public:
  virtual ~IHighlightable() = default;
  virtual Handle<Highlightable> GetHighlightable() const = 0;
};

}  // namespace Quorvel::View
