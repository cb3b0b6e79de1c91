#pragma once

#include "engine/ui/UiControl.h"

namespace Quorvel {

// The usual row of a list: a picture, a name over a smaller line, and a button that tells the list.
class ListRow : public Component {
  COMPONENT_BODY(ListRow)
 public:
  void Set(std::string name, std::string note, SpriteRef picture = {});
  UiButton& Button() const { return *button_; }
  void OnButtonClicked();

 private:
  Handle<UiImage> picture_;
  Handle<Label> name_, note_;
  Handle<UiButton> button_;
};

}  // namespace Quorvel
