/*
 * Wraps properties of engine objects as references, so that tweens can read and write them without
 * knowing the object. Handles go through MakeTargetRef with a getter, a setter and the name of the
 * argument, while a material is wrapped by hand.
 */
#include "commands/ObjectRefs.h"

namespace Quorvel {

Ref<float> ToAlphaRef(const Ref<Color>& color) { return MakePartRef(color, &Color::A); }
Ref<Color> ToColorRef(MaterialRef material) {
  if (!material) throw ArgumentNullError("material");
  // Both lambdas hold the shared pointer, so the material lives at least as long as the reference.
  return Ref<Color>([=] { return material->GetColor(); },
                    [=](const Color& color) { material->SetColor(color); });
}
Ref<Color> ToColorRef(Handle<SpriteRenderer> spriteRenderer) {
  return MakeTargetRef<Color>(spriteRenderer, "spriteRenderer", &SpriteRenderer::Tint,
                              &SpriteRenderer::SetTint);
}
Ref<Color> ToColorRef(Handle<UiGraphic> graphic) {
  return MakeTargetRef<Color>(graphic, "graphic", &UiGraphic::Tint, &UiGraphic::SetTint);
}
Ref<float> ToAlphaRef(Handle<CanvasGroup> group) {
  return MakeTargetRef<float>(group, "group", &CanvasGroup::Alpha, &CanvasGroup::SetAlpha);
}
Ref<float> ToOrthographicSize(Handle<Camera> camera) {
  return MakeTargetRef<float>(camera, "camera", &Camera::Size, &Camera::SetSize);
}
Ref<glm::vec2> ToAnchorRef(Handle<UiRect> transform) {
  return MakeTargetRef<glm::vec2>(transform, "transform", &UiRect::AnchoredPosition,
                                  &UiRect::SetAnchoredPosition);
}

}  // namespace Quorvel
