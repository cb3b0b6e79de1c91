#include "view/CardNumbersProvider.h"

#include "core/Assert.h"

namespace Quorvel::View {

RECORD(CardValueSprites, number, red, black, white, smallRed, smallBlack, smallWhite)
DATA_ASSET(CardNumbersProvider, FIELDS(sprites_))

CardNumbersProvider::CardNumbersProvider() {
  for (int number = 0; number <= static_cast<int>(Number::A); ++number) {
    sprites_.push_back({.number = static_cast<Number>(number)});
  }
}

SpriteRef CardNumbersProvider::GetNumber(Number number, std::optional<CardColor> color,
                                         bool isSmallOne) const {
  if (spritesDictionary_.empty()) {
    for (const CardValueSprites& entry : sprites_) {
      const bool isNew = spritesDictionary_.try_emplace(entry.number, &entry).second;
      Assert::IsTrue(isNew,
                     [&] { return fmt::format("two entries for {}", Assertions::TextOf(entry.number)); });
    }
  }
  const auto found = spritesDictionary_.find(number);
  Assert::IsTrue(found != spritesDictionary_.end(),
                 [&] { return fmt::format("no pictures of {}", Assertions::TextOf(number)); });
  if (found == spritesDictionary_.end()) return {};
  const CardValueSprites& sprites = *found->second;
  if (!color) return isSmallOne ? sprites.smallWhite : sprites.white;
  if (*color == CardColor::Red) return isSmallOne ? sprites.smallRed : sprites.red;
  return isSmallOne ? sprites.smallBlack : sprites.black;
}

}  // namespace Quorvel::View
