#pragma once

#include "engine/input/InputSystem.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

class Label;

enum class InputKind { Line, Lines, Digits };

// A text that the player types. A tap selects it and opens the device's keyboard; Return submits and ends the
// typing (in a field of several lines it begins a new one).
//
// The template gives it a child "label" (a Label, aligned left) and may give it a "placeholder",
// which shows while there is no text. A text that is longer than the rectangle around the label moves along,
// so a UiRectMask belongs there.
class UiInputField : public UiControl, public PointerClickHandler, public KeyReceiver {
  COMPONENT_BODY(UiInputField)
 public:
  const std::string& Text() const { return text_; }
  void SetText(std::string text);         // calls the listeners when that is a change
  void SetTextQuietly(std::string text);  // never calls them
  int Limit() const { return limit_; }    // in characters; 0 is none
  void SetLimit(int characters) { limit_ = characters; }

  void SetLabel(Label* label);  // for fields made without a template, before they wake

  Event<const std::string&> TextChanged, Submitted;
  Event<> Selected, Deselected;

  void Select();  // begins typing, at the text's end
  void Deselect();
  bool IsSelected() const;

  void OnPointerClick(const PointerEvent& event) override;
  void OnText(const std::string& characters) override;
  void OnKey(const InputEvent& key) override;
  void OnFocusTaken() override;

 protected:
  void OnWake() override;
  void OnDisabled() override;

 private:
  std::string Fitting(std::string_view text) const;
  void Replace(std::size_t begin, std::size_t end, std::string_view with);
  void Show();
  void PlaceCaret();
  Routine Blink();

  std::string text_;
  Handle<Label> label_;
  Handle<SceneObject> placeholder_;
  InputKind kind_ = InputKind::Line;
  bool wraps_ = false;  // a long line goes on below
  int limit_ = 0;
  Color caretColor_{0.2f, 0.25f, 0.3f, 1};

  std::size_t caret_ = 0;  // a byte of the text, never inside a character
  Handle<SceneObject> caretBar_;
  RoutineHandle blinking_;
  glm::vec2 labelHome_{0};
};

}  // namespace Quorvel
