#pragma once

#include <map>

#include "engine/render/Sprite.h"
#include "engine/template/Template.h"
#include "model/cards/ValueCardData.h"

namespace Quorvel::View {

struct CardValueSprites {
  Number number = Number::N2;
  SpriteRef red, black, white, smallRed, smallBlack, smallWhite;
};

// The pictures of the ranks. A new one has an entry without pictures for each number.
class CardNumbersProvider : public DataAsset {
  COMPONENT_BODY(CardNumbersProvider)
 public:
  CardNumbersProvider();
  // White without a colour. A number without an entry is logged and gives none.
  SpriteRef GetNumber(Number number, std::optional<CardColor> color, bool isSmallOne) const;

 private:
  std::vector<CardValueSprites> sprites_;
  mutable std::map<Number, const CardValueSprites*> spritesDictionary_;  // made at the first question
};

}  // namespace Quorvel::View
