#pragma once

#include "engine/ui/Canvas.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

class IResizable {
 public:
  virtual ~IResizable() = default;
  virtual void Resize() = 0;
};

// Fits itself to the screen once it is there: when it wakes, at its start, or a frame later.
class ResizableBehaviour : public Component, public IResizable {
  COMPONENT_BODY(ResizableBehaviour)
 public:
  // In the middle of its parent, with the reference's size and height on the screen.
  void ResizeRectTransform(const UiRect& referenceRectTransform);

 protected:
  void OnWake() override;
  void OnStart() override;

 private:
  Routine ResizeLater();
  bool resizeOnAwake_ = false, resizeOnStart_ = false, resizeOnDelayedStart_ = false;
};

class RectTransformResizer : public ResizableBehaviour {
  COMPONENT_BODY(RectTransformResizer)
 public:
  void Resize() override { ResizeRectTransform(*referenceRectTransform_); }

 private:
  Handle<UiRect> referenceRectTransform_;
};

// Shows the middle of a world's picture at the size at which it fills the canvas, whatever the screen's
// shape. Square pictures are stretched back to the proportions they were drawn in, which their name tells.
class RawImageResizer : public ResizableBehaviour {
  COMPONENT_BODY(RawImageResizer)
 public:
  void Resize() override;
  void ResizePrevious();  // as the picture of the world before this one

 protected:
  void OnFrame() override;

 private:
  void ResizeFor(std::string_view pathName);
  Handle<UiRect> canvas_;  // for which it was resized
  glm::vec2 canvasSize_{0};
};

class ExtendedRawImageResizer : public RawImageResizer {
  COMPONENT_BODY(ExtendedRawImageResizer)
 public:
  void Resize() override;

 private:
  Handle<UiRect> referenceRectTransform_;
};

}  // namespace Quorvel
