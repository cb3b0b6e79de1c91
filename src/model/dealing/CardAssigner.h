#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/Random.h"
#include "model/cards/CardArena.h"
#include "model/GameTypes.h"

namespace Quorvel {

class ArtSystem;
class Board;
class Stock;
class Waste;

// Decides the face of every card that the level leaves open, at the moment the face is needed. Deals from one
// deck of 52, so that values repeat as little as possible, and follows the draw luck: a helping deal tends to
// be playable, a hindering one tends not to be. Reports nothing: callers report the cards they get.
//
// One per level, used by the thread that plays it.
class CardAssigner {
 public:
  using Values = std::vector<ValueCardData>;

  // How long a chain of playable cards a deal may lengthen, by the cleared share of the board. One setting
  // for the whole process, written when a level starts; 0 switches it off.
  static inline std::atomic<float> BoardComboBaseStart = 0, BoardComboBaseClearanceScaler = 0;
  static inline std::atomic<int> BoardComboBaseInitialValue = 0;
  static inline std::atomic<float> BoardComboPlayableStart = 0, BoardComboPlayableClearanceScaler = 0;
  static inline std::atomic<int> BoardComboPlayableInitialValue = 0;
  static inline std::atomic<float> BoardComboNonPlayableStart = 0, BoardComboNonPlayableClearanceScaler = 0;
  static inline std::atomic<int> BoardComboNonPlayableInitialValue = 0;

  // The two tables belong to the level and must outlive the assigner.
  CardAssigner(CardArena& arena, std::span<const double> missCardPunishmentChances,
               std::span<const double> stockSameRejectionChance, GameConstraints constraints);
  CardAssigner(const CardAssigner&) = delete;
  void Init(Board* board, Stock* stock, Waste* waste, ArtSystem* artSystem);  // before the board deals

  // The card that takes the given one's place. Cards of a kind that is not dealt come back as they are.
  Card* AssignBoardCard(Card* card);
  // A value card or a special card. The punishment level is that of Game: 0 for none.
  Card* AssignStockCard(UnassignedCard* unassignedCard, const std::optional<FixedCardValues>& preassigned,
                        int missedCardPunishmentLevel, std::optional<CardFeatures> forcedSpecialCards);
  void ManuallyAssignedCard(const ValueCardData& value);  // fixed by the level

  // Value cards that go back under the deck, or leave it again.
  void Add(const ValueCard* card);
  void Remove(const ValueCard* card);
  void Shuffle();
  // Destroyed cards take their values along. When none is left that fits the board, those that did come back:
  // else no new cards could ever win the level.
  void BringBackPlayable();
  void UndoLastDrawnCardSave();

  // The card must be dealt a playable value, unless a card that can cancel this help was dealt one before.
  void AddForcedHelpingCardId(int helpingCardId);
  void AddRemoveForcedHelpingCardId(int removeForcedHelpingCardId, int helpingCardId);

  MagicDieRollResult GetRandomMagicDieRollResultForBoardByForceType(
      std::optional<MagicDieRollResult> rollResult);

  // Takes a value out of the source: one with the fixed parts if there is any, else one that lengthens a
  // chain (with a limit of at least 1), else the top one.
  ValueCardData NextCard(Values& source, const FixedCardValues* fixValues, std::optional<int> maxComboLength);
  void SaveLastDrawnCard(const ValueCardData& value) { lastDrawnCards_.push_back(value); }
  bool LastDrawnCardsHave(const ValueCardData& value) const;  // among the last MaxMemorizedDrawnCardsCount

 private:
  static constexpr int MaxMemorizedDrawnCardsCount = 3;
  using Receivers = std::vector<Card*>;
  using Pick = std::optional<ValueCardData>;

  // Whether the value could be played onto the card. Tested with one card that is used again and again.
  bool Accepts(const Card& receiver, const ValueCardData& value);
  bool AnyAccepts(const Receivers& receivers, const ValueCardData& value);
  const Card* WasteTop() const;
  Receivers PlayableCards() const;  // with the values they will show after the next action
  std::array<int, 4> CountPlayableBySuit() const;
  Suit RandomPlayableSuit(const std::vector<Suit>& suits) const;  // any of them if no card has one

  Values GetAdditionalPossibleCards() const;  // what may be dealt once the deck is empty
  Values& Origin();                           // the deck, or else those
  Pick GetComboValues(Values& origin, std::optional<bool> playableWithWaste, int minComboLength,
                      int maxComboLength);
  template <class F>
  Pick PickAny(const Values& values, F&& isFit);  // every fitting one is equally likely

  Card* CreateValueCard(UnassignedCard& card);
  Card* CreateClearCardsCard(ClearCardsCard& card);
  Card* CreateMagicDieCard(MagicDieCard& card);
  ValueCardDataFilter GetRandomClearCardFilterForBoardByForceType(const ValueCardDataFilter& old);
  ValueCardData GetValueDataToAssign(UnassignedCard& card);
  Pick GetPlayable(Values& origin, double clearance);
  Pick GetNonPlayable(Values& origin, double clearance);
  Pick GetRandomPlayableCardForBoard();
  Pick GetRandomNonPlayableCardForBoard();

  Card* ForcedSpecialCard(int id, CardFeatures request);
  Card* GetRandomPlayableClearCardsCard(int id);
  Card* GetRandomPlayableArrowCard(int id);
  Card* GetWandCard(int id);
  ValueCardDataFilter GetRandomClearCardFilter() const;
  Card* CreateFixedCard(UnassignedCard& card, const FixedCardValues& preassigned, Values& origin);
  Pick StockLuckPick(int cardId, int punishmentLevel, const Values& origin);
  double GetChanceForPlayableCardForStock(const Values& origin);
  Pick GetRandomPlayableCardForStock(const Values& origin);
  Pick GetRandomNonPlayableCardForStock(const Values& origin);

  // A playable deal to this card ends the help promised to another one.
  void CancelHelp(int cardId);
  ValueCardData Take(const ValueCardData& value);  // out of the deck
  void See(const ValueCardData& value) { seenCards_ |= std::uint64_t(1) << value.Index(); }
  bool WasSeen(const ValueCardData& value) const { return seenCards_ >> value.Index() & 1; }

  CardArena& arena_;
  std::span<const double> missCardPunishmentChances_, stockSameRejectionChance_;
  const GameConstraints constraints_;
  Board* board_ = nullptr;
  Stock* stock_ = nullptr;
  Waste* waste_ = nullptr;
  ArtSystem* artSystem_ = nullptr;

  Values cards_;                 // the deck; the end is the top
  Values additionalCards_;       // made anew for each deal without a deck
  std::uint64_t seenCards_ = 0;  // one bit for each value ever handed out, never cleared
  Values lastDrawnCards_;
  std::unordered_set<int> forcedHelpingCardIds_;
  std::unordered_map<int, int> removeForcedHelpingCardDict_;
  Random gameModelRandom_;
  ValueCard trial_{ValueCardData()};
};

template <class F>
CardAssigner::Pick CardAssigner::PickAny(const Values& values, F&& isFit) {
  Pick pick;
  int found = 0;
  for (const ValueCardData& value : values)
    if (isFit(value) && Random::Shared().Next(++found) == 0) pick = value;
  return pick;
}

}  // namespace Quorvel
