/*
 * Holds the templates and pictures that a level's cards are built from, and offers them through
 * const calls. Plain getters hand out references to the fields, while the Get methods choose among
 * several fields by the card's traits. The methods that take a CardView dress that view. Two
 * members can change through a const provider: the chosen card back and the map of stock modifier
 * faces.
 */
#pragma once

#include <map>

#include "base/Color.h"
#include "engine/render/Sprite.h"
#include "engine/template/Template.h"
#include "model/cards/SpecialCards.h"
#include "model/GameTypes.h"
#include "view/AnimationValuesProvider.h"
#include "view/CardNumbersProvider.h"

namespace Quorvel::View {

// Named here only in references and pointers, so declarations are enough. A source that uses their
// members must include the full types.
class CardView;
class FlameCardView;
class HiddenCardView;
class IceCardView;
struct UpDownCardViewContent;

// One picture for each pair of direction and colour, with white for no colour: 2 × 3 = 6.
struct UpDownCardAsset {
  SpriteRef upRedAsset, upBlackAsset, upWhiteAsset, downRedAsset, downBlackAsset, downWhiteAsset;
};
// Pairs a count with its picture. Nothing here keeps a list of these sorted or its counts
// distinct.
struct ConstraintChainAssete {
  int chainCount = 0;  // ropes left
  SpriteRef asset;
};
struct TextGradient {
  Color top, foot;
};
// An entry made without values stands for red.
struct CardColorAsset {
  CardColor color = CardColor::Red;
  TextGradient gradient;
};
// An entry made without values stands for clubs, so a list entry whose suit is left unset adds a
// second picture for clubs.
struct CardSuitAsset {
  Suit suit = Suit::Club;
  SpriteRef asset;
};

// The templates and pictures of a level's cards. It decides which child views a card gets, and fills them.
//
// Dressing only adds: a card may be dressed again when it changes. What is missing is logged, and the rest of
// the card is dressed all the same.
class AssetProvider : public DataAsset {
  COMPONENT_BODY(AssetProvider)
 public:
  const TemplateRef& CardBlueprint() const { return cardBlueprint_; }
  const TemplateRef& CloudBlueprint() const { return cloudBlueprint_; }
  const TemplateRef& UnplayableCardBlueprint() const { return unplayableCardBlueprint_; }
  const TemplateRef& WildCardBoardBlueprint() const { return wildCardBoardBlueprint_; }
  const TemplateRef& SeedsParticlesBlueprint() const { return seedParticlesBlueprint_; }
  const TemplateRef& FlyingSeedBlueprint() const { return flyingSeedBlueprint_; }
  const TemplateRef& FlyingFlowerBlueprint() const { return flyingFlowerBlueprint_; }
  const TemplateRef& ConnectRopeBlueprint() const { return connectRopeViewBlueprint_; }
  // Test the result before making an object from it: its two templates are the only ones allowed
  // to be unbound.
  const TemplateRef& GetStreakBoosterBlueprint(WinStreakType type) const;
  const TemplateRef& MagicCloudDisappear() const { return magicCloudDisappear_; }
  const TemplateRef& CoinEffect() const { return coinEffect_; }
  const TemplateRef& CoinEffectUI() const { return coinEffectUI_; }
  const TemplateRef& OnFireEffect() const { return onFireEffect_; }
  const TemplateRef& RemainingCardsEffect() const { return remainingCardsEffect_; }
  // The type needs its View:: prefix, because inside this class the method's name hides the type
  // of the same name.
  const std::shared_ptr<const View::AnimationValuesProvider>& AnimationValuesProvider() const {
    return animationValuesProvider_;
  }

  // The back that the player chose, else the usual one. The menu sets it before a level; it stays until it
  // sets another.
  const SpriteRef& CardBack() const { return currentCardBack_ ? currentCardBack_ : defaultCardBack_; }
  // The bare choice, empty as long as none is set. For drawing use CardBack, which falls back to
  // the usual back.
  const SpriteRef& CurrentCardBack() const { return currentCardBack_; }
  // Const, so that code holding a const provider can still set the back. An empty sprite brings
  // the usual back again.
  void SetCurrentCardBack(SpriteRef cardBack) const { currentCardBack_ = std::move(cardBack); }

