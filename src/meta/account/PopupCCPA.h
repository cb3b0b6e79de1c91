#pragma once

#include "presentation/popups/PopupBase.h"

namespace Quorvel {

// Whether the player wants ads that know him. Only the button below the switch keeps the choice, so once he
// has changed it, no other way leads out.
class PopupCCPA : public PopupBase {
  COMPONENT_BODY(PopupCCPA)
 public:
  bool IsClosable() const override { return isOptted_ == StoredChoice(); }
  void SetData(const PopupData& popupData) override;
  void UpdateChoise();
  void OnOkayButtonPressed();

 private:
  bool StoredChoice() const;
  void Show();

  Handle<SceneObject> switchON_, switchOFF_;
  bool isOptted_ = false;
};

// Opens what the maker says about it.
class CCPALink : public Component {
  COMPONENT_BODY(CCPALink)
 public:
  void OnPointerClick();
};

}  // namespace Quorvel
