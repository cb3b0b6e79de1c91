/*
 * Picks the picture or template for a card from its type, suit, colour or amount. The pickers test
 * the most particular trait first and fall back to a more general face, and those that can find
 * nothing return an empty sprite. Check walks the table of fields declared below to report what is
 * unbound, and InitializeEverythingOnce makes some effects once ahead of time. Apart from a map of
 * stock modifier faces, filled when first needed, the methods here change nothing in the provider.
 */
#include "view/AssetProvider.h"

#include "core/Assert.h"

namespace Quorvel::View {

// Sprites inside these records are not fields of the provider itself, so ExpectAll doesn't reach
// them.
RECORD(UpDownCardAsset, upRedAsset, upBlackAsset, upWhiteAsset, downRedAsset, downBlackAsset, downWhiteAsset)
RECORD(ConstraintChainAssete, chainCount, asset)
RECORD(TextGradient, top, foot)
RECORD(CardColorAsset, color, gradient)
RECORD(CardSuitAsset, suit, asset)

DATA_ASSET(
    AssetProvider,
    FIELDS(cardBlueprint_, valueCardViewBlueprint_, swapCardViewBlueprint_, windCardViewBlueprint_,
           cloudBlueprint_, unplayableCardBlueprint_, wildCardBoardBlueprint_, hiddenCardViewBlueprint_,
           ropeCardViewBlueprint_, vaseCardViewBlueprint_, seedCardViewBlueprint_,
           seedConstraintCardViewBlueprint_, seedParticlesBlueprint_, flyingSeedBlueprint_,
           flyingFlowerBlueprint_, stockModifierCardViewBlueprint_, defreezeCardViewBlueprint_,
           iceCardViewBlueprint_, wildcardViewBlueprint_, clearCardViewBlueprint_, suitClearerViewBlueprint_,
           goldCardViewBlueprint_, bombCardViewBlueprint_, magicDieCardViewBlueprint_,
           connectRopeViewBlueprint_, (winstreakJugglingBoosterBlueprint_, MayBeUnbound),
           (winstreakCloudBoosterBlueprint_, MayBeUnbound), cardDeckViewBlueprint_, bearCardViewBlueprint_,
           honeyCardViewBlueprint_, flameCardViewBlueprint_, magicCloudDisappear_, upDownCardViewBlueprint_,
           movingCardViewBlueprint_, destroyerCardBlueprint_, plainCardViewBlueprint_, defaultCardBack_,
           frontAsset_, wildAsset_, wildAssetGold_, wildAssetRed_, wildAssetBlack_, suitAssetHeart_,
           suitAssetDiamond_, suitAssetSpade_, suitAssetClub_, bombAsset_, magicDieAsset_, clearCardsAsset_,
           suitClearerAssetClubs_, suitClearerAssetDiamonds_, suitClearerAssetHearts_,
           suitClearerAssetSpades_, suitClearerAssetReds_, suitClearerAssetBlacks_, suitClearerAssetAny_,
           windCardAsset_, goldCardAsset_, movingCardAsset_, movingCardMarkAsset_, movingCardAssetColors_,
           defreezeCardAsset1_, defreezeCardAsset2_, defreezeGroupCardAsset_, lockCardAsset_, keyCardAsset_,
           constraintCardAsset_, upDownCardAsset_, colorAssets_, suitAssets_, frontAssetBlackOnly_,
           frontAssetRedOnly_, suitMatchAssets_, matchingCardFrontFontColor_, chainAssets_, hiddenCardClubs_,
           hiddenCardDiamonds_, hiddenCardHearts_, hiddenCardSpades_, hiddenCardRequiresAny_,
           hiddenCardRequiresRed_, hiddenCardRequiresBlack_, hiddenHorizontalCardRequiresAny_,
           hiddenHorizontalCardRequiresRed_, hiddenHorizontalCardRequiresBlack_,
           hiddenDiagonalCardRequiresAny_, hiddenDiagonalCardRequiresRed_, hiddenDiagonalCardRequiresBlack_,
           stackModifierPlus1_, stackModifierPlus2_, stackModifierPlus3_, stackModifierPlus4_,
           stackModifierPlus5_, coinEffect_, coinEffectUI_, onFireEffect_, remainingCardsEffect_,
           numbersProvider_, animationValuesProvider_))

const TemplateRef& AssetProvider::GetStreakBoosterBlueprint(WinStreakType type) const {
  // Every type but FlyingHigh gets the juggling booster. Both templates may be unbound, so the
  // result can be empty.
  return type == WinStreakType::FlyingHigh ? winstreakCloudBoosterBlueprint_
                                           : winstreakJugglingBoosterBlueprint_;
}

SpriteRef AssetProvider::GetStockModifierAsset(int amount) const {
  // Filled once from the five fields; a field that changes afterwards is not picked up.
  if (stockModifierAssets_.empty()) {
    stockModifierAssets_ = {{1, stackModifierPlus1_},
                            {2, stackModifierPlus2_},
                            {3, stackModifierPlus3_},
                            {4, stackModifierPlus4_},
                            {5, stackModifierPlus5_}};
  }
  const auto found = stockModifierAssets_.find(amount);
  // The text is built in a lambda, so that it need not be formatted on each call. An amount of 7
  // would read "no face for +7".
  Assert::IsTrue(found != stockModifierAssets_.end(),
                 [&] { return fmt::format("no face for {:+}", amount); });
  // Searched with find and not with [], which would add an empty entry for an unknown amount.
  return found != stockModifierAssets_.end() ? found->second : SpriteRef();
}

SpriteRef AssetProvider::GetWildCardAsset(const WildCard& card) const {
  // A coloured wildcard without a colour filter falls through to the tests below.
  if (card.IsColoredWildCard && card.Filter.ColorFilter) {
    return *card.Filter.ColorFilter == CardColor::Red ? wildAssetRed_ : wildAssetBlack_;
  }
  if (card.IsSuitOnlyCard) {
    Assert::IsTrue(card.Filter.SuitFilter.has_value(), "SuitFilter");
    return card.Filter.SuitFilter ? GetSuitOnlyCard(*card.Filter.SuitFilter) : SpriteRef();
  }
  // Mind the names: wildAsset_ is the face with the golden rim, and wildAssetGold_ the one for
  // cards without it.
  return card.HasGoldRim ? wildAsset_ : wildAssetGold_;
}

const SpriteRef& AssetProvider::GetSuitOnlyCard(Suit suit) const {
  switch (suit) {
    case Suit::Club:
      return suitAssetClub_;
    case Suit::Diamond:
      return suitAssetDiamond_;
    case Suit::Heart:
      return suitAssetHeart_;
    // Spades share the default, so that every path returns a field and the reference stays valid.
    default:
      return suitAssetSpade_;
  }
}

// Direction is chosen first, then colour. Whatever isn't Up counts as down, and a colour that
// isn't red as black: Down with Black gives downBlackAsset.
const SpriteRef& AssetProvider::GetUpDownCardAssets(UpDownCard::ChangeType changeType,
                                                    std::optional<CardColor> color) const {
  const UpDownCardAsset& assets = upDownCardAsset_;
  if (changeType == UpDownCard::ChangeType::Up) {
    if (!color) return assets.upWhiteAsset;
    return *color == CardColor::Red ? assets.upRedAsset : assets.upBlackAsset;
  }
  if (!color) return assets.downWhiteAsset;
  return *color == CardColor::Red ? assets.downRedAsset : assets.downBlackAsset;
}

const SpriteRef& AssetProvider::GetClearCardAsset(const ClearCardsCard& card) const {
  // The magic wand has one face, whatever its filter says.
  if (card.Type == ClearCardsCard::ClearCardsType::MagicWand) return clearCardsAsset_;
  // A suit outweighs a colour: a filter with both Heart and Red gives the hearts face. With
  // neither, the card gets the face for any.
  if (card.Filter.SuitFilter) {
    switch (*card.Filter.SuitFilter) {
      case Suit::Club:
        return suitClearerAssetClubs_;
      case Suit::Diamond:
        return suitClearerAssetDiamonds_;
      case Suit::Heart:
        return suitClearerAssetHearts_;
      case Suit::Spade:
        return suitClearerAssetSpades_;
    }
  }
  if (!card.Filter.ColorFilter) return suitClearerAssetAny_;
  return *card.Filter.ColorFilter == CardColor::Black ? suitClearerAssetBlacks_ : suitClearerAssetReds_;
}

SpriteRef AssetProvider::GetRestrictionsFront(MatchingRestriction restriction, CardColor cardColor) const {
  switch (restriction) {
    case MatchingRestriction::BlackColor:
      return frontAssetBlackOnly_;
    case MatchingRestriction::RedColor:
      return frontAssetRedOnly_;
    case MatchingRestriction::SameColor:
      // Only here does the card's own colour count; the two cases above fix the colour themselves.
      return cardColor == CardColor::Black ? frontAssetBlackOnly_ : frontAssetRedOnly_;
    default:
      // Other restrictions have no front of their own, and the caller gets an empty sprite.
      return {};
  }
}

const SpriteRef& AssetProvider::GetDefreezerSprite(const DefreezeCard& card) const {
  // Strengths up to 1 share the first picture; 2 and everything above share the second.
  return card.DefreezeIceStrength < 2 ? defreezeCardAsset1_ : defreezeCardAsset2_;
}

glm::vec3 AssetProvider::GetScaleFactor(Number number) {
  // One value fills all three axes. Since it is added to the scale, a ten at scale 1 shrinks to
  // 0.85, and other numbers keep their size.
  return glm::vec3(number == Number::N10 ? -0.15f : 0.0f);
}

SpriteRef AssetProvider::GetNumber(Number number, std::optional<CardColor> color, bool isSmallOne) const {
  // Without a numbers provider the sprite is empty, so callers needn't test for one.
  return numbersProvider_ ? numbersProvider_->GetNumber(number, color, isSmallOne) : SpriteRef();
}

// Goes through the declared fields and asserts that each one of exactly this type is bound. A
// member left out of FIELDS is never seen here.
template <class Asset>
void AssetProvider::ExpectAll() const {
  for (const FieldInfo& field : StaticClass().Fields) {
    // The type test must come before the cast below: the field is reached through an untyped
    // pointer, and reading another type through it would be undefined.
    if (field.MayBeUnbound || field.Type != &ValueTypeOf<Asset>()) continue;
    Assert::IsNotNull(*static_cast<const Asset*>(field.In(this)),
                      [&] { return std::string(field.JsonName); });
  }
}

void AssetProvider::Check() const {
  ExpectAll<TemplateRef>();
  ExpectAll<SpriteRef>();
  // Asserted by hand, because a shared pointer is neither of the two types above.
  Assert::IsNotNull(animationValuesProvider_, "animationValuesProvider");
}

void AssetProvider::InitializeEverythingOnce() const {
  for (const TemplateRef& effect : {coinEffect_, coinEffectUI_, onFireEffect_}) {
    // Each effect is destroyed as soon as it is made: only the work of making it is wanted.
    // Unbound effects are skipped.
    if (effect) effect->Instantiate().Destroy();
  }
}

}  // namespace Quorvel::View