  const SpriteRef& Wildcard() const { return wildAsset_; }
  // Returned by value, since an amount without a face gives an empty sprite that no field could
  // lend.
  SpriteRef GetStockModifierAsset(int amount) const;  // 1 to 5
  // Empty only for a suit-only card whose filter names no suit.
  SpriteRef GetWildCardAsset(const WildCard& card) const;
  const SpriteRef& GetSuitOnlyCard(Suit suit) const;
  // White without a colour.
  const SpriteRef& GetUpDownCardAssets(UpDownCard::ChangeType changeType,
                                       std::optional<CardColor> color) const;
  // Every path ends in a field, so the reference is good for as long as the provider lives.
  const SpriteRef& GetClearCardAsset(const ClearCardsCard& card) const;
  // The colour matters only for SameColor. An empty result means that the restriction has no front
  // of its own.
  SpriteRef GetRestrictionsFront(MatchingRestriction restriction, CardColor cardColor) const;
  const SpriteRef& GetDefreezerSprite(const DefreezeCard& card) const;
  // What is added to the scale of a number inside an arrow.
  static glm::vec3 GetScaleFactor(Number number);

  // `fromReassign`: the card is on the board already, and its ice and flames stay as they are.
  void SetCardData(CardView& card, const Card& cardData, bool fromReassign) const;
  void ApplyRewardCard(CardView& view, bool isWildcard) const;
  void AssignConstraintCardAssets(CardView& cardView, const Constraint& constraint) const;
  void AssignSwapCardViews(CardView& card, const SwappingValueCard& swapCard) const;
  void AssignSwapCardAssets(CardView& cardView, const SwappingValueCard& swappingCardData) const;
  void AssignUpDownCardAssets(CardView& cardView, const UpDownCard& upDownCard) const;
  void ApplyMatchingRestrictionsOnUpDownCard(CardView& cardView, const UpDownCard& upDownCard) const;
  void UpdateDownCardAssets(CardView& cardView, const ValueCardData& newValue,
                            bool hasAnyColourMatchRestriction) const;
  void UpdateUpDownCardConstraint(CardView& cardView, const Constraint& constraint) const;
  // The default front is a temporary that lives only until the call's full expression ends, so the
  // reference must not be kept beyond it.
  void AssignValueCardAssets(CardView& cardView, const ValueCardData& valueCardData,
                             const SpriteRef& overrideFront = {}, bool isSuitOnly = false) const;
  void ApplyMatchingRestrictions(CardView& cardView, const ValueCard& card) const;
  void UpdateRestrictedCardAssets(CardView& cardView, const ValueCardData& newValue) const;  // front stays
  void AssignDestroyerCardInEditor(CardView& cardView, const DestroyerCard& cardData) const;
  void AssignDestroyerCardAssets(CardView& cardView, int destroyerValue) const;
  void AssignMovingCardAssets(CardView& cardView) const;
  // This method and the next three are virtual, so a derived provider can replace these steps
  // while the rest stays shared.
  virtual IceCardView* ApplyIcedCard(CardView& card, const Card& cardData) const;
  virtual FlameCardView* ApplyFlamedCard(CardView& card, const Card& cardData) const;
  virtual const ValueCard* ShouldUpdateValueCard(const Card& cardData) const;  // none for other cards
  virtual HiddenCardView* SetupHiddenCardView(CardView& cardView) const;

  // Looks only at the provider's own fields: pictures inside lists and records are passed over.
  void Check() const;                     // logs each template and picture that is missing
  void InitializeEverythingOnce() const;  // so that the first effect of a level doesn't stutter

 private:
  // Its body is in the source file, so it can be used only there; Check calls it for templates and
  // for sprites.
  template <class Asset>
  void ExpectAll() const;
  void AssignCurtain(CardView& cardView, const LockConstraint& constraint) const;
  void AssignPlainFace(CardView& cardView, const SpriteRef& face) const;
  void FillNumbers(UpDownCardViewContent& content, const ValueCardData& value, bool isRestricted) const;
  // Passes the question on to numbersProvider_, and gives an empty sprite when there is none.
  SpriteRef GetNumber(Number number, std::optional<CardColor> color, bool isSmallOne = false) const;

