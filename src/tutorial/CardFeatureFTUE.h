#pragma once

#include "tutorial/GameFTUEBehaviour.h"

namespace Quorvel {

struct CardLesson;
using CardViews = std::vector<Handle<View::CardView>>;

// Introduces a kind of special card on the first level that has it, as soon as one lies on the table in a
// state worth showing. What is special about each kind stands in a table (CardLessons.cpp).
class CardFeatureFTUE : public GameFTUEBehaviour {
  COMPONENT_BODY(CardFeatureFTUE)
 public:
  CardFeatures CardFeature() const override;
  std::optional<int> PlannedLevelNumber() const override;
  bool CanStartWithDefinition(const GameDefinition& definition) const override;
  Routine Run() override;

 protected:
  explicit CardFeatureFTUE(CardFeatures feature);
  // With the game blocked. The usual ones explain, or let one of the cards be played.
  virtual Routine Show(CardViews cards);
  CardViews FindCards() const;
  static Highlightables LightsOf(const CardViews& cards);
  // Together with all that lies on them: else they would seem to lie open.
  std::vector<Busy> Lift(const CardViews& cards) const;

  Tutorial::PopupData popup_;

 private:
  const CardLesson& lesson_;
};

// One class for each kind, as their names are saved with the player.
#define CARD_FTUES(X)                           \
  X(FTUE_FeatureAdd, Add)                       \
  X(FTUE_FeatureBomb, Bomb)                     \
  X(FTUE_FeatureCloud, Cloud)                   \
  X(FTUE_FeatureColor, Color)                   \
  X(FTUE_FeatureWildcard, Wildcard)             \
  X(FTUE_FeatureColorWildcard, WildcardColor)   \
  X(FTUE_FeatureConnected, Connected)           \
  X(FTUE_FeatureTwoConnected, Connected2)       \
  X(FTUE_FeatureGoldCard, Gold)                 \
  X(FTUE_FeatureSuitArrow, Arrow)               \
  X(FTUE_FeatureWand, Wand)                     \
  X(FTUE_FeatureSwap, Swap)                     \
  X(FTUE_FeatureRope, Rope)                     \
  X(FTUE_FeatureRopeTwo, Rope2)                 \
  X(FTUE_FeatureCurtain, Curtain)               \
  X(FTUE_FeatureSuitCurtain, CurtainSuit)       \
  X(FTUE_FeatureTwoColorCurtain, Curtain2Color) \
  X(FTUE_FeatureUpDown, UpDown)                 \
  X(FTUE_FeatureCoupleCard, CoupleCard)         \
  X(FTUE_FeatureMovingBlocker, Flame)           \
  X(FTUE_FeatureMovingCard, Moving)             \
  X(FTUE_FeatureDestroyer, DestroyerCard)

#define DECLARE(Type, Feature)                         \
  class Type : public CardFeatureFTUE {                \
    COMPONENT_BODY(Type)                               \
   public:                                             \
    Type() : CardFeatureFTUE(CardFeatures::Feature) {} \
  };
CARD_FTUES(DECLARE)
#undef DECLARE

// No level starts it.
class FTUE_FeatureSuitOnly : public CardFeatureFTUE {
  COMPONENT_BODY(FTUE_FeatureSuitOnly)
 public:
  FTUE_FeatureSuitOnly() : CardFeatureFTUE(CardFeatures::SuitOnlyCard) {}
  std::optional<int> RunOnLevelNumber() const override { return {}; }
};

// Iced cards, lit in a picture of their own, and the hammers that free them.
class IceFTUE : public CardFeatureFTUE {
  COMPONENT_BODY(IceFTUE)
 protected:
  explicit IceFTUE(CardFeatures feature) : CardFeatureFTUE(feature) {}
  Routine Show(CardViews cards) override;

 private:
  SpriteRef highlightableSprite_;
};
class FTUE_FeatureIce : public IceFTUE {
  COMPONENT_BODY(FTUE_FeatureIce)
 public:
  FTUE_FeatureIce() : IceFTUE(CardFeatures::Ice) {}
};
class FTUE_FeatureIceTwo : public IceFTUE {
  COMPONENT_BODY(FTUE_FeatureIceTwo)
 public:
  FTUE_FeatureIceTwo() : IceFTUE(CardFeatures::ice2) {}
};

// A card that a pile has dealt, and the pile.
class FTUE_FeatureCardDeck : public CardFeatureFTUE {
  COMPONENT_BODY(FTUE_FeatureCardDeck)
 public:
  FTUE_FeatureCardDeck() : CardFeatureFTUE(CardFeatures::CardDeck) {}

 protected:
  Routine Show(CardViews cards) override;
};

}  // namespace Quorvel
