#pragma once

#include "engine/scene/Component.h"
#include "engine/text/TextStyle.h"

namespace Quorvel {

// How the texts of offers are painted, for those whose own style hasn't been loaded.
class FontStylesFallbackManager : public Component {
  COMPONENT_BODY(FontStylesFallbackManager)
 public:
  // The numbers are stored.
  enum class CustomFontStyles {
    Default,
    GenericOffer,
    PriceNow,
    Bonus,
    GoldRushOffer,
    MassiveChestOffer,
    NeonOffer,
    GlimmoraOffer,
    Header,
    Custom = 100
  };
  struct FontStyleFallbackSolution {
    CustomFontStyles style = CustomFontStyles::Default;
    std::string fontStyle;  // its name in assets/styles/text.json
  };

  // The default one for a style that has none.
  const TextStyleRef& GetMaterial(CustomFontStyles style) const;
  const std::string& MainFont() const { return mainFont_; }

 protected:
  void OnWake() override;

 private:
  std::string mainFont_;
  std::vector<FontStyleFallbackSolution> fallbackSolutions_;
};

}  // namespace Quorvel
