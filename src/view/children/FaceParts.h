#pragma once

#include <initializer_list>

#include "base/Routine.h"
#include "engine/render/SpriteRenderer.h"
#include "view/ChildCardView.h"

// What the decorations of a card do with their renderers. Missing ones are skipped: the template loader has
// reported them.
namespace Quorvel::View {

using SpriteRendererRef = Handle<SpriteRenderer>;

// A picture that a content record leaves out keeps the one shown.
void TakeSprite(const SpriteRendererRef& renderer, const SpriteRef& sprite);
void SetAlphas(std::initializer_list<SpriteRendererRef> renderers, float alpha);
// Black over the pictures: 0 leaves their colours. All take the first one's opacity.
void Dim(const std::vector<SpriteRendererRef>& renderers, float strength);
void SetShown(std::initializer_list<SpriteRendererRef> renderers, bool isShown);
// All sprite renderers on the component's object and below it, hidden ones included.
void SetAlphaBelow(const Handle<Component>& component, float alpha);
// A face without its thing shrinks away on its own; afterwards it lies below its owner again.
Routine ShrinkAway(Handle<SceneObject> owner, SpriteRendererRef face, float duration);

// A card whose front is one picture.
template <class T>
class PictureCardView : public ChildCardView<T> {
 public:
  void SetAlpha(float alpha) override { SetAlphas({Picture()}, alpha); }
  void ChangeRenderMode(CardViewRenderMode renderMode) override {
    SetShown({Picture()}, renderMode == CardViewRenderMode::Front);
  }

 protected:
  virtual SpriteRendererRef Picture() const = 0;
};

}  // namespace Quorvel::View
