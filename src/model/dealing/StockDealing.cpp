/*
 * Deals one stock card: AssignStockCard tries a special card, then a value fixed beforehand, then
 * a lucky pick, and last whatever NextCard gives. StockLuckPick weighs promised help, punishment
 * and the force type, and chooses between the playable and the non-playable picker. Those pickers
 * only read the origin and return a copy, so the value must still be taken out afterwards. An
 * empty pick is no failure but leaves the choice to NextCard.
 */
#include "core/Assert.h"
#include "model/board/Board.h"
#include "model/dealing/ArtSystem.h"
#include "model/dealing/CardAssigner.h"
#include "model/stock/Waste.h"

// What the stock turns up.
namespace Quorvel {

Card* CardAssigner::AssignStockCard(UnassignedCard* unassignedCard,
                                    const std::optional<FixedCardValues>& preassigned,
                                    int missedCardPunishmentLevel,
                                    std::optional<CardFeatures> forcedSpecialCards) {
  const int id = unassignedCard->Id;
  const bool barsArrows = Has(constraints_, GameConstraints::NoSuitArrowInStock);
  const bool barsWands = Has(constraints_, GameConstraints::NoMagicWandInStock);
  if (!barsArrows || !barsWands) {
    // A forced request replaces the lucky draw: the art system isn't asked, even when the request
    // yields no card.
    if (forcedSpecialCards) {
      if (Card* special = ForcedSpecialCard(id, *forcedSpecialCards)) return special;
    } else if (artSystem_->ShouldDrawSpecialCard()) {
      return GetRandomPlayableClearCardsCard(id);
    }
  }

  Values& origin = Origin();
  Assert::IsFalse(origin.empty(), "cardsOrigin.Any()");
  if (preassigned) return CreateFixedCard(*unassignedCard, *preassigned, origin);

  Pick pick = StockLuckPick(id, missedCardPunishmentLevel, origin);
  // The card's chance to cancel help ends with its deal, whatever came out. This has to stay after
  // StockLuckPick, which may call CancelHelp for the same id.
  removeForcedHelpingCardDict_.erase(id);
  const ValueCardData value = pick ? Take(*pick) : NextCard(origin, nullptr, std::nullopt);
  // Remembered so that GetRandomNonPlayableCardForStock doesn't soon bring the same value again.
  SaveLastDrawnCard(value);
  auto definition = std::make_shared<ValueCardDefinition>();
  definition->Id = id;
  definition->FixedValues = FixedCardValues(value);
  return arena_.Make<ValueCard>(std::move(definition));
}

CardAssigner::Pick CardAssigner::StockLuckPick(int cardId, int punishmentLevel, const Values& origin) {
  ArtForceType force = artSystem_->GetForceType();
  // Under this constraint, an empty waste overrides both a hindering force and the punishment, so
  // a playable value is tried for.
  if (Has(constraints_, GameConstraints::ForcePlayableCardWithGold) && !WasteTop()) {
    force = ArtForceType::Climb;
    punishmentLevel = 0;
  }
  // Promised help goes before punishment and force.
  if (forcedHelpingCardIds_.contains(cardId)) return GetRandomPlayableCardForStock(origin);
  if (punishmentLevel >= 1 && !missCardPunishmentChances_.empty()) {
    const int length = static_cast<int>(missCardPunishmentChances_.size());
    // The table is read from its end: with 4 entries, level 1 uses entry 3, level 3 uses entry 1,
    // and level 4 or more uses entry 0. The entry is the chance of a non-playable card.
    const int step = std::clamp(length - punishmentLevel, 0, length - 1);
    return Random::Shared().NextDouble() < missCardPunishmentChances_[static_cast<std::size_t>(step)]
               ? GetRandomNonPlayableCardForStock(origin)
               : GetRandomPlayableCardForStock(origin);
  }
  if (force == ArtForceType::Climb) {
    const Pick pick = GetRandomPlayableCardForStock(origin);
    // If nothing playable was found, NextCard decides and the promised help stays.
    if (pick) CancelHelp(cardId);
    return pick;
  }
  if (force == ArtForceType::Fall) {
    // The share of playable values is scaled by the art system's factor: 13 of 52 with a factor of
    // 0.5 gives 0.25 * 0.5 = 0.125.
    const double chance = GetChanceForPlayableCardForStock(origin) * artSystem_->ChangeFallToClimbChance();
    return gameModelRandom_.NextDouble() <= chance ? GetRandomPlayableCardForStock(origin)
                                                   : GetRandomNonPlayableCardForStock(origin);
  }
  return std::nullopt;
}

double CardAssigner::GetChanceForPlayableCardForStock(const Values& origin) {
  if (origin.empty()) return 0;
  const Receivers playable = PlayableCards();
  const auto hits =
      std::ranges::count_if(origin, [&](const auto& value) { return AnyAccepts(playable, value); });
  return static_cast<double>(hits) / static_cast<double>(origin.size());
}

CardAssigner::Pick CardAssigner::GetRandomPlayableCardForStock(const Values& origin) {
  Receivers playable = PlayableCards();
  if (Has(constraints_, GameConstraints::ForcePlayableCardWithGold)) {
    Receivers withGold;
    std::ranges::copy_if(playable, std::back_inserter(withGold),
                         [](const Card* card) { return card->DistributedGold > 0; });
    // Narrowed only if some playable card carries gold; an empty list would accept no value at
    // all.
    if (!withGold.empty()) playable = std::move(withGold);
  }
  // PickAny lets the nth fitting value replace the pick with a chance of 1 in n, so of three
  // fitting values each ends up chosen with 1 in 3.
  return PickAny(origin, [&](const auto& value) { return AnyAccepts(playable, value); });
}

CardAssigner::Pick CardAssigner::GetRandomNonPlayableCardForStock(const Values& origin) {
  const Receivers playable = PlayableCards();
  Values candidates;
  std::ranges::copy_if(origin, std::back_inserter(candidates), [&](const auto& value) {
    return !LastDrawnCardsHave(value) && !AnyAccepts(playable, value);
  });
  // Numbers that stand on the board are refused with a chance, so that the same number doesn't come on and
  // on.
  for (;;) {
    const Pick pick = PickAny(candidates, [](const auto&) { return true; });
    if (!pick) return std::nullopt;
    const auto sameNumber = static_cast<std::size_t>(std::ranges::count_if(playable, [&](const Card* card) {
      const auto* value = Cast<const ValueCard>(card);
      return value && value->Number() == pick->CardNumber;
    }));
    // The count of playable cards with this number is the index, and the last entry holds for
    // larger counts: with 3 entries, 5 such cards use entry 2.
    if (sameNumber == 0 || stockSameRejectionChance_.empty()) return pick;
    const double chance =
        stockSameRejectionChance_[std::min(sameNumber, stockSameRejectionChance_.size() - 1)];
    if (!(chance > Random::Shared().NextDouble())) return pick;
    // Dropping the whole number, the pick included, shrinks the list on each refusal, so the loop
    // ends. If all numbers are refused, the result is empty.
    std::erase_if(candidates, [&](const auto& value) { return value.CardNumber == pick->CardNumber; });
  }
}

Card* CardAssigner::CreateFixedCard(UnassignedCard& card, const FixedCardValues& preassigned,
                                    Values& origin) {
  // A fixed value is taken out of the origin, while a wild card leaves the origin as it is and
  // only carries the fixed suit and colour in its filter.
  if (preassigned.StockSpecial != StockSpecials::WildCard)
    return arena_.Make<ValueCard>(card, NextCard(origin, &preassigned, std::nullopt));
  auto definition = std::make_shared<WildCardDefinition>();
  definition->Id = card.Id;
  definition->IsFrontSideAlways = true;
  definition->Filter = ValueCardDataFilter(preassigned.Suit, std::nullopt, preassigned.Color);
  return arena_.Make<WildCard>(std::move(definition));
}

}  // namespace Quorvel
