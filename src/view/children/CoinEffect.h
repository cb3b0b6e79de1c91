#pragma once

#include "engine/render/SpriteRenderer.h"
#include "engine/text/Label.h"

namespace Quorvel::View {

// "+25" and a coin that pop up, rise and vanish.
class CoinEffect : public Component {
  COMPONENT_BODY(CoinEffect)
 public:
  // Runs on `view`, which must stay active, and destroys its own object at the end.
  void InitAndPlay(Component* view, int coins);

 private:
  Handle<SpriteRenderer> coinImage_;
  Handle<Label> coinText_;
};

}  // namespace Quorvel::View
