/*
 * Turns input on the browser's controls into events and keeps paired controls in step. A drag on
 * the grip goes to its header, which resizes itself and raises its own Resize; header taps, the
 * slider and the field raise static events. Slider and field listen to each other's event only
 * while enabled, so neither needs a reference to the other.
 */
#include "debug/browser/BrowserControls.h"

#include "base/Text.h"

namespace Quorvel::Solitaire::LevelManager {

COMPONENT(HeaderDragHandler, Component)
COMPONENT(Header, Component, FIELDS(headerName_, dragHandler_))
COMPONENT(ToggleButton, Component, FIELDS(toggleType_), METHODS(OnToggleButtonClick))
COMPONENT(GroupLevelsSlider, Component, FIELDS(slider_), METHODS(OnValueChanged))
COMPONENT(SliderInputTextField, Component, FIELDS(inputField_))
COMPONENT(LevelsMissingData, Component, FIELDS(missingImages_, missingMetaData_, incompleteMetaData_),
          METHODS(OnCreateMissingMetaDataClicked, OnCreateMissingImagesClicked))
COMPONENT(PoolableScrollViewEntry, Component, FIELDS(backgroundImage_))

void HeaderDragHandler::OnDrag(const PointerEvent& event) {
  if (header_) header_->OnHandleDrag(event);
}

void Header::Setup(const std::string& name, float minWidth) {
  headerName_->SetText(name);
  UiRect::Of(Object())->SetSize(0, minWidth);
}
float Header::Width() const { return UiRect::Of(Object())->Size().x; }

void Header::OnHandleDrag(const PointerEvent& event) {
  UiRect& rect = *UiRect::Of(Object());
  const auto point = event.PointOn(Object());
  if (!point) return;
  // Measured from the header's left edge to the pointer: an edge at -60 and a pointer at 90 give
  // 150.
  const float width = std::max(MinWidth, point->x - rect.LocalRect().X);
  if (width == Width()) return;
  rect.SetSize(0, width);
  Resize.Raise(width);
}

void Header::OnPointerClick(const PointerEvent&) {
  // Flipped before it is raised: starting from false, the first tap reports upwards.
  isAscending_ = !isAscending_;
  PointerClick.Raise(std::string(headerName_->Text()), isAscending_);
}

void GroupLevelsSlider::OnEnabled() {
  field_ = SliderInputTextField::TextChangeDelegate.Subscribe([this](int value) { UpdateSlider(value); });
}
void GroupLevelsSlider::UpdateSlider(int value) {
  if (value >= 0 && value <= 100) slider_->SetValue(static_cast<float>(value));
}
void GroupLevelsSlider::OnValueChanged() {
  sliderValue_ = static_cast<int>(slider_->Value());
  SliderChangeDelegate.Raise(sliderValue_);
}

void SliderInputTextField::OnEnabled() {
  typing_ = inputField_->TextChanged.Subscribe([this](const std::string&) { OnTextChange(); });
  slider_ = GroupLevelsSlider::SliderChangeDelegate.Subscribe([this](int value) { UpdateText(value); });
}
void SliderInputTextField::UpdateText(int value) { inputField_->SetText(fmt::format("{}", value)); }
void SliderInputTextField::OnTextChange() {
  // Text that is no number keeps the last value, which is raised again; 150 is kept but not
  // raised.
  sliderValue_ = ToNumber<int>(inputField_->Text()).value_or(sliderValue_);
  if (sliderValue_ >= 0 && sliderValue_ <= 100) TextChangeDelegate.Raise(sliderValue_);
}

}  // namespace Quorvel::Solitaire::LevelManager
