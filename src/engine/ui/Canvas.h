#pragma once

#include "engine/render/SortingGroup.h"
#include "engine/ui/UiRect.h"

namespace Quorvel {

// Holds UI rectangles and draws everything below it as one unit, in the order of the hierarchy. An outermost
// canvas is scaled by 0.01, so that 100 UI units are 1 world unit. One inside another is drawn with it,
// unless it is free (SetFree): then its own order number says what it lies above.
class Canvas : public SortingGroup {
  COMPONENT_BODY(Canvas)
 public:
  // The nearest one at or above an object, or none; the outermost of those.
  static Canvas* Above(const SceneObject& object) { return object.GetAbove<Canvas>(); }
  Canvas& Root();

  // Off: nothing in it is touched, and taps reach what lies below. Canvases inside it have their own switch.
  bool TakesTaps() const { return takesTaps_; }
  void SetTakesTaps(bool takesTaps) { takesTaps_ = takesTaps; }

 protected:
  void OnWake() override;

 private:
  bool takesTaps_ = true;
};

// Makes an outermost canvas fill the window, counted in units of the reference size: a screen narrower than
// the reference keeps its width and grows in height, a wider one keeps its height. It still does while the
// camera zooms (CanvasCamera), so only the world swells and shrinks.
class CanvasScaler : public Component {
  COMPONENT_BODY(CanvasScaler)
 public:
  const glm::vec2& Reference() const { return reference_; }
  // 0 keeps the reference's width, 1 its height, between them both weigh in. None chooses by the shape.
  std::optional<float> Match() const { return match_; }
  void SetMatch(std::optional<float> match) { match_ = match; }
  float PixelsPerUnit() const;
  float Zoom() const { return zoom_; }  // of the camera, which its rectangles follow
  // Now, instead of before the next picture.
  void Fit();

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  glm::vec2 reference_{1242, 2208};
  std::optional<float> match_;
  float zoom_ = 1;
  glm::vec3 restScale_{1};  // the object's own, without the zoom
};

// Fits itself into the window when it is switched on, and again when the window changes.
class WindowFitter : public Component {
 public:
  virtual void Fit() = 0;

 protected:
  void OnEnabled() override;
  void OnDisabled() override { viewChanged_.End(); }

 private:
  Subscription viewChanged_;
};

// Makes the camera beside it show just the height of a canvas that fills the window. In between code may zoom
// the camera.
class CanvasCamera : public WindowFitter {
  COMPONENT_BODY(CanvasCamera)
 public:
  float Zoom() const;  // how much more it shows than the canvas's height, 1 at rest
  void SetZoom(float zoom);
  void Fit() override;

 protected:
  void OnEnabled() override;

 private:
  glm::vec2 reference_{1242, 2208};  // the canvas's
  glm::ivec2 view_{0};
  float restSize_ = 0;
};

// Fades its object and everything below it, and decides whether controls there react and whether taps are
// caught. Groups inside each other add up, unless one ignores those around it.
class CanvasGroup : public DrawScope {
  COMPONENT_BODY(CanvasGroup)
 public:
  float Alpha() const { return alpha_; }
  void SetAlpha(float alpha);
  bool Interactable() const { return interactable_; }
  void SetInteractable(bool interactable) { interactable_ = interactable; }
  void SetBlocksTaps(bool blocks) { blocksTaps_ = blocks; }  // off: taps go through to what lies below
  void SetIgnoresOuterGroups(bool ignores);

  Color Tint() const override { return {1, 1, 1, alpha_}; }
  bool IgnoresOuterTint() const override { return ignoresOuterGroups_; }

  // What all groups around an object say together.
  static bool IsInteractable(const SceneObject& object);
  static bool CatchesTaps(const SceneObject& object);
  static bool IsOpaque(const SceneObject& object);  // none fades it

 private:
  template <class F>
  static bool All(const SceneObject& object, F&& test);
  float alpha_ = 1;
  bool interactable_ = true, blocksTaps_ = true, ignoresOuterGroups_ = false;
};

// Keeps its rectangle inside the part of the window that notches and rounded corners leave free. Its parent
// fills the window.
class SafeAreaFitter : public WindowFitter {
  COMPONENT_BODY(SafeAreaFitter)
 public:
  void Fit() override;

 protected:
  virtual Rect SafeArea() const;  // in pixels
};

}  // namespace Quorvel
