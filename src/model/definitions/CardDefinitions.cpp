#include "model/definitions/CardDefinitions.h"

#include "base/Contains.h"

namespace Quorvel {

ENUM(CardKind, Unassigned, Value, Stepping, UpDown, Swapping, Wild, Wind, Bomb, MagicDie, StockModifier,
     ClearCards, Gold, Seed, Vase, DefreezeGroup, Bear, Honey, Defreeze, Lock, Key, Constraint, CardDeck)
ENUM(MatchingRestriction, None, SameColor, RedColor, BlackColor, All)
ENUM(SteppingType, Suit, Number)
ENUM(UpDownChangeType, Up, Down)
ENUM(MagicDieRollResult, Gold, Plus1, Plus2, Plus3, Minus1)
ENUM(ClearCardsType, MagicWand, SuitClearer)
ENUM(SeedColors, Blue, Cyan, Pink, Red, Yellow)
ENUM(CompletionOrder, Any, Sorted)
ENUM(CardDefinition::CurtainType, None, SingleAnyColor, SingleRedColor, SingleBlackColor, SuitClubs,
     SuitDiamonds, SuitHearts, SuitSpades)
ENUM(ValueCardDefinition::ChainType, None, SingleSameValue, SingleSameColor, DoubleSameValue, SingleAnyColor,
     SingleRedColor, SingleBlackColor)

RECORD(CardDefinition::ViewData, PosX, PosY, DrawingOrder, Rotation)
RECORD(CardDefinition, IsOptional, Id, BlockingMyselfCardIds, SpecialCoveredIds, IceId, IceStrength,
       IceGroupId, FlameStrength, IsFrontSideAlways, IsMovingCard, MovingCardGgroupId, MovingCardDefaultIndex,
       IsMovingCardMark, View, Curtain, markedCardDefinations)
RECORD_OF(UnassignedCardDefinition, CardDefinition)
RECORD_OF(DestroyerCardDefinition, CardDefinition, DestroyAmount)
RECORD_OF(ValueCardDefinition, DestroyerCardDefinition, FixedValues, MatchingRestrictions, Chain)
RECORD_OF(SteppingValueCardDefinition, ValueCardDefinition, StepDefinitions)
RECORD_OF(SwappingValueCardDefinition, ValueCardDefinition, OtherFixedValues, SuitOnly)
RECORD_OF(UpDownValueCardDefination, ValueCardDefinition, changeType)
RECORD_OF(WildCardDefinition, DestroyerCardDefinition, Filter, HasGoldRim)
RECORD_OF(SpecialCardDefinition, CardDefinition)
RECORD_OF(WindCardDefinition, SpecialCardDefinition)
RECORD_OF(BombCardDefinition, SpecialCardDefinition)
RECORD_OF(MagicDieCardDefinition, SpecialCardDefinition, RollResult)
RECORD_OF(StockModifierCardDefinition, SpecialCardDefinition, StockChangeAmount)
RECORD_OF(ClearCardsCardDefinition, SpecialCardDefinition, Filter, Type)
RECORD_OF(GoldCardDefinition, SpecialCardDefinition, Amount)
RECORD_OF(DefreezeGroupCardDefinition, SpecialCardDefinition, DefreezeGroupIceId)
RECORD_OF(DefreezeCardDefinition, CardDefinition, DefreezeIceId, DefreezeIceStrength)
RECORD_OF(SeedCardDefinition, SpecialCardDefinition, SeedsCount, Color)
RECORD_OF(VaseCardDefinition, SpecialCardDefinition, FlowersCapacity, Color)
RECORD_OF(LockCardDefinition, CardDefinition, GroupId)
RECORD_OF(KeyCardDefinition, CardDefinition, GroupId)
RECORD_OF(ConstraintCardDefinition, CardDefinition, CompletionOrder, Filters)
RECORD_OF(CardDeckCardDefinition, CardDefinition, Cards)
RECORD_OF(BearCardDefinition, SpecialCardDefinition)
RECORD_OF(HoneyCardDefinition, SpecialCardDefinition)

CardDefinitionList::CardDefinitionList(const CardDefinitionList& other) : vector() {
  reserve(other.size());
  for (const auto& definition : other) push_back(definition ? definition->Clone() : nullptr);
}

std::vector<int> CardDefinition::GetBlockingMyselfCardIds() const {
  std::vector<int> ids;
  ids.reserve(BlockingMyselfCardIds.size() + SpecialCoveredIds.size());
  for (const auto* list : {&BlockingMyselfCardIds, &SpecialCoveredIds}) {
    for (const int id : *list) {
      if (!Contains(ids, id)) ids.push_back(id);
    }
  }
  return ids;
}

bool CardDeckCardDefinition::ContainsCard(int cardId) const {
  return std::ranges::any_of(Cards, [&](const auto& card) { return card->Id == cardId; });
}

std::shared_ptr<CardDefinition> CardDeckCardDefinition::CurrentCard() const {
  return nextCardIndex_ > 0 && nextCardIndex_ <= Cards.size() ? Cards[nextCardIndex_ - 1] : nullptr;
}

std::shared_ptr<CardDefinition> CardDeckCardDefinition::PopCard() {
  if (IsEmpty()) return nullptr;
  const auto card = Cards[nextCardIndex_++];
  if (currentDrawingOrder_ < 0) currentDrawingOrder_ = View.DrawingOrder;
  card->View = View;
  card->View.DrawingOrder = ++currentDrawingOrder_;
  return card;
}

void CardDeckCardDefinition::PushLastCard() {
  if (nextCardIndex_ > 0) --nextCardIndex_;
}

std::shared_ptr<CardDefinition> CardDeckCardDefinition::Clone() const {
  auto copy = std::make_shared<CardDeckCardDefinition>(*this);
  copy->IsFrontSideAlways = true;
  copy->nextCardIndex_ = 0;
  copy->currentDrawingOrder_ = -1;
  return copy;
}

}  // namespace Quorvel
