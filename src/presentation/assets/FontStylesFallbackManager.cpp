#include "presentation/assets/FontStylesFallbackManager.h"

#include "base/Contains.h"
#include "core/Assert.h"

namespace Quorvel {

using CustomFontStyles = FontStylesFallbackManager::CustomFontStyles;
using FontStyleFallbackSolution = FontStylesFallbackManager::FontStyleFallbackSolution;
ENUM(CustomFontStyles, Default, GenericOffer, PriceNow, Bonus, GoldRushOffer, MassiveChestOffer, NeonOffer,
     GlimmoraOffer, Header, Custom)
RECORD(FontStyleFallbackSolution, style, fontStyle)
COMPONENT(FontStylesFallbackManager, Component, FIELDS(mainFont_, fallbackSolutions_))

void FontStylesFallbackManager::OnWake() {
  Assert::IsTrue(Contains(fallbackSolutions_, CustomFontStyles::Default, &FontStyleFallbackSolution::style),
                 "there is no default style");
  Assert::IsFalse(mainFont_.empty(), "mainFont");
}

const TextStyleRef& FontStylesFallbackManager::GetMaterial(CustomFontStyles style) const {
  const auto nameOf = [&](CustomFontStyles wanted) {
    const auto found = std::ranges::find(fallbackSolutions_, wanted, &FontStyleFallbackSolution::style);
    return found == fallbackSolutions_.end() ? std::string() : found->fontStyle;
  };
  const std::string name = nameOf(style);
  return GetEngine().System<StyleBook>().Find(name.empty() ? nameOf(CustomFontStyles::Default) : name);
}

}  // namespace Quorvel
