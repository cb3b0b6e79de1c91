#include "model/cards/Constraint.h"

#include "core/Assert.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/cards/SpecialCards.h"

namespace Quorvel {

Constraint::Constraint(ConstraintKind kind, Card* owner) : Kind(kind), Owner(owner) {
  Assert::IsNotNull(owner, "owner");
}

MatchConstraint::MatchConstraint(ConstraintKind kind, Card* owner, int matchesRequired)
    : Constraint(kind, owner), matchesRequired_(matchesRequired) {
  Assert::IsTrue(matchesRequired > 0, "matchesRequired > 0");
}

bool MatchConstraint::HasCorrectOwnerType(const Card& owner) const { return Is<ValueCard>(owner); }

bool MatchConstraint::CanBePlayedWith(const Card& other) const {
  if (const auto* wild = Cast<WildCard>(&other)) return wild->IsPlayableWith(*Owner);
  const auto* value = Cast<ValueCard>(&other);
  if (!value) return false;
  if (const auto* owner = Cast<ValueCard>(Owner)) return value->IsPlayableWith(*owner);
  const auto* wildOwner = Cast<WildCard>(Owner);
  return wildOwner && wildOwner->IsSuitOnlyCard && wildOwner->IsPlayableWith(other);
}

void MatchConstraint::Play(Card& other) {
  Assert::IsTrue(std::ranges::none_of(matches_, [&](const Card* card) { return *card == other; }),
                 "already matched");
  Assert::IsTrue(CanBePlayedWith(other), "CanBePlayedWith(other)");
  Assert::IsFalse(IsCompleted(), "IsCompleted");
  matches_.push_back(&other);
}

void MatchConstraint::Undo(Card& other) {
  const auto match = std::ranges::find_if(matches_, [&](const Card* card) { return *card == other; });
  Assert::IsTrue(match != matches_.end(), "matches.Contains(other)");
  if (match != matches_.end()) matches_.erase(match);
}

ChainConstraint::ChainConstraint(Card* owner, int matchesRequired)
    : MatchConstraint(First, owner, matchesRequired) {
  Assert::IsTrue(owner && HasCorrectOwnerType(*owner), "HasCorrectOwnerType(owner)");
}

SeedConstraint::SeedConstraint(Card* owner, SeedColors color)
    : MatchConstraint(First, owner, 1), Color(color) {
  Assert::IsTrue(owner && HasCorrectOwnerType(*owner), "HasCorrectOwnerType(owner)");
}
std::shared_ptr<SeedConstraint> SeedConstraint::CopyTo(Card* valueCard) const {
  return std::make_shared<SeedConstraint>(valueCard, Color);
}
// Suit-only wildcards grow seeds too: the board offers them among its value cards.
bool SeedConstraint::HasCorrectOwnerType(const Card& owner) const {
  return Is<ValueCard>(owner) || Is<UnassignedCard>(owner) || Is<WildCard>(owner);
}

LockConstraint::LockConstraint(Card* owner, CompletionOrder completionOrder,
                               std::vector<ValueCardDataFilter> filters)
    : Constraint(First, owner), Order(completionOrder), filters_(std::move(filters)) {
  Assert::IsFalse(filters_.empty(), "filters");
  for (ValueCardDataFilter& filter : filters_) uncompletedFilters_.push_back(&filter);
}
LockConstraint::LockConstraint(Card* owner, const ValueCardDataFilter& filter)
    : LockConstraint(owner, CompletionOrder::Any, std::vector{filter}) {}

bool LockConstraint::IsOnlyRandomColorFilterLeft() const {
  return Order == CompletionOrder::Sorted && uncompletedFilters_.size() == 1 &&
         uncompletedFilters_.front()->IsRandomColorFilter;
}

bool LockConstraint::CanBePlayedWith(const Card& other) const {
  const auto any = [this](auto&& test) { return std::ranges::any_of(uncompletedFilters_, test); };
  if (const auto* wild = Cast<WildCard>(&other)) {  // in any order
    if (wild->IsGoldWildCard) return true;
    const bool wantsColor = any([](const auto* filter) { return filter->ColorFilter.has_value(); });
    const bool wantsSuit = any([](const auto* filter) { return filter->SuitFilter.has_value(); });
    const auto acceptsColor = [&] {
      return any([&](const auto* filter) { return filter->CheckColor(wild->Filter); });
    };
    if (wild->IsColoredWildCard) return (!wantsColor && !wantsSuit) || acceptsColor();
    if (wantsColor && !acceptsColor()) return false;
    return !wantsSuit || any([&](const auto* filter) { return filter->CheckSuit(wild->Filter); });
  }
  const auto* value = Cast<ValueCard>(&other);
  if (!value || uncompletedFilters_.empty()) return false;
  if (Order == CompletionOrder::Sorted) return uncompletedFilters_.front()->Check(*value);
  return any([&](const auto* filter) { return filter->Check(*value); });
}

void LockConstraint::Play(Card& other) {
  Assert::IsTrue(std::ranges::none_of(matches_, [&](const auto& match) { return *match.Other == other; }),
                 "already matched");
  Assert::IsTrue(CanBePlayedWith(other), "CanBePlayedWith(other)");
  Assert::IsFalse(IsCompleted(), "IsCompleted");
  const auto* value = Cast<ValueCard>(&other);
  const auto* wild = Cast<WildCard>(&other);
  const auto place = std::ranges::find_if(
      uncompletedFilters_, [&](const auto* filter) { return wild || (value && filter->Check(*value)); });
  Assert::IsTrue(place != uncompletedFilters_.end() &&
                     (Order == CompletionOrder::Any || place == uncompletedFilters_.begin()),
                 "no filter for this card");
  if (place == uncompletedFilters_.end()) return;
  ValueCardDataFilter* matched = *place;
  matches_.push_back({&other, matched, matched->ColorFilter});
  uncompletedFilters_.erase(place);
  if (!IsOnlyRandomColorFilterLeft()) return;

  const std::optional<CardColor> color = value ? value->Color() : wild->Filter.GetCardColor();
  // The opposite colour, or any.
  const bool takesRed = color ? *color == CardColor::Black : Extension::Rand().NextDouble() <= 0.5;
  uncompletedFilters_.front()->ColorFilter = matched->ColorFilter =
      takesRed ? CardColor::Red : CardColor::Black;
}

void LockConstraint::Undo(Card& other) {
  const auto match = std::ranges::find_if(matches_, [&](const auto& m) { return *m.Other == other; });
  Assert::IsTrue(match != matches_.end(), "matches.ContainsKey(other)");
  if (match == matches_.end()) return;
  ValueCardDataFilter* filter = match->Filter;
  if (IsOnlyRandomColorFilterLeft()) {
    filter->ColorFilter = match->ColorBefore;
    uncompletedFilters_.front()->ColorFilter = std::nullopt;
  }
  matches_.erase(match);
  uncompletedFilters_.insert(uncompletedFilters_.begin(), filter);
}

}  // namespace Quorvel
