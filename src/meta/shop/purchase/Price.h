#pragma once

#include "core/types/SolitaireProduct.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

// What a product is paid with. Nobody sells an unknown one, least of all for free.
enum class PriceKind { Unsold, Money, Gold, Diamonds, Free };
PriceKind GetPriceKind(const SolitaireProduct* product);

// What buttons say: "4,99 €", "500" with a coin, "15" with a diamond or "Free". None while it isn't known.
std::optional<std::string> GetPriceText(const SolitaireProduct* product);
// Whether there is one, for who doesn't show it: a purchase costs what its button has said last.
bool HasPrice(const SolitaireProduct* product);
int GetGoldPrice(const SolitaireProduct& product);

// The button that buys something: in the colour of what it takes. It is off, and says "…", until the price is
// known; whoever shows it asks again when the store is ready.
class PriceButton : public YieldButton {
  COMPONENT_BODY(PriceButton)
 public:
  void ShowPrice(const SolitaireProduct* product);
  void SetLook(const SpriteRef& sprite, const std::string& textStyle);  // another one, until the next price
  bool IsKnown() const { return isKnown_; }

 private:
  SpriteRef moneySprite_, goldSprite_, diamondSprite_, freeSprite_;
  std::string moneyStyle_, goldStyle_, diamondStyle_, freeStyle_;
  Handle<Label> priceText_;
  bool isKnown_ = false;
};

}  // namespace Quorvel
