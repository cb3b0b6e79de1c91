/*
 * Settles open suits and die results from the cards playable at that moment and the force type of
 * the art system, and makes the new card in the arena. Board cards pass their own definition on to
 * the card that replaces them, while stock cards get a fresh one under the given id. The suit
 * choices all rest on CountPlayableBySuit. The art system and the stock are null at first, so Init
 * must come before any deal.
 */
#include "core/extension/GenericEnumerableExtension.h"
#include "model/dealing/ArtSystem.h"
#include "model/dealing/CardAssigner.h"
#include "model/stock/Stock.h"

// Special cards that get their suit or their result when they are dealt, and those that the stock turns up
// because the level forces or luck grants one.
namespace Quorvel {

// --- Board cards

Card* CardAssigner::CreateClearCardsCard(ClearCardsCard& card) {
  const auto definition = Cast<ClearCardsCardDefinition>(card.BaseDefinition);
  definition->Type = card.Type;
  definition->Filter = card.Filter;
  // Only a suit clearer without a suit is still open; the others keep the filter they came with.
  if (card.Type == ClearCardsType::SuitClearer && !card.Filter.SuitFilter)
    definition->Filter = GetRandomClearCardFilterForBoardByForceType(card.Filter);
  return arena_.Make<ClearCardsCard>(definition);
}

ValueCardDataFilter CardAssigner::GetRandomClearCardFilterForBoardByForceType(
    const ValueCardDataFilter& old) {
  // The number 2 only serves to ask for the colour of a suit. A red filter leaves Diamond and
  // Heart.
  std::vector<Suit> suits;
  for (const Suit suit : {Suit::Club, Suit::Diamond, Suit::Heart, Suit::Spade})
    if (!old.ColorFilter || ValueCardData(suit, Number::N2).CardColor() == *old.ColorFilter)
      suits.push_back(suit);
  const ArtForceType force = artSystem_->GetForceType();
  if (force == ArtForceType::None) return ValueCardDataFilter(RandomPlayableSuit(suits));
  const auto count = [counts = CountPlayableBySuit()](Suit suit) {
    return counts[static_cast<std::size_t>(suit)];
  };
  // On a tie the first suit in the order above wins. With counts of 2, 0, 2 and 1, Climb gives
  // Club and Fall gives Diamond, a suit that no playable card has.
  return ValueCardDataFilter(force == ArtForceType::Climb ? *std::ranges::max_element(suits, {}, count)
                                                          : *std::ranges::min_element(suits, {}, count));
}

std::array<int, 4> CardAssigner::CountPlayableBySuit() const {
  std::array<int, 4> counts{};
  for (const Card* card : PlayableCards())
    if (const auto* value = Cast<const ValueCard>(card)) ++counts[static_cast<std::size_t>(value->Suit())];
  return counts;
}

Suit CardAssigner::RandomPlayableSuit(const std::vector<Suit>& suits) const {
  const std::array<int, 4> counts = CountPlayableBySuit();
  std::vector<Suit> playable;
  std::ranges::copy_if(suits, std::back_inserter(playable),
                       [&](Suit suit) { return counts[static_cast<std::size_t>(suit)] > 0; });
  // With no playable suit among them, the choice falls back to the whole list, so it isn't made
  // from an empty one.
  return Extension::Random(playable.empty() ? suits : playable);
}

Card* CardAssigner::CreateMagicDieCard(MagicDieCard& card) {
  const auto definition = Cast<MagicDieCardDefinition>(card.BaseDefinition);
  // The result is kept in the definition, so a later call with the same definition finds it fixed
  // and doesn't roll again.
  definition->RollResult = GetRandomMagicDieRollResultForBoardByForceType(definition->RollResult);
  return arena_.Make<MagicDieCard>(definition);
}

MagicDieRollResult CardAssigner::GetRandomMagicDieRollResultForBoardByForceType(
    std::optional<MagicDieRollResult> rollResult) {
  if (rollResult) return *rollResult;
  using enum MagicDieRollResult;
  const ArtForceType force = artSystem_->GetForceType();
  // Gold is in the list whatever the force, so there is always something to choose. Fall with an
  // empty stock leaves nothing else.
  std::vector<MagicDieRollResult> results = {Gold};
  if (force != ArtForceType::Fall) results.insert(results.end(), {Plus1, Plus2, Plus3});
  if (force != ArtForceType::Climb && !stock_->IsEmpty()) results.push_back(Minus1);
  return Extension::Random(results);
}

// --- Stock cards

Card* CardAssigner::ForcedSpecialCard(int id, CardFeatures request) {
  const bool barsArrows = Has(constraints_, GameConstraints::NoSuitArrowInStock);
  if (request == CardFeatures::Wand) return GetRandomPlayableClearCardsCard(id);
  if (request == CardFeatures::Arrow && !barsArrows) return GetRandomPlayableArrowCard(id);
  // Null lets AssignStockCard go on to a value card.
  return nullptr;
}

Card* CardAssigner::GetRandomPlayableClearCardsCard(int id) {
  // Expects that at least one of the two kinds is allowed, which AssignStockCard checks first:
  // with both barred, this line would still give a wand.
  if (Has(constraints_, GameConstraints::NoSuitArrowInStock)) return GetWandCard(id);
  if (Has(constraints_, GameConstraints::NoMagicWandInStock)) return GetRandomPlayableArrowCard(id);
  return gameModelRandom_.NextDouble() > 0.5 ? GetRandomPlayableArrowCard(id) : GetWandCard(id);
}

Card* CardAssigner::GetRandomPlayableArrowCard(int id) {
  auto definition = std::make_shared<ClearCardsCardDefinition>();
  definition->Id = id;
  definition->Type = ClearCardsType::SuitClearer;
  definition->Filter = GetRandomClearCardFilter();
  return arena_.Make<ClearCardsCard>(std::move(definition));
}

Card* CardAssigner::GetWandCard(int id) {
  auto definition = std::make_shared<ClearCardsCardDefinition>();
  definition->Id = id;
  definition->Type = ClearCardsType::MagicWand;
  return arena_.Make<ClearCardsCard>(std::move(definition));
}

ValueCardDataFilter CardAssigner::GetRandomClearCardFilter() const {
  return ValueCardDataFilter(RandomPlayableSuit({Suit::Club, Suit::Diamond, Suit::Heart, Suit::Spade}));
}

}  // namespace Quorvel
