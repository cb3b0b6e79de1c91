#include "ui/widgets/SmallWidgets.h"

#include "base/Text.h"
#include "commands/Commands.h"
#include "core/Assert.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Audio.h"
#include "engine/Engine.h"
#include "engine/platform/Device.h"

namespace Quorvel {

COMPONENT(ButtonSoundProvider, Component, FIELDS(buttonSound_))
COMPONENT(TapEffect, Component, FIELDS(effect_))
COMPONENT(ButtonScaleAspect, Component,
          FIELDS(button_, safeAreaChild_, defaultScale_, maxScale_, defaultAnchorValue_, maxAnchorValue_))
COMPONENT(CopyTextBehaviour, Component, FIELDS(textField_, copyButton_, copiedMark_))
using ResizableLayoutElement = LayoutGroupSizeController::ResizableLayoutElement;
RECORD(ResizableLayoutElement, resizableTransform, resizeReferenceGO)
COMPONENT(LayoutGroupSizeController, Component, FIELDS(elements_))

void ButtonSoundProvider::OnWake() {
  Assert::IsNotNull(Object().Get<UiControl>(), "selectable != null");
  Assert::IsTrue(Object().Get<PointerClickHandler>() == this, [this] {
    return Object().Path() + ": its button comes first, so that the popup it opens sounds as well";
  });
}
void ButtonSoundProvider::OnPointerClick(const PointerEvent&) { PlayButtonSound(buttonSound_); }

void TapEffect::OnPointerDown(const PointerEvent& event) {
  const auto place = event.PointOn(Object());
  if (!place) return;
  constexpr float worldUnit = 100;
  SceneObject& effect = effect_->Instantiate(&Object());
  effect.SetLocalPosition(glm::vec3(*place, 0));
  effect.SetLocalScale(glm::vec3(worldUnit));
}

void ButtonScaleAspect::Rescale() {
  const SceneObject* parent = safeAreaChild_ ? safeAreaChild_->Parent() : nullptr;
  const UiRect* screen = parent && parent->Parent() ? UiRect::Of(*parent->Parent()) : nullptr;
  Assert::IsNotNull(screen);
  if (!screen || !button_) return;
  const float ratio = screen->Size().x / std::max(1.0f, screen->Size().y);
  if (ratio >= DefaultRatio) return;
  const float t = std::clamp((DefaultRatio - ratio) / (DefaultRatio - MinRatioAsIPhoneX), 0.0f, 1.0f);
  const float anchor = glm::mix(defaultAnchorValue_, maxAnchorValue_, t);
  button_->SetAnchors({{button_->AnchorMin().x, anchor}, {button_->AnchorMax().x, anchor}});
  button_->Object().SetLocalScale(glm::vec3(glm::mix(defaultScale_, maxScale_, t)));
}

void CopyTextBehaviour::OnWake() {
  if (copyButton_) click_ = copyButton_->Clicked.Subscribe([this] { Copy(); });
}

void CopyTextBehaviour::Copy() {
  GetEngine().System<Device>().SetClipboard(text_);
  marking_.Stop();
  if (copiedMark_) marking_ = StartRoutine(Mark());
}

Routine CopyTextBehaviour::Mark() {
  copiedMark_->SetActive(true);
  co_yield Commands::WaitForSeconds(1.5);
  copiedMark_->SetActive(false);
}

void CopyTextBehaviour::UpdateText(const std::string& text, std::string_view format) {
  text_ = text;
  const bool isPlain = IsBlank(format);
  if (textField_) textField_->SetText(isPlain ? text : Extension::FormatWith(format, text));
}

void LayoutGroupSizeController::OnWake() {
  for (ResizableLayoutElement& element : elements_) {
    Assert::IsNotNull(element.resizableTransform);
    Assert::IsNotNull(element.resizeReferenceGO);
    if (element.resizableTransform) element.BaseSize = element.resizableTransform->Size();
  }
}

void LayoutGroupSizeController::OnFrame() {
  for (ResizableLayoutElement& element : elements_) {
    if (!element.resizableTransform || !element.resizeReferenceGO) continue;
    const glm::vec2 size = element.resizeReferenceGO->IsActive() ? element.BaseSize : glm::vec2(0);
    if (element.resizableTransform->Size() != size) element.resizableTransform->SetSize(size);
  }
}

}  // namespace Quorvel
