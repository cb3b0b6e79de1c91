/*
 * Shows one stencil in an editor's list and turns pointer input into events that carry its index.
 * Drags near the lower edge go to the enclosing ScrollArea, others turn the picture into the mouse
 * pointer.
 */
#include "debug/editor/StencilPreview.h"

#include "engine/Engine.h"
#include "engine/platform/MousePointer.h"
#include "engine/render/DrawSystem.h"
#include "engine/render/Texture.h"
#include "engine/ui/ScrollArea.h"

namespace Quorvel {

COMPONENT(StencilPreview, Component, FIELDS(previewImage_, backgroundImage_, fileName_),
          METHODS(OnPreviewButtonClick))

void StencilPreview::SetStendilData(int index, const std::string& path) {
  // Set before the path is checked, so a preview without a picture still reports its own index.
  index_ = index;
  if (path.empty()) return;
  fileName_->SetText(std::filesystem::path(path).filename().string());
  LoadSprite(path);
}

void StencilPreview::LoadSprite(const std::string& path) {
  const auto picture = Picture::Read(path);
  // Kept beside the texture because the mouse pointer needs the picture itself; null when the file
  // can't be read.
  picture_ = picture ? std::make_unique<const Picture>(*picture) : nullptr;
  previewImage_->SetTexture(picture ? Texture::From(path, *picture) : nullptr);
  previewImage_->Object().SetActive(picture.has_value());
}

void StencilPreview::OnPreviewButtonClick() {
  backgroundImage_->SetTint({1, 0.92156863f, 0.015686275f, 1});
  ButtonClickDelegate.Raise(index_);
}

void StencilPreview::OnBeginDrag(const PointerEvent& event) {
  if (auto* list = Object().GetAbove<ScrollArea>()) list->OnBeginDrag(event);
}

void StencilPreview::OnDrag(const PointerEvent& event) {
  const auto height = static_cast<float>(GetEngine().System<DrawSystem>().ViewSize().y);
  // Position.y counts from the top. In a view 1080 high, y = 1000 is 80 from the lower edge and
  // scrolls; y = 900 is 180 away and drags the stencil.
  if (height - event.Position.y < DragOffset) {
    if (auto* list = Object().GetAbove<ScrollArea>()) list->OnDrag(event);
    return;
  }
  // The pointer is set once per drag, while the event below is raised on each move.
  if (!std::exchange(isPointer_, true)) SetMousePointer(picture_.get());
  ButtonClickDelegate.Raise(index_);
}

void StencilPreview::OnEndDrag(const PointerEvent& event) {
  if (auto* list = Object().GetAbove<ScrollArea>()) list->OnEndDrag(event);
  isPointer_ = false;
  ButtonDragEndDelegate.Raise(index_, event);
  SetMousePointer(nullptr);
}

}  // namespace Quorvel
