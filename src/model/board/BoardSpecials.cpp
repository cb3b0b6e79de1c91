#include "base/Contains.h"
#include "core/Assert.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/board/Board.h"
#include "model/Game.h"

// What special cards do to the board. None of these removes the played card: whoever plays it does.
namespace Quorvel {

void Board::Special(SpecialCard& card, SpecialLocation location) {
  switch (card.Kind) {
    case CardKind::Bomb:
      return Bomb(static_cast<BombCard&>(card), location);
    case CardKind::ClearCards:
      return ClearCards(static_cast<ClearCardsCard&>(card), location);
    case CardKind::DefreezeGroup:
      return DefreezeGroup(static_cast<DefreezeGroupCard&>(card), location);
    case CardKind::Wind:
      return ShowWind(static_cast<WindCard&>(card));
    case CardKind::Seed:
      return ShowSeeds(static_cast<SeedCard&>(card));
    case CardKind::Vase:
      return ShowVase(static_cast<VaseCard&>(card));
    case CardKind::Bear:
      return PlayCouple(static_cast<BearCard&>(card));
    default:
      return;
  }
}

// --- Bombs, wands and arrows

// Whole ropes leave together, and flowers by being matched: no effect takes a part of them.
CardList Board::ClearableCards() const {
  CardList cards = PlayableValueCardsWithoutConstraints();
  std::erase_if(cards,
                [this](const Card* card) { return card->HasUncompletedConstraint() || FindRope(card->Id); });
  return cards;
}

std::vector<Result::RemovedCard> Board::CreditRemovedCards(const CardList& cards) {
  std::vector<Result::RemovedCard> removed;
  for (Card* card : cards) {
    removed.push_back({card, chest_->AddGold(ChestGoldType::Match, card->DistributedGold, true),
                       shardBar_->AddShard(card->DistributedShard, true)});
  }
  return removed;
}

void Board::Bomb(BombCard& card, SpecialLocation location) {
  const CardList hit = Extension::ToShuffledArray(Where(ClearableCards(), [&](const Card& other) {
    return BombCard::IsInsideRadius(other.CurrentView(), card.CurrentView());
  }));
  for (Card* other : hit) RemoveCard(*other);
  auto record = std::make_shared<Result::Bomb>();
  record->Location = location;
  record->SpecialCard = &card;
  record->RemovedCardsWithRewards = CreditRemovedCards(hit);
  queue_.Add(record);
  if (PlayableFlamedCards().size() == 1) UpdateFlameCards(nullptr);
}

// One step. The first one clears what it can; later ones let a wand take cards that became playable since, up
// to three in all. A step that clears nothing ends it.
void Board::ClearCards(ClearCardsCard& card, SpecialLocation location) {
  using State = ClearCardsCard::State;
  if (HasCard(card)) card.IsFromTheBoard = true;
  const CardList candidates = Where(ClearableCards(), [&](const Card& other) {
    if (const auto* wild = Cast<WildCard>(&other)) return card.Filter.CheckSuit(wild->Filter);
    return card.Filter.Check(static_cast<const ValueCard&>(other));
  });
  const State before = card.CurrentStep;
  CardList cleared;
  if (card.Type == ClearCardsType::MagicWand) {
    cleared = ChooseForWand(card, candidates);
  } else if (before == State::Show) {
    cleared = Extension::ToShuffledArray(candidates);
  }
  for (Card* other : cleared) {
    RemoveCard(*other);
    if (auto* swapping = Cast<SwappingValueCard>(other)) swapping->IsValueLocked = true;
  }
  State next = State::DissolveNext;
  if (cleared.empty() && before == State::DissolveNext) {
    next = State::Disappear;
    if (card.Type == ClearCardsType::MagicWand) card.HasBeenAlreadyDrawn = true;
  }
  auto record = std::make_shared<Result::ClearCards>();
  record->Location = location;
  record->SpecialCard = &card;
  record->CurrentState = before == State::Show ? State::Show : next;
  record->RemovedCardsWithRewards = CreditRemovedCards(cleared);
  record->Type = card.Type;
  record->SuitFilter = card.Filter.SuitFilter;
  record->NumberFilter = card.Filter.NumberFilter;
  record->ColorFilter = card.Filter.ColorFilter;
  queue_.Add(record);
  card.CurrentStep = before == State::Show ? State::DissolveNext : next;
  if (PlayableFlamedCards().size() == 1) UpdateFlameCards(nullptr);
}

// A wand that was played to its end and undone takes the same cards again, unless the board has changed.
CardList Board::ChooseForWand(ClearCardsCard& card, const CardList& candidates) {
  const auto left = static_cast<std::size_t>(std::max(0, card.CardsPerWand - card.CardsCleared));
  const bool isFirstStep = card.CurrentStep == ClearCardsCard::State::Show;
  if (card.HasBeenAlreadyDrawn && isFirstStep) {
    card.BoardChangedSinceUndo = !Without(card.PlayableCardsWhenDrawn, Playable()).empty();
    if (card.BoardChangedSinceUndo) card.CardsClearedList.clear();
  }
  if (isFirstStep && (!card.HasBeenAlreadyDrawn || card.BoardChangedSinceUndo))
    card.PlayableCardsWhenDrawn = PlayableCards();

  CardList chosen;
  if (card.HasBeenAlreadyDrawn && !card.BoardChangedSinceUndo) {
    const CardList open = ClearableCards();
    chosen = Where(card.CardsClearedList, [&](const Card& other) { return Contains(open, other.Id); });
    for (Card* other : candidates) {
      if (chosen.size() >= card.CardsPerWand) break;
      if (!Contains(chosen, other->Id)) chosen.push_back(other);
    }
  } else {
    chosen = Extension::ToShuffledArray(candidates);
  }
  if (chosen.size() > left) chosen.resize(left);
  for (Card* other : chosen) {
    if (!Contains(card.CardsClearedList, other->Id)) card.CardsClearedList.push_back(other);
  }
  card.CardsCleared += static_cast<int>(chosen.size());
  return chosen;
}

// --- Ice groups, wind and couples: the record tells it all, as leaving the board is what frees the others

void Board::DefreezeGroup(DefreezeGroupCard& card, SpecialLocation location) {
  auto record = std::make_shared<Result::DefreezeGroup>();
  record->Location = location;
  record->SpecialCard = &card;
  for (const Card* other : Cards()) {
    if (other->IceGroupId == card.DefreezeGroupIceId) record->DefrozenCardIds.push_back(other->Id);
  }
  queue_.Add(record);
}

void Board::ShowWind(WindCard& card) {
  auto record = std::make_shared<Result::Wind>();
  record->SpecialCard = &card;
  for (const Cloud& cloud : clouds_) {
    if (cloud.Definition.WindCardId == card.Id) record->CloudsIdsToHide.push_back(cloud.Id);
  }
  queue_.Add(record);
}

void Board::PlayCouple(BearCard& card) {
  auto record = std::make_shared<Result::CoupleCard>();
  record->SpecialCard = &card;
  record->HoneyCard = card.CoupleCardToPlayWith;
  queue_.Add(record);
}

void Board::ShowVase(VaseCard& card) {
  auto record = std::make_shared<Result::FlowerVase>();
  record->SpecialCard = &card;
  record->WasVaseCovered = card.WasVaseCovered;
  queue_.Add(record);
}

// --- Seeds

void Board::GetCardsBlockingVases(const std::vector<int>& newCardIds) {
  for (const int id : newCardIds) {
    if (!allVaseBlockers_.insert(id).second) continue;
    if (const Card* card = FindCard(id)) GetCardsBlockingVases(card->BlockingMyselfCardIds);
  }
}

namespace {

bool Covers(const Card& cover, const Card& card) {
  const auto isNamed = [&covers = card.BlockingMyselfCardIds](int id) { return Contains(covers, id); };
  return isNamed(cover.Id) ||
         (cover.IsMovingCard && std::ranges::any_of(cover.CurrentMovingCardData.cardDefinations,
                                                    [&](const auto& mark) { return isNamed(mark->Id); }));
}

// Neither goes without the other: hammers wait for all of their ice.
bool AreCoupled(const Card& card, const Card& other) {
  const auto* hammer = Cast<DefreezeCard>(&card);
  return (hammer && other.IceStrength > 0 && other.IceId == hammer->DefreezeIceId) ||
         (Is<BearCard>(card) && Is<HoneyCard>(other));
}

// Whether the first card must go, or be free, before the other one can leave the board.
bool GoesFirst(const Card& first, const Card& card) {
  if (Covers(first, card) || AreCoupled(first, card) || AreCoupled(card, first)) return true;
  const auto* key = Cast<KeyCard>(&first);
  const auto* lock = Cast<LockCard>(&card);
  const auto* group = Cast<DefreezeGroupCard>(&first);
  const auto* deck = Cast<CardDeckCard>(&card);
  return (key && lock && lock->GroupId == key->GroupId) ||
         (group && card.IceGroupId == group->DefreezeGroupIceId) ||
         (deck && deck->CardDefinition().ContainsCard(first.Id));
}

}  // namespace

// Ids of all that must go before one of these cards can, or else of all that must wait for one of them.
std::unordered_set<int> Board::Follow(CardList cards, bool whatGoesFirst) const {
  std::unordered_set<int> found;
  for (std::size_t i = 0; i < cards.size(); ++i) {
    const Card& card = *cards[i];
    const Rope* rope = FindRope(card.Id);  // leaves as a whole
    for (Card* other : Cards()) {
      const bool follows = (whatGoesFirst ? GoesFirst(*other, card) : GoesFirst(card, *other)) ||
                           (rope && Contains(rope->Cards, other->Id));
      if (follows && found.insert(other->Id).second) cards.push_back(other);
    }
  }
  return found;
}

CardList Board::ChooseSeedTargets(const SeedCard& seedCard) const {
  const CardList vases = Where(Cards(), [](const Card& card) { return Is<VaseCard>(card); });
  const CardList ownVases = Where(
      vases, [&](const Card& card) { return static_cast<const VaseCard&>(card).Color == seedCard.Color; });
  // A flower waits for an open vase: here it would hold the vase back for ever ...
  const auto nonVaseWindHammerBlocker = [&, blockers = Follow(ownVases, true)](const Card& card) {
    return !allVaseBlockers_.contains(card.Id) && !blockers.contains(card.Id);
  };
  // ... and there it would open only after the vase is full.
  const auto notBlockedByVaseOrCloud = [blocked = Follow(vases, false)](const Card& card) {
    return !blocked.contains(card.Id);
  };
  CardList chosen = Extension::ToShuffledList(Where(PlayableValueCardsForSeeds(), nonVaseWindHammerBlocker));
  // The cards it chose before an undo come first, in the same order.
  std::ranges::stable_sort(chosen, {}, [&](const Card* card) {
    return std::ranges::find(seedCard.ChosenSeededCards, card->Id, &Card::Id) -
           seedCard.ChosenSeededCards.begin();
  });
  const auto count = static_cast<std::size_t>(std::max(0, seedCard.SeedsCount));
  if (chosen.size() < count) {
    CardList more = Where(Cards(), [&](const Card& card) {
      const auto* closed = Cast<UnassignedCard>(&card);  // swapping cards are dealt without a seed
      if (closed && Is<SwappingValueCardDefinition>(closed->OriginalCardDefinition)) return false;
      bool ropeIsFree = false;
      return !Contains(chosen, card.Id) && !Is<SeedConstraint>(card.Constraint) &&
             (Is<UnassignedCard>(card) || Is<ValueCard>(card)) && !IsCardRestricted(card) &&
             card.FlameStrength() == 0 && (!IsInTheConnectionChain(card, ropeIsFree) || ropeIsFree) &&
             notBlockedByVaseOrCloud(card) && nonVaseWindHammerBlocker(card);
    });
    // First what the seed card alone covers, then what it does not cover, then the least covered.
    std::ranges::stable_sort(more, {}, [&](const Card* card) {
      const auto& covers = card->BlockingMyselfCardIds;
      if (!Contains(covers, seedCard.Id)) return std::ptrdiff_t(0);
      const auto open = std::ranges::count_if(covers, [this](int id) { return HasCard(id); });
      return open == 1 ? std::ptrdiff_t(-1) : static_cast<std::ptrdiff_t>(open);
    });
    chosen.insert(chosen.end(), more.begin(), more.end());
  }
  if (chosen.size() > count) chosen.resize(count);
  return chosen;
}

void Board::ShowSeeds(SeedCard& seedCard) {
  auto record = std::make_shared<Result::Seeds>();
  record->SpecialCard = &seedCard;
  record->SeedGrowCards = ChooseSeedTargets(seedCard);
  for (Card* card : record->SeedGrowCards) {
    card->GrowSeed(seedCard);
    seedCard.ChosenSeededCards.push_back(card);
  }
  // The rest goes straight into vases.
  for (int left = seedCard.SeedsCount - static_cast<int>(record->SeedGrowCards.size()); left > 0; --left) {
    VaseCard* vase = FindOpenVase(seedCard.Color);
    Assert::IsNotNull(vase, [&] { return fmt::format("no place for a seed of card {}", seedCard.Id); });
    if (!vase) break;
    ++vase->FlowersFilled;
    ++record->SeedsCountByDirectlyFilledVases[vase->Id];
    record->SeedsDirectlyFilledAtLast[vase->Id] = vase->IsFull();
    vase->WasVaseCovered = vase->IsFull() && std::ranges::any_of(vase->BlockingMyselfCardIds,
                                                                 [this](int id) { return HasCard(id); });
  }
  queue_.Add(record);
}

}  // namespace Quorvel
