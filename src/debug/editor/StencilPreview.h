#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/render/Picture.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// A picture in an editor's list of stencils. Dragged out of the list, which lies at the lower edge of the
// window, it becomes the mouse pointer; inside the list drags scroll it.
class StencilPreview : public Component, public BeginDragHandler, public DragHandler, public EndDragHandler {
  COMPONENT_BODY(StencilPreview)
 public:
  static constexpr int DragOffset = 100;  // pixels from the lower edge that belong to the list

  // For the editor. All previews share them.
  inline static Event<int> ButtonClickDelegate;
  inline static Event<int, const PointerEvent&> ButtonDragEndDelegate;

  UiImage& BackgroundImage() const { return *backgroundImage_; }
  void SetStendilData(int index, const std::string& path);
  void OnPreviewButtonClick();

  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;

 private:
  void LoadSprite(const std::string& path);

  Handle<UiRawImage> previewImage_;
  Handle<UiImage> backgroundImage_;
  Handle<Label> fileName_;
  int index_ = 0;
  bool isPointer_ = false;
  std::unique_ptr<const Picture> picture_;
};

}  // namespace Quorvel
