#pragma once

#include "engine/template/Template.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

class UiDropdownList;

// One of several texts. A tap opens their list above everything else, so that no scroll area cuts it; a tap
// beside the list, and the back key, close it.
//
// The template gives it the child "text", which shows the choice.
class UiDropdown : public UiControl, public PointerClickHandler {
  COMPONENT_BODY(UiDropdown)
 public:
  const std::vector<std::string>& Options() const { return options_; }
  void SetOptions(std::vector<std::string> options);  // quietly; the value stays if there are that many
  // The place of the choice. -1 while there are no options.
  int Value() const { return value_; }
  const std::string& ValueText() const;
  void SetValue(int value);         // calls the listeners when that is a change
  void SetValueQuietly(int value);  // never calls them

  // Listeners of code get the new value; so does the template's "click" method.
  Event<int> Changed;
  void BindClick(std::string method) { methods_.push_back(std::move(method)); }

  bool IsOpen() const { return static_cast<bool>(open_); }
  UiDropdownList* List() const { return open_.Get(); }  // none while it is closed
  void Open();
  void Close();

  void OnPointerClick(const PointerEvent& event) override;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  std::vector<std::string> options_;
  int value_ = 0;
  Handle<Label> text_;
  TemplateRef list_;
  BoundMethods methods_;
  Handle<UiDropdownList> open_;
};

// The open list: its "sheet" hangs below the control, or stands on it where there is more room.
class UiDropdownList : public Component {
  COMPONENT_BODY(UiDropdownList)
 public:
  void Show(const UiRect& control, const std::vector<std::string>& options, int value);
  void OnShadeClicked() { Closed.Raise(); }

  Event<int> Chosen;
  Event<> Closed;  // without a choice

 private:
  void Place(const UiRect& control, float wanted);

  Handle<UiRect> sheet_, content_;
  TemplateRef option_;  // a toggle with the child "text"
  Subscription backKey_;
};

}  // namespace Quorvel
