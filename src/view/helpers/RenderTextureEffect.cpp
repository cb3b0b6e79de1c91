#include "view/helpers/RenderTextureEffect.h"

#include "core/Assert.h"
#include "engine/Engine.h"

namespace Quorvel {

COMPONENT(RenderTextureEffect, Component,
          FIELDS((originalCamera_, MayBeUnbound), cullingMask_, targetSize_, background_,
                 (pictures_, MayBeUnbound)))

void RenderTextureEffect::OnWake() {
  if (targetSize_.x >= 1 && targetSize_.y >= 1) {
    targetTexture_ =
        std::make_shared<Texture>(Object().Name(), Texture::Format::Target, static_cast<int>(targetSize_.x),
                                  static_cast<int>(targetSize_.y));
  }
  Assert::IsNotNull(targetTexture_, "targetTexture != null");
  for (const auto& picture : pictures_) {
    if (picture) picture->SetTexture(targetTexture_);
  }
  Cam().SetTarget(targetTexture_);  // before any picture: without one it would draw on the window
  Cam().SetLayers(cullingMask_);
  Cam().SetBackground(background_);
  if (!targetTexture_) SetActive(false);
}

void RenderTextureEffect::OnStart() {
  sceneChanges_ =
      GetEngine().OnActiveSceneChanged.Subscribe([this](const std::string& old, const std::string& now) {
        if (Cam().Enabled() && (old == "Game" || now == "Game")) FindMainCamera();
      });
  OnFrame();
}

Camera& RenderTextureEffect::Cam() {
  if (!cam_) cam_ = Object().GetOrAdd<Camera>();
  return *cam_;
}

void RenderTextureEffect::SetActive(bool value) {
  if (value) FindMainCamera();
  Cam().SetEnabled(value);
  SetEnabled(value);
}

void RenderTextureEffect::FindMainCamera() {
  originalCamera_ = Camera::Main(GetEngine());
  Assert::IsNotNull(originalCamera_, "originalCamera != null");
}

void RenderTextureEffect::OnFrame() {
  if (!originalCamera_) originalCamera_ = Camera::Main(GetEngine());  // it went with its scene
  if (!originalCamera_) return;
  Object().SetPosition(originalCamera_->Object().Position());
  Object().SetRotation(originalCamera_->Object().Rotation());
  Camera& camera = Cam();
  camera.SetSize(originalCamera_->Size());
  camera.SetPerspective(originalCamera_->IsPerspective());
  camera.SetFieldOfView(originalCamera_->FieldOfView());
  camera.SetClipPlanes(originalCamera_->NearClipPlane(), originalCamera_->FarClipPlane());
  camera.SetOrder(originalCamera_->Order());
  camera.SetAspect(originalCamera_->Aspect());
  camera.SetViewport(originalCamera_->Viewport());
}

}  // namespace Quorvel
