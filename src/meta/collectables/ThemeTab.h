#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

// A bookmark of the album. That of the open page stands out.
class ThemeTab : public Component {
  COMPONENT_BODY(ThemeTab)
 public:
  UiButton& Button() const { return *button_; }
  void SetLogo(const std::string& address);
  void SetNewCounter(int value) { newIndicator_->SetAmount(value); }
  void ClearCounter() { newIndicator_->ForceHide(); }
  void Show() { Move(false); }
  void Hide() { Move(true); }

 private:
  void Move(bool hide);

  Handle<UiImage> logo_;
  Handle<UiRect> face_;
  Handle<Indicator> newIndicator_;
  Handle<UiButton> button_;
  RoutineHandle motion_;
};

// A theme on the album's first page: its picture, and how many of its stickers are there.
class ThemeCounter : public Component {
  COMPONENT_BODY(ThemeCounter)
 public:
  UiButton& Button() const { return *button_; }
  void SetLogo(const std::string& address);
  void SetCounter(int count, int total);
  // Writes a part of a whole, and fills the meter where there is one.
  static void SetCounter(Label& counter, float count, int total, UiImage* meterFill, bool asPercents = false);

 private:
  Handle<UiImage> logo_, meterFill_;
  Handle<Label> counter_;
  Handle<SceneObject> completeMark_;
  Handle<UiButton> button_;
};

}  // namespace Quorvel
