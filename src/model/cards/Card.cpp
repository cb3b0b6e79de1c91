#include "model/cards/Card.h"

#include "base/Contains.h"
#include "core/Assert.h"
#include "model/cards/SpecialCards.h"

namespace Quorvel {
namespace {

using Curtain = CardDefinition::CurtainType;
using Chain = ValueCardDefinition::ChainType;

std::shared_ptr<LockConstraint> LockOfColor(Card* owner, CardColor color) {
  return std::make_shared<LockConstraint>(owner, ValueCardDataFilter(std::nullopt, std::nullopt, color));
}
// Any card, then one of the other colour.
std::shared_ptr<LockConstraint> LockOfTwoColors(Card* owner) {
  std::vector<ValueCardDataFilter> filters(2);
  filters[1].IsRandomColorFilter = true;
  return std::make_shared<LockConstraint>(owner, CompletionOrder::Sorted, std::move(filters));
}

std::shared_ptr<Constraint> MakeCurtain(Card* owner, Curtain curtain) {
  switch (curtain) {
    case Curtain::None:
      return nullptr;
    case Curtain::SingleAnyColor:
      return LockOfTwoColors(owner);
    case Curtain::SingleRedColor:
      return LockOfColor(owner, CardColor::Red);
    case Curtain::SingleBlackColor:
      return LockOfColor(owner, CardColor::Black);
    default: {
      const int suit = static_cast<int>(curtain) - static_cast<int>(Curtain::SuitClubs);
      return std::make_shared<LockConstraint>(owner, ValueCardDataFilter(static_cast<Suit>(suit)));
    }
  }
}

}  // namespace

Card::Card(CardKind kind, std::shared_ptr<CardDefinition> definition)
    : Kind(kind), BaseDefinition(std::move(definition)) {
  Assert::IsNotNull(BaseDefinition, "definition");
  if (!BaseDefinition) return;
  const CardDefinition& base = *BaseDefinition;
  IsFrontSideAlways = base.IsFrontSideAlways;
  IsOptional = base.IsOptional;
  IsMovingCard = base.IsMovingCard;
  Id = base.Id;
  BlockingMyselfCardIds = base.GetBlockingMyselfCardIds();
  IceId = base.IceId;
  IceGroupId = base.IceGroupId;
  IceStrength = base.IceStrength.value_or(base.IceId ? 1 : 0);
  CurrentMovingCardData = {base.MovingCardGgroupId, base.MovingCardDefaultIndex, base.markedCardDefinations};
  View = base.View;
  Constraint = MakeCurtain(this, base.Curtain);
}

bool Card::IsLuckyCard() const { return !IsFrontSideAlways && !Is<ValueCard>(*this); }

const CardDefinition* Card::CurrentMarkedCardDefinition() const {
  const auto& [group, index, marks] = CurrentMovingCardData;
  return index >= 0 && index < static_cast<int>(marks.size()) ? marks[index].get() : nullptr;
}
const CardDefinition* Card::PrevMarkedCardDefinition() const {
  const auto& [group, index, marks] = CurrentMovingCardData;
  if (marks.empty() || index < 0 || index > static_cast<int>(marks.size())) return nullptr;
  return index == 0 ? marks.back().get() : marks[index - 1].get();
}

bool Card::CanBePlayedWith(const Card& other) const {
  if (HasUncompletedConstraint() || other.HasUncompletedConstraint()) return GetPlayableConstraint(other);
  if (other.IceStrength >= 1 || other.FlameStrength() > 1) return false;
  if (const auto* wild = Cast<WildCard>(this)) return wild->IsPlayableWith(other);
  if (const auto* wild = Cast<WildCard>(&other)) return wild->IsPlayableWith(*this);
  const auto* value = Cast<ValueCard>(this);
  const auto* otherValue = Cast<ValueCard>(&other);
  if (value && otherValue) return value->IsPlayableWith(*otherValue);
  if (!Is<SpecialCard>(other)) return false;
  if (const auto* vase = Cast<VaseCard>(&other)) return vase->IsFull();
  return !Is<BearCard>(other) && !Is<HoneyCard>(other);
}

::Quorvel::Constraint* Card::GetPlayableConstraint(const Card& other) const {
  if (HasUncompletedConstraint() && Constraint->CanBePlayedWith(other)) return Constraint.get();
  if (other.HasUncompletedConstraint() && other.Constraint->CanBePlayedWith(*this))
    return other.Constraint.get();
  return nullptr;
}

ComboColor Card::GetComboColor() const {
  const auto of = [](CardColor color) {
    return color == CardColor::Black ? ComboColor::Black : ComboColor::Red;
  };
  if (const auto* value = Cast<ValueCard>(this)) return of(value->Color());
  if (const auto* wild = Cast<WildCard>(this)) {
    if (wild->IsGoldWildCard) return ComboColor::Wild;
    const auto suit = wild->Filter.SuitFilter;
    return of(suit ? ValueCardDataSuitExtensions::ToColor(*suit) : *wild->Filter.ColorFilter);
  }
  return ComboColor::Unassigned;
}

bool Card::IsValidMovingCard(const std::vector<Card*>& cards, int i) const {
  const CardDefinition& position = *CurrentMovingCardData.cardDefinations[i];
  const std::vector<int> covers = position.GetBlockingMyselfCardIds();
  return std::ranges::none_of(cards, [&](const Card* card) {
    const bool coversPosition = Contains(covers, card->Id);
    const bool burnsBelow = card->FlameStrength() > 1 && Contains(card->BlockingMyselfCardIds, position.Id);
    return coversPosition || burnsBelow;
  });
}

void Card::OnDraw(const std::vector<Card*>& cards) {
  auto& [group, index, positions] = CurrentMovingCardData;
  const int count = static_cast<int>(positions.size());
  for (int step = 1; step <= count; ++step) {
    const int next = (index + step) % count;
    if (!IsValidMovingCard(cards, next)) continue;
    index = next;
    BaseDefinition->CopyMovindDefinationValuesFrom(*positions[next]);
    return;
  }
}

void Card::UndoDraw(int movingCardIndex, const CardDefinition::ViewData& view) {
  CurrentMovingCardData.movingCardIndex = movingCardIndex;
  BaseDefinition->View = view;
}

void Card::GrowSeed(const SeedCard& seedCard) {
  auto seed = std::make_shared<SeedConstraint>(this, seedCard.Color);
  seed->Replaced = std::move(Constraint);
  Constraint = std::move(seed);
}
void Card::ClearSeedConstraint() {
  if (const auto seed = Cast<SeedConstraint>(Constraint)) Constraint = seed->Replaced;
}

UnassignedCard::UnassignedCard(std::shared_ptr<CardDefinition> definition)
    : Card(CardKind::Unassigned, std::move(definition)) {
  if (!Is<UnassignedCardDefinition>(BaseDefinition)) OriginalCardDefinition = BaseDefinition;
}

UnassignedCard::UnassignedCard(int id)
    : Card(CardKind::Unassigned, std::make_shared<UnassignedCardDefinition>()) {
  Id = BaseDefinition->Id = id;
}

DestroyerCard::DestroyerCard(CardKind kind, std::shared_ptr<CardDefinition> definition)
    : Card(kind, std::move(definition)) {
  if (const auto* destroyer = Cast<DestroyerCardDefinition>(BaseDefinition.get()))
    DestroyAmount = DefaultAmount = destroyer->DestroyAmount;
}

void DestroyerCard::ChangeValue() {
  LimitReached = --DestroyAmount < 1;
  if (LimitReached) DestroyAmount = DefaultAmount;
}
void DestroyerCard::UndoChangeValue() {
  DestroyAmount = DestroyAmount + 1 > DefaultAmount ? 1 : DestroyAmount + 1;
}

ValueCard::ValueCard(std::shared_ptr<ValueCardDefinition> definition)
    : ValueCard(CardKind::Value, std::move(definition)) {}

ValueCard::ValueCard(CardKind kind, std::shared_ptr<ValueCardDefinition> definition)
    : DestroyerCard(kind, definition) {
  if (!definition) return;
  const auto value = definition->FixedValues ? definition->FixedValues->AsValueCardData() : std::nullopt;
  Assert::IsNotNull(value, "FixedValues");
  ValueData = value.value_or(ValueCardData());
  MatchingRestrictions = definition->MatchingRestrictions;
  switch (definition->Chain) {
    case Chain::None:
      break;  // a curtain stays
    case Chain::SingleSameValue:
      Constraint = std::make_shared<ChainConstraint>(this, 1);
      break;
    case Chain::DoubleSameValue:
      Constraint = std::make_shared<ChainConstraint>(this, 2);
      break;
    case Chain::SingleSameColor:
      Constraint = LockOfColor(this, ValueData.CardColor());
      break;
    case Chain::SingleAnyColor:
      Constraint = LockOfTwoColors(this);
      break;
    case Chain::SingleRedColor:
      Constraint = LockOfColor(this, CardColor::Red);
      break;
    case Chain::SingleBlackColor:
      Constraint = LockOfColor(this, CardColor::Black);
      break;
  }
}

ValueCard::ValueCard(const Card& card, const ValueCardData& values)
    : DestroyerCard(CardKind::Value, card.BaseDefinition), ValueData(values) {}

ValueCard::ValueCard(const ValueCardData& values, MatchingRestriction restrictions)
    : DestroyerCard(CardKind::Value), ValueData(values), MatchingRestrictions(restrictions) {}

bool ValueCard::IsPlayableWith(const ValueCard& other) const {
  const ValueCardData value = CurrentValueData();
  const ValueCardData otherValue = other.CurrentValueData();
  if (const auto* swapping = Cast<SwappingValueCard>(&other); swapping && swapping->SuitOnly)
    return otherValue.CardSuit == ValueData.CardSuit;
  if (!ValueCardDataNumberExtensions::Matches(value.CardNumber, otherValue.CardNumber)) return false;

  const MatchingRestriction own = MatchingRestrictions, others = other.MatchingRestrictions;
  if (own == MatchingRestriction::None && others == MatchingRestriction::None) return true;
  if ((Has(own, MatchingRestriction::SameColor) || Has(others, MatchingRestriction::SameColor)) &&
      value.CardColor() != otherValue.CardColor())
    return false;
  if (own != MatchingRestriction::None && others != MatchingRestriction::None) return own == others;
  // Only one of them restricts: its red and black rules judge the opposite card.
  const MatchingRestriction rules = own != MatchingRestriction::None ? own : others;
  const CardColor judged = own != MatchingRestriction::None ? otherValue.CardColor() : value.CardColor();
  return (!Has(rules, MatchingRestriction::RedColor) || judged == CardColor::Red) &&
         (!Has(rules, MatchingRestriction::BlackColor) || judged == CardColor::Black);
}

void ValueCard::UpdateSeedConstraintFrom(const UnassignedCard& card) {
  const auto seed = Cast<SeedConstraint>(card.Constraint);
  Assert::IsNotNull(seed, "SeedConstraint");
  if (!seed) return;
  const auto copy = seed->CopyTo(this);
  copy->Replaced = std::move(Constraint);
  Constraint = copy;
}

SteppingValueCard::SteppingValueCard(std::shared_ptr<SteppingValueCardDefinition> definition)
    : ChangingValueCard(CardKind::Stepping, definition), currentValueData_(ValueData) {
  if (definition) StepDefinitions = definition->StepDefinitions;
}

int SteppingValueCard::Step(SteppingType type) const {
  const auto step = StepDefinitions.find(type);
  return step == StepDefinitions.end() ? 0 : step->second;
}
void SteppingValueCard::ChangeValue() {
  currentValueData_ = {
      ValueCardDataSuitExtensions::Increase(currentValueData_.CardSuit, Step(SteppingType::Suit)),
      ValueCardDataNumberExtensions::Increase(currentValueData_.CardNumber, Step(SteppingType::Number))};
}
void SteppingValueCard::UndoChangeValue() {
  currentValueData_ = {
      ValueCardDataSuitExtensions::Decrease(currentValueData_.CardSuit, Step(SteppingType::Suit)),
      ValueCardDataNumberExtensions::Decrease(currentValueData_.CardNumber, Step(SteppingType::Number))};
}

UpDownCard::UpDownCard(std::shared_ptr<UpDownValueCardDefination> definition)
    : ChangingValueCard(CardKind::UpDown, definition),
      changeType(definition ? definition->changeType : ChangeType::Up),
      currentValueData_(ValueData) {}

void UpDownCard::ChangeValue() { currentValueData_ = CardValueOnNextTurn().ValueData; }
void UpDownCard::UndoChangeValue() {
  currentValueData_.CardNumber = ValueCardDataNumberExtensions::Increase(
      currentValueData_.CardNumber, changeType == ChangeType::Up ? -1 : 1);
}
ValueCard& UpDownCard::CardValueOnNextTurn() {
  next_.ValueData = {currentValueData_.CardSuit,
                     ValueCardDataNumberExtensions::Increase(currentValueData_.CardNumber,
                                                             changeType == ChangeType::Up ? 1 : -1)};
  return next_;
}

SwappingValueCard::SwappingValueCard(std::shared_ptr<SwappingValueCardDefinition> definition)
    : ChangingValueCard(CardKind::Swapping, definition) {
  if (!definition) return;
  SuitOnly = definition->SuitOnly;
  Assert::IsNotNull(definition->OtherValueData, "OtherValueData");
  OtherValueData = definition->OtherValueData.value_or(ValueData);
}

void SwappingValueCard::ChangeValue() {
  if (!IsValueLocked) useOther_ = !useOther_;
}
ValueCard& SwappingValueCard::CardValueOnNextTurn() {
  const bool keeps = IsValueLocked || IceStrength > 0 || FlameStrength() > 0;
  next_.ValueData = useOther_ == keeps ? OtherValueData : ValueData;
  next_.MatchingRestrictions = MatchingRestrictions;
  return next_;
}

WildCard::WildCard(std::shared_ptr<WildCardDefinition> definition)
    : DestroyerCard(CardKind::Wild, definition) {
  if (!definition) return;
  Filter = definition->Filter.value_or(ValueCardDataFilter());
  HasGoldRim = definition->HasGoldRim;
  IsColoredWildCard = definition->IsColoredWildCard();
  IsSuitOnlyCard = definition->IsSuitOnlyCard();
  IsGoldWildCard = definition->IsGoldWildCard();
}

bool WildCard::IsPlayableWith(const Card& other) const {
  if (const auto* value = Cast<ValueCard>(&other)) return Filter.Check(*value);
  if (const auto* wild = Cast<WildCard>(&other)) {
    const bool colorMeetsSuit =
        (wild->IsColoredWildCard && IsSuitOnlyCard) || (wild->IsSuitOnlyCard && IsColoredWildCard);
    return colorMeetsSuit ? Filter.CheckColor(wild->Filter) : Filter.Check(wild->Filter);
  }
  if (const auto* vase = Cast<VaseCard>(&other)) return vase->IsFull();
  return Is<SpecialCard>(other);
}

}  // namespace Quorvel
