#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

class PlayerImage;

// The player's picture and name, which he can change with a tap.
class ProfileBar : public Component {
  COMPONENT_BODY(ProfileBar)
 public:
  void UpdateNameText();
  void OnProfileButtonClicked();

 protected:
  void OnWake() override;
  void OnStart() override { UpdateNameText(); }
  void OnEnabled() override { UpdateNameText(); }

 private:
  Handle<UiButton> profileButton_;
  Handle<PlayerImage> playerImage_;
  Handle<Label> nameText_;
  Subscription click_, profileChanged_, textsChanged_;
};

}  // namespace Quorvel
