#pragma once

#include "debug/browser/LevelDetails.h"
#include "engine/input/PointerEvent.h"
#include "engine/text/Label.h"
#include "engine/ui/UiInputField.h"
#include "engine/ui/UiSlider.h"

// The pieces of a window that browses levels. What they report comes from all of a class: the window listens
// once, however many there are.
namespace Quorvel::Solitaire::LevelManager {

class Header;

// The grip at the edge of a column's header.
class HeaderDragHandler : public Component, public DragHandler {
  COMPONENT_BODY(HeaderDragHandler)
 public:
  void Setup(Header& header) { header_ = &header; }
  void OnDrag(const PointerEvent& event) override;

 private:
  Handle<Header> header_;
};

// Sorts by its column when it is tapped: upwards, then downwards.
class Header : public Component, public PointerClickHandler {
  COMPONENT_BODY(Header)
 public:
  static constexpr float MinWidth = 100;

  void Setup(const std::string& name, float minWidth);
  float Width() const;
  void OnHandleDrag(const PointerEvent& event);
  void OnPointerClick(const PointerEvent& event) override;

  Event<float> Resize;                                         // of this one only
  inline static Event<const std::string&, bool> PointerClick;  // the column, and whether upwards

 protected:
  void OnWake() override { dragHandler_->Setup(*this); }

 private:
  Handle<Label> headerName_;
  Handle<HeaderDragHandler> dragHandler_;
  bool isAscending_ = false;
};

// Whether only levels with a kind of card are listed.
class ToggleButton : public Component {
  COMPONENT_BODY(ToggleButton)
 public:
  using CardType = LevelDetails::CardType;
  CardType Type() const { return toggleType_; }
  void OnToggleButtonClick(bool isOn) { ToggleSelectDelegate.Raise(toggleType_, isOn); }
  inline static Event<CardType, bool> ToggleSelectDelegate;

 private:
  CardType toggleType_ = CardType::All;
};

// A percentage, by a slider and by a field: each follows the other.
class GroupLevelsSlider : public Component {
  COMPONENT_BODY(GroupLevelsSlider)
 public:
  void UpdateSlider(int value);
  void OnValueChanged();
  inline static Event<int> SliderChangeDelegate;

 protected:
  void OnEnabled() override;
  void OnDisabled() override { field_ = {}; }

 private:
  Handle<UiSlider> slider_;
  int sliderValue_ = 0;
  Subscription field_;
};
class SliderInputTextField : public Component {
  COMPONENT_BODY(SliderInputTextField)
 public:
  void UpdateText(int value);
  void OnTextChange();
  inline static Event<int> TextChangeDelegate;

 protected:
  void OnEnabled() override;
  void OnDisabled() override { typing_ = {}, slider_ = {}; }

 private:
  Handle<UiInputField> inputField_;
  int sliderValue_ = 80;
  Subscription typing_, slider_;
};

// What pictures and notes lack, with buttons that make them.
class LevelsMissingData : public Component {
  COMPONENT_BODY(LevelsMissingData)
 public:
  void UpdateMissingImagesCount(int count) { Show(missingImages_, count); }
  void UpdateMissingMetaDataCount(int count) { Show(missingMetaData_, count); }
  void UpdateIncompleteMetaDataCount(int count) { Show(incompleteMetaData_, count); }
  void OnCreateMissingMetaDataClicked() { CreateMissingMetaDataDelegate.Raise(); }
  void OnCreateMissingImagesClicked() { CreateMissingImagesDelegate.Raise(); }
  inline static Event<> CreateMissingMetaDataDelegate, CreateMissingImagesDelegate;

 private:
  static void Show(const Handle<Label>& label, int count) { label->SetText(fmt::format("{}", count)); }
  Handle<Label> missingImages_, missingMetaData_, incompleteMetaData_;
};

// A row that shows one entry of a long list after another.
class PoolableScrollViewEntry : public Component {
  COMPONENT_BODY(PoolableScrollViewEntry)
 public:
  UiRect& RectTransform() const { return *UiRect::Of(Object()); }
  UiImage& Image() const { return *backgroundImage_; }
  int Index = 0;

 private:
  Handle<UiImage> backgroundImage_;
};

}  // namespace Quorvel::Solitaire::LevelManager
