#pragma once

#include "engine/ui/UiControl.h"

namespace Quorvel {

// The way into the shop: wide with its name, or a mere stall while the piggy bank stands beside it.
class ShopMenuButton : public Component {
  COMPONENT_BODY(ShopMenuButton)
 public:
  static constexpr float LongButtonWidth = 592, ShortButtonWidth = 120;
  static constexpr float LongXPosition = 0, ShortXPosition = -28;
  void ToggleShort(bool isShort);

 protected:
  void OnWake() override;

 private:
  Handle<UiButton> shopButton_, shopFromGoldButton_;
  Handle<UiRect> shopButtonRect_;
  Handle<UiImage> shopButtonImage_;
  SpriteRef longButtonSprite_, shortButtonSprite_;
  Handle<SceneObject> textGO_;
  std::vector<Subscription> taps_;
};

}  // namespace Quorvel
