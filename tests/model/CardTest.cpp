#include "model/cards/CardArena.h"
#include "tests/model/Play.h"

using namespace Quorvel;

namespace {

struct Face {
  Number Number;
  Suit Suit = Suit::Heart;
  MatchingRestriction Rule = MatchingRestriction::None;
};
ValueCard Make(const Face& face) {
  auto definition = std::make_shared<ValueCardDefinition>();
  definition->FixedValues = FixedCardValues(ValueCardData(face.Suit, face.Number));
  definition->MatchingRestrictions = face.Rule;
  return ValueCard(definition);
}

std::shared_ptr<WildCardDefinition> Wild(std::optional<ValueCardDataFilter> filter) {
  auto definition = std::make_shared<WildCardDefinition>();
  definition->Filter = filter;
  return definition;
}
const ValueCardDataFilter red(std::nullopt, std::nullopt, CardColor::Red);
const ValueCardDataFilter black(std::nullopt, std::nullopt, CardColor::Black);
const ValueCardDataFilter hearts(Suit::Heart);

}  // namespace

TEST(Cards, MatchTheirNeighboursUnderTheRulesOfBoth) {
  using enum Number;
  using enum Suit;
  using enum MatchingRestriction;
  const std::tuple<Face, Face, bool> cases[] = {
      {{A}, {K}, true},
      {{A}, {N2}, true},
      {{N2}, {A}, true},
      {{A}, {A}, false},
      {{N2}, {N4}, false},
      {{N5, Heart, RedColor}, {N6, Club}, false},
      {{N5, Heart, RedColor}, {N6, Diamond}, true},
      {{N5, Club}, {N6, Heart, RedColor}, false},              // the restricted card judges the waste
      {{N5, Club, RedColor}, {N6, Spade, RedColor}, true},     // equal rules skip the colours
      {{N5, Club, RedColor}, {N6, Spade, BlackColor}, false},  // different ones never match
      {{N5, Heart, SameColor}, {N6, Club}, false},
      {{N5, Heart}, {N6, Club, SameColor}, false},
      {{N5, Heart, SameColor}, {N6, Diamond}, true},
  };
  for (const auto& [waste, tapped, matches] : cases) {
    EXPECT_EQ(Make(waste).CanBePlayedWith(Make(tapped)), matches)
        << NameOf(waste.Number) << " " << NameOf(waste.Rule) << " and " << NameOf(tapped.Number) << " "
        << NameOf(tapped.Rule);
  }
}

TEST(Cards, SomeSwappingCardsMatchByTheirSuitAlone) {
  auto definition = std::make_shared<SwappingValueCardDefinition>();
  definition->FixedValues = FixedCardValues(ValueCardData(Suit::Heart, Number::N9));
  definition->OtherValueData = ValueCardData(Suit::Spade, Number::N4);
  definition->SuitOnly = true;
  const SwappingValueCard card(definition);
  EXPECT_TRUE(Make({Number::K, Suit::Heart}).CanBePlayedWith(card));
  EXPECT_FALSE(Make({Number::N8, Suit::Diamond}).CanBePlayedWith(card));
}

TEST(Cards, WildcardsJudgeByTheirFilter) {
  CardArena arena;
  const std::tuple<std::optional<ValueCardDataFilter>, std::optional<ValueCardDataFilter>, bool> cases[] = {
      {std::nullopt, hearts, true}, {red, black, false}, {red, hearts, true},
      {black, hearts, false},       {hearts, red, true}, {hearts, ValueCardDataFilter(Suit::Diamond), false},
  };
  for (const auto& [waste, tapped, matches] : cases)
    EXPECT_EQ(arena.Make<WildCard>(Wild(waste))->CanBePlayedWith(*arena.Make<WildCard>(Wild(tapped))),
              matches);

  const auto* plain = arena.Make<WildCard>(Wild(std::nullopt));
  const auto* bear = arena.Make<BearCard>(std::make_shared<BearCardDefinition>());
  EXPECT_TRUE(plain->CanBePlayedWith(*bear));
  EXPECT_FALSE(Make({Number::N5}).CanBePlayedWith(*bear));
  EXPECT_EQ(arena.Make<WildCard>(Wild(red))->GetComboColor(), ComboColor::Red);
  EXPECT_EQ(plain->GetComboColor(), ComboColor::Wild);
}

TEST(Cards, IceStopsAPlayButAnOpenConstraintDecidesAlone) {
  auto definition = std::make_shared<ValueCardDefinition>();
  definition->FixedValues = FixedCardValues(ValueCardData(Suit::Heart, Number::N6));
  definition->IceId = 1;
  EXPECT_FALSE(Make({Number::N5}).CanBePlayedWith(ValueCard(definition)));
  definition->Curtain = CardDefinition::CurtainType::SuitClubs;
  EXPECT_TRUE(Make({Number::K, Suit::Club}).CanBePlayedWith(ValueCard(definition)));
  EXPECT_FALSE(Make({Number::N5}).CanBePlayedWith(ValueCard(definition)));
}

