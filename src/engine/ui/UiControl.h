#pragma once

#include "base/Event.h"
#include "engine/input/PointerEvent.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

enum class ControlState { Normal, Pressed, Disabled };

// The base of buttons and toggles: whether it reacts, and how it looks while pressed or switched off.
//
// A child named "face" shrinks a little under the finger; the control itself keeps its size, so that the
// place to tap stays. The pictures and texts at and below the control (or only `graphic`, when a template
// names one) change their tint.
class UiControl : public Component,
                  public PointerDownHandler,
                  public PointerUpHandler,
                  public PointerEnterHandler,
                  public PointerExitHandler {
  COMPONENT_BODY(UiControl)
 public:
  // Its own flag. Switching it off shows the disabled state.
  bool Interactable() const { return interactable_; }
  virtual void SetInteractable(bool interactable);
  // What a tap asks: the flag, and the canvas groups around it.
  virtual bool IsInteractable() const;
  ControlState State() const { return state_; }

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerEnter(const PointerEvent& event) override;
  void OnPointerExit(const PointerEvent& event) override;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  // Override to show states in another way.
  virtual void ShowState(ControlState state, bool atOnce);
  virtual Color DisabledTint() const { return disabledTint_; }

 private:
  struct Look {
    float Scale = 1;
    Color Tint;
  };
  Look LookOf(ControlState state) const;
  void Enter(ControlState state, bool atOnce = false);
  void Wear(const Look& look);
  Routine Change(Look from, Look to, float seconds);

  bool interactable_ = true;
  Handle<SceneObject> face_;
  Handle<UiGraphic> graphic_;
  float pressedScale_ = 0.94f;
  Color pressedTint_{0.86f, 0.86f, 0.86f, 1}, disabledTint_{0.55f, 0.57f, 0.62f, 1};

  ControlState state_ = ControlState::Normal;
  Look look_;
  std::optional<glm::vec3> faceScale_;  // before the control touched it
  RoutineHandle change_;
};

// The names of methods that a template's "click" lists. They belong to the nearest object at or above the
// control that has them.
using BoundMethods = std::vector<std::string>;

// Its parts are the child "text" and the picture "back". With a disabledSprite it wears that, and its text
// the disabledStyle, in place of a darker tint.
class UiButton : public UiControl, public PointerClickHandler {
  COMPONENT_BODY(UiButton)
 public:
  Label* Text() const { return text_.Get(); }  // none on buttons with a picture only
  void SetText(std::string text);

  // Listeners of code, added and ended one by one, or all with Clear; what the template has bound stays.
  Event<> Clicked;
  void BindClick(std::string method) { methods_.push_back(std::move(method)); }
  // What a tap does, whether the button reacts to taps or not: the bound methods, then the listeners.
  void Click();

  void OnPointerClick(const PointerEvent& event) override;

 protected:
  void ShowState(ControlState state, bool atOnce) override;
  Color DisabledTint() const override { return disabledSprite_ ? Color() : UiControl::DisabledTint(); }

 private:
  BoundMethods methods_;
  Handle<Label> text_;
  Handle<UiImage> back_;
  SpriteRef disabledSprite_;
  std::string disabledStyle_, enabledStyle_;
};

class UiToggleGroup;

// On or off. What it shows while on is the child named "mark", and while off the child named "offMark".
class UiToggle : public UiControl, public PointerClickHandler {
  COMPONENT_BODY(UiToggle)
 public:
  bool IsOn() const { return isOn_; }
  void SetOn(bool on);         // calls the listeners when that is a change
  void SetOnQuietly(bool on);  // never calls them
  // Listeners of code get the new state; so does the template's "click" method, when it takes an argument.
  Event<bool> Changed;
  void BindClick(std::string method) { methods_.push_back(std::move(method)); }
  void Notify();  // calls them with the state as it is

  UiToggleGroup* Group() const;
  void OnPointerClick(const PointerEvent& event) override;

 protected:
  void OnEnabled() override;

 private:
  void ShowMarks();
  bool isOn_ = false;
  Handle<SceneObject> mark_, offMark_;
  BoundMethods methods_;
};

// Of the toggles below it at most one is on; a group inside it keeps its own. A tap does not switch it off,
// unless the group may be empty.
class UiToggleGroup : public Component {
  COMPONENT_BODY(UiToggleGroup)
 public:
  bool MayBeEmpty() const { return mayBeEmpty_; }
  UiToggle* Current() const;  // the one that is on, or none

 private:
  friend class UiToggle;
  std::vector<UiToggle*> Toggles() const;
  bool mayBeEmpty_ = false;
};

}  // namespace Quorvel
