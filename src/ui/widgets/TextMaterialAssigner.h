#pragma once

#include "engine/text/Label.h"
#include "presentation/assets/FontStylesFallbackManager.h"

namespace Quorvel {

// Paints the label beside it in one of the styles that offers and events name. "Custom" keeps its own.
class TextMaterialAssigner : public Component {
  COMPONENT_BODY(TextMaterialAssigner)
 protected:
  void OnStart() override;

 private:
  FontStylesFallbackManager::CustomFontStyles styleToUse_{};
  Handle<Label> text_;
};

}  // namespace Quorvel