TEST(Cards, OpenWithWhatTheirRopeOrLockWants) {
  using enum ValueCardDefinition::ChainType;
  const ValueCard red8 = Make({Number::N8, Suit::Heart}), black8 = Make({Number::N8, Suit::Club}),
                  redKing = Make({Number::K, Suit::Heart}), blackKing = Make({Number::K, Suit::Club});
  const std::tuple<ValueCardDefinition::ChainType, int, std::vector<const Card*>> cases[] = {
      {SingleSameValue, 1, {&red8, &black8}},  {DoubleSameValue, 2, {&red8, &black8}},
      {SingleSameColor, 1, {&red8, &redKing}}, {SingleAnyColor, 2, {&red8, &black8, &redKing, &blackKing}},
      {SingleRedColor, 1, {&red8, &redKing}},  {SingleBlackColor, 1, {&black8, &blackKing}}};
  for (const auto& [chain, count, fitting] : cases) {
    auto definition = std::make_shared<ValueCardDefinition>();
    definition->FixedValues = FixedCardValues(ValueCardData(Suit::Heart, Number::N7));
    definition->Chain = chain;
    const ValueCard card(definition);
    ASSERT_TRUE(card.Constraint) << NameOf(chain);
    EXPECT_EQ(card.Constraint->MatchesRequired(), count) << NameOf(chain);
    std::vector<const Card*> takes;
    for (const Card* other : {&red8, &black8, &redKing, &blackKing}) {
      if (other->CanBePlayedWith(card)) takes.push_back(other);
    }
    EXPECT_EQ(takes, fitting) << NameOf(chain);
  }
}

TEST(Cards, ATwoColourCurtainWantsTheOtherColourSecond) {
  auto definition = std::make_shared<UnassignedCardDefinition>();
  definition->Curtain = CardDefinition::CurtainType::SingleAnyColor;
  UnassignedCard card(definition);
  const auto& lock = *Cast<LockConstraint>(card.Constraint.get());
  ValueCard first = Make({Number::K, Suit::Heart}), second = Make({Number::K, Suit::Spade});
  first.Id = 1;
  second.Id = 2;
  card.Constraint->Play(first);
  EXPECT_FALSE(lock.CanBePlayedWith(Make({Number::N5, Suit::Diamond})));
  ASSERT_TRUE(lock.CanBePlayedWith(second));
  card.Constraint->Play(second);
  EXPECT_TRUE(lock.IsCompleted());
  card.Constraint->Undo(second);
  card.Constraint->Undo(first);
  card.Constraint->Play(second);  // now a black one first
  EXPECT_TRUE(lock.CanBePlayedWith(first));
  EXPECT_FALSE(lock.CanBePlayedWith(Make({Number::N5, Suit::Club})));
}

TEST(Cards, LocksTakeWildcardsThatCouldBeWhatTheyWant) {
  using enum CardDefinition::CurtainType;
  CardArena arena;
  const ValueCardDataFilter clubs(Suit::Club);
  const std::tuple<CardDefinition::CurtainType, std::optional<ValueCardDataFilter>, bool> cases[] = {
      {SingleRedColor, std::nullopt, true},
      {SingleRedColor, red, true},
      {SingleRedColor, black, false},
      {SingleRedColor, hearts, true},
      {SingleRedColor, clubs, false},
      {SuitClubs, black, true},
      {SuitClubs, red, false},
      {SuitClubs, clubs, true},
      {SuitClubs, hearts, false},
      {SingleAnyColor, red, true},
      {SingleAnyColor, clubs, true}};
  for (const auto& [curtain, filter, takes] : cases) {
    auto definition = std::make_shared<UnassignedCardDefinition>();
    definition->Curtain = curtain;
    EXPECT_EQ(UnassignedCard(definition).Constraint->CanBePlayedWith(*arena.Make<WildCard>(Wild(filter))),
              takes)
        << NameOf(curtain) << (filter ? ToJson(*filter).Write() : " and a plain one");
  }
}

TEST(Cards, CountDownAndBackOnACircle) {
  CardArena arena;
  auto definition = Wild(std::nullopt);
  definition->DestroyAmount = 3;
  WildCard& card = *arena.Make<WildCard>(definition);
  std::vector<int> amounts;
  for (int i = 0; i < 3; ++i) card.ChangeValue(), amounts.push_back(card.DestroyAmount);
  EXPECT_TRUE(card.LimitReached);
  for (int i = 0; i < 3; ++i) card.UndoChangeValue(), amounts.push_back(card.DestroyAmount);
  EXPECT_EQ(amounts, (std::vector{2, 1, 3, 1, 2, 3}));
  EXPECT_EQ(ValueCardDataNumberExtensions::Decrease(Number::N3, 13), Number::N3);
  EXPECT_EQ(ValueCardDataSuitExtensions::Increase(Suit::Spade, 1), Suit::Club);
}
