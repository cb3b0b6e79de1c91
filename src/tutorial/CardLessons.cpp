#include "tutorial/CardLessons.h"

#include "model/cards/SpecialCards.h"

namespace Quorvel {
namespace {

using Chain = ValueCardDefinition::ChainType;
using Curtain = CardDefinition::CurtainType;

const auto any = [](const auto&) { return true; };

template <class Kind, class Base>
const Kind* As(const Base* card) {
  if constexpr (std::same_as<Kind, Base>) {
    return card;
  } else {
    return Cast<const Kind>(card);
  }
}

// Whether the first board of a level has a card of that kind.
template <class Kind, class Test = decltype(any)>
bool Has(const BoardDefinition& board, Test test = any) {
  return std::ranges::any_of(board.Cards, [&](const auto& card) {
    const Kind* one = As<Kind, CardDefinition>(card.get());
    return one && test(*one);
  });
}

template <class Kind, class Test = decltype(any)>
CardList Choose(const CardList& cards, Test test = any) {
  CardList found;
  std::ranges::copy_if(cards, std::back_inserter(found), [&](const Card* card) {
    const Kind* one = As<Kind, Card>(card);
    return one && test(*one);
  });
  return found;
}

bool IsFiltered(const ValueCardDataFilter& filter) {
  return filter.SuitFilter || filter.NumberFilter || filter.ColorFilter;
}

int IceOf(const CardDefinition& card) { return card.IceStrength.value_or(card.IceId ? 1 : 0); }

bool HasRopes(const BoardDefinition& board) { return !board.ConnectedCardsChain.empty(); }
CardList Tied(const Board& board) {
  return Choose<Card>(board.AllCards(), [&](const Card& card) {
    bool isPlayable = false;
    return board.IsInTheConnectionChain(card, isPlayable);
  });
}

CardList Locked(const CardList& cards) {
  return Choose<Card>(cards, [](const Card& card) { return Is<LockConstraint>(card.Constraint); });
}

template <int matches>
CardList Roped(const Board& board) {
  return Choose<Card>(board.Matches(), [](const Card& card) {
    const auto* chain = Cast<const ChainConstraint>(std::as_const(card.Constraint).get());
    return chain && chain->MatchesRequired() == matches;
  });
}

template <Chain chain>
bool HasChain(const BoardDefinition& board) {
  return Has<ValueCardDefinition>(board, [](const auto& card) { return card.Chain == chain; });
}

const std::vector<CardLesson>& Lessons() {
  using enum CardFeatures;
  using enum CardLesson::Way;
  static const std::vector<CardLesson> lessons{
      {Add, 15,
       [](auto& board) {
         return Has<StockModifierCardDefinition>(board,
                                                 [](auto& card) { return card.StockChangeAmount > 0; });
       },
       [](auto& board) { return Choose<StockModifierCard>(board.AllCards()); }},
      {Bomb, 550, [](auto& board) { return Has<BombCardDefinition>(board); },
       [](auto& board) { return Choose<BombCard>(board.AllCards()); }},
      {Cloud, 650, [](auto& board) { return Has<WindCardDefinition>(board); },
       [](auto& board) { return Choose<WindCard>(board.AllCards()); }},
      {Color, 40,
       [](auto& board) {
         return Has<ValueCardDefinition>(
             board, [](auto& card) { return card.MatchingRestrictions != MatchingRestriction::None; });
       },
       [](auto& board) {
         return Choose<ValueCard>(board.Matches(), [](auto& card) {
           return card.MatchingRestrictions != MatchingRestriction::None;
         });
       },
       Guide},
      {Wildcard, 30,
       [](auto& board) { return Has<WildCardDefinition>(board, [](auto& card) { return !card.Filter; }); },
       [](auto& board) {
         return Choose<WildCard>(board.Matches(), [](auto& card) { return !IsFiltered(card.Filter); });
       },
       Guide},
      {WildcardColor, 50,
       [](auto& board) {
         return Has<WildCardDefinition>(board, [](auto& card) { return card.IsColoredWildCard(); });
       },
       [](auto& board) {
         return Choose<WildCard>(
             board.Matches(), [](auto& card) { return card.Filter.NumberFilter || card.Filter.ColorFilter; });
       },
       Guide},
      {Connected, 450, HasRopes, Tied},
      {Connected2, 1200, HasRopes, Tied},
      {Gold, 350, [](auto& board) { return Has<GoldCardDefinition>(board); },
       [](auto& board) { return Choose<GoldCard>(board.AllCards()); }},
      {Arrow, 230,
       [](auto& board) {
         return Has<ClearCardsCardDefinition>(board, [](auto& card) { return card.Filter.has_value(); });
       },
       [](auto& board) {
         return Choose<ClearCardsCard>(board.AllCards(), [](auto& card) { return IsFiltered(card.Filter); });
       }},
      {Wand, 90,
       [](auto& board) {
         return Has<ClearCardsCardDefinition>(board, [](auto& card) { return !card.Filter; });
       },
       [](auto& board) {
         return Choose<ClearCardsCard>(board.AllCards(), [](auto& card) { return !IsFiltered(card.Filter); });
       }},
      {Swap, 150, [](auto& board) { return Has<SwappingValueCardDefinition>(board); },
       [](auto& board) { return Choose<SwappingValueCard>(board.Matches()); }, Guide},
      {Rope, 60, HasChain<Chain::SingleSameValue>, Roped<1>, Guide},
      {Rope2, 190, HasChain<Chain::DoubleSameValue>, Roped<2>, Guide},
      {CardFeatures::Curtain, 10,
       [](auto& board) {
         return Has<CardDefinition>(board, [](auto& card) { return card.Curtain != Curtain::None; }) ||
                HasChain<Chain::SingleSameColor>(board) || HasChain<Chain::SingleAnyColor>(board) ||
                HasChain<Chain::SingleRedColor>(board) || HasChain<Chain::SingleBlackColor>(board);
       },
       [](auto& board) { return Locked(board.Matches()); }, Guide},
      {CurtainSuit, 270,
       [](auto& board) {
         return Has<CardDefinition>(board, [](auto& card) { return card.Curtain >= Curtain::SuitClubs; });
       },
       [](auto& board) { return Locked(board.AllCards()); }},
      {Curtain2Color, 750,
       [](auto& board) {
         return HasChain<Chain::SingleAnyColor>(board) || Has<CardDefinition>(board, [](auto& card) {
                  return card.Curtain == Curtain::SingleAnyColor;
                });
       },
       [](auto& board) { return Locked(board.Matches()); }},
      {Ice, 20,
       [](auto& board) { return Has<CardDefinition>(board, [](auto& card) { return IceOf(card) == 1; }); },
       [](auto& board) {
         const bool hasHammer = !Choose<DefreezeCard>(board.AllCards()).empty();
         const auto isThin = [&](auto& card) { return hasHammer && card.IceStrength == 1; };
         return Choose<Card>(board.UnblockedCards(), isThin);
       }},
      {ice2, 120,
       [](auto& board) { return Has<CardDefinition>(board, [](auto& card) { return IceOf(card) == 2; }); },
       [](auto& board) {
         return Choose<Card>(board.UnblockedCards(), [](auto& card) { return card.IceStrength == 2; });
       }},
      {SuitOnlyCard,
       {},
       [](auto& board) {
         return Has<WildCardDefinition>(board, [](auto& card) { return card.IsSuitOnlyCard(); });
       },
       [](auto& board) {
         return Choose<WildCard>(board.Matches(), [](auto& card) { return card.IsSuitOnlyCard; });
       },
       Guide},
      {UpDown, 1350, [](auto& board) { return Has<UpDownValueCardDefination>(board); },
       [](auto& board) { return Choose<UpDownCard>(board.PlayableCards()); }},
      {CardDeck,
       {},
       [](auto& board) { return Has<CardDeckCardDefinition>(board); },
       [](auto& board) {
         CardList dealt =
             Choose<Card>(board.Matches(), [&](auto& card) { return board.GetCardDeckForCard(card); });
         if (dealt.size() > 1) dealt.resize(1);
         return dealt;
       }},
      {CoupleCard,
       {},
       [](auto& board) { return Has<BearCardDefinition>(board) && Has<HoneyCardDefinition>(board); },
       [](auto& board) {
         CardList both = Choose<BearCard>(board.AllCards());
         std::ranges::copy(Choose<HoneyCard>(board.AllCards()), std::back_inserter(both));
         return both;
       }},
      {Flame,
       {},
       [](auto& board) {
         return Has<CardDefinition>(board, [](auto& card) { return card.FlameStrength.value_or(0) > 0; });
       },
       [](auto& board) { return board.PlayableFlamedCards(); }},
      {Moving,
       {},
       [](auto& board) { return Has<CardDefinition>(board, [](auto& card) { return card.IsMovingCard; }); },
       [](auto& board) {
         return Choose<Card>(board.PlayableCards(), [](auto& card) { return card.IsMovingCard; });
       }},
      {DestroyerCard,
       {},
       [](auto& board) {
         return Has<DestroyerCardDefinition>(board, [](auto& card) { return card.DestroyAmount > 0; });
       },
       [](auto& board) {
         return Choose<::Quorvel::DestroyerCard>(board.AllCards(),
                                                 [](auto& card) { return card.DestroyAmount > 0; });
       }},
  };
  return lessons;
}

}  // namespace

const CardLesson& CardLesson::Of(CardFeatures feature) {
  const auto lesson = std::ranges::find(Lessons(), feature, &CardLesson::Feature);
  if (lesson == Lessons().end())
    throw std::logic_error(fmt::format("CardLessons.cpp has no lesson for {}", NameOf(feature)));
  return *lesson;
}

}  // namespace Quorvel
