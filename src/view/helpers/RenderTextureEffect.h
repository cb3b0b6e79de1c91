#pragma once

#include "engine/render/Camera.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// Draws what the main camera sees, or only some layers of it, into a texture. The Camera beside it does the
// drawing and follows the main one; it needs a place in the hierarchy only.
class RenderTextureEffect : public Component {
  COMPONENT_BODY(RenderTextureEffect)
 public:
  void SetActive(bool value);  // turning on also looks for the main camera again
  const TextureRef& TargetTexture() const { return targetTexture_; }
  Camera& Cam();

 protected:
  void OnWake() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  void FindMainCamera();

  Handle<Camera> originalCamera_;             // found when a template names none
  std::vector<std::string> cullingMask_;      // layers; none named: all
  glm::vec2 targetSize_{0};                   // pixels of the texture that is made for it
  std::optional<Color> background_;           // what the texture is cleared with
  std::vector<Handle<UiRawImage>> pictures_;  // show the texture

  TextureRef targetTexture_;
  Handle<Camera> cam_;
  Subscription sceneChanges_;
};

}  // namespace Quorvel