  // A template added here must also be added to FIELDS in the source file, or Check won't miss it
  // when it is unbound.
  TemplateRef cardBlueprint_, valueCardViewBlueprint_, swapCardViewBlueprint_, windCardViewBlueprint_,
      cloudBlueprint_, unplayableCardBlueprint_, wildCardBoardBlueprint_, hiddenCardViewBlueprint_,
      ropeCardViewBlueprint_, vaseCardViewBlueprint_, seedCardViewBlueprint_,
      seedConstraintCardViewBlueprint_, seedParticlesBlueprint_, flyingSeedBlueprint_, flyingFlowerBlueprint_,
      stockModifierCardViewBlueprint_, defreezeCardViewBlueprint_, iceCardViewBlueprint_,
      wildcardViewBlueprint_, clearCardViewBlueprint_, suitClearerViewBlueprint_, goldCardViewBlueprint_,
      bombCardViewBlueprint_, magicDieCardViewBlueprint_, connectRopeViewBlueprint_,
      winstreakJugglingBoosterBlueprint_, winstreakCloudBoosterBlueprint_, cardDeckViewBlueprint_,
      bearCardViewBlueprint_, honeyCardViewBlueprint_, flameCardViewBlueprint_, magicCloudDisappear_,
      upDownCardViewBlueprint_, movingCardViewBlueprint_, destroyerCardBlueprint_, plainCardViewBlueprint_;

  // The two fronts for one colour serve restricted cards; SameColor picks between them by the
  // card's own colour.
  SpriteRef defaultCardBack_, frontAsset_, frontAssetBlackOnly_, frontAssetRedOnly_;
  SpriteRef wildAsset_, wildAssetGold_, wildAssetRed_, wildAssetBlack_;  // with a golden rim, and without one
  SpriteRef suitAssetHeart_, suitAssetDiamond_, suitAssetSpade_, suitAssetClub_;  // whole faces
  // clearCardsAsset_ is the magic wand's face; other clearing cards take theirs from the next
  // group.
  SpriteRef bombAsset_, magicDieAsset_, clearCardsAsset_, windCardAsset_, goldCardAsset_;
  // By suit, then by colour; the last one is for a filter that names neither.
  SpriteRef suitClearerAssetClubs_, suitClearerAssetDiamonds_, suitClearerAssetHearts_,
      suitClearerAssetSpades_, suitClearerAssetReds_, suitClearerAssetBlacks_, suitClearerAssetAny_;
  SpriteRef movingCardAsset_, movingCardMarkAsset_;
  std::vector<Color> movingCardAssetColors_;
  // The first two faces go by ice strength: below 2, and from 2 upwards.
  SpriteRef defreezeCardAsset1_, defreezeCardAsset2_, defreezeGroupCardAsset_, lockCardAsset_, keyCardAsset_,
      constraintCardAsset_;
  // A record, so its six pictures are outside what Check looks at.
  UpDownCardAsset upDownCardAsset_;
  std::vector<CardColorAsset> colorAssets_;
  std::vector<CardSuitAsset> suitAssets_, suitMatchAssets_;  // marks on cream cards, on restricted ones
  // Optional, so that "no gradient" can be told from a gradient of default colours.
  std::optional<TextGradient> matchingCardFrontFontColor_;
  std::vector<ConstraintChainAssete> chainAssets_;
  SpriteRef hiddenCardClubs_, hiddenCardDiamonds_, hiddenCardHearts_, hiddenCardSpades_;
  SpriteRef hiddenCardRequiresAny_, hiddenCardRequiresRed_, hiddenCardRequiresBlack_,
      hiddenHorizontalCardRequiresAny_, hiddenHorizontalCardRequiresRed_, hiddenHorizontalCardRequiresBlack_,
      hiddenDiagonalCardRequiresAny_, hiddenDiagonalCardRequiresRed_, hiddenDiagonalCardRequiresBlack_;
  // A further amount needs a field here, its name in FIELDS, and an entry in the map that
  // GetStockModifierAsset fills.
  SpriteRef stackModifierPlus1_, stackModifierPlus2_, stackModifierPlus3_, stackModifierPlus4_,
      stackModifierPlus5_;

  // InitializeEverythingOnce makes the first three ahead of time, but not remainingCardsEffect_.
  TemplateRef coinEffect_, coinEffectUI_, onFireEffect_, remainingCardsEffect_;
  // May be null; GetNumber allows for it. Const, so numbers can't be changed through this pointer.
  std::shared_ptr<const CardNumbersProvider> numbersProvider_;
  std::shared_ptr<const View::AnimationValuesProvider> animationValuesProvider_;

  // Mutable because a const getter fills it. It holds its own sprite references and isn't filled
  // again once it has entries.
  mutable std::map<int, SpriteRef> stockModifierAssets_;  // made at the first question
  // Not in FIELDS, so Check doesn't report it while empty, which is its normal state before a back
  // is chosen.
  mutable SpriteRef currentCardBack_;
};

}  // namespace Quorvel::View
