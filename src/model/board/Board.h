#pragma once

#include <functional>
#include <unordered_set>

#include "model/cards/CardArena.h"
#include "model/cards/CardContainer.h"
#include "model/definitions/GameDefinition.h"
#include "model/results/GameResults.h"
#include "model/results/ResultQueue.h"

namespace Quorvel {

class CardAssigner;
class Chest;
class Combo;
class Game;
class ShardBar;
class Stock;
class Waste;

using CardList = std::vector<Card*>;
bool Contains(const CardList& cards, int cardId);

// The board cards of a level and everything that happens among them. Every operation changes the board at
// once and reports it. Queries return fresh lists, in board order unless they say otherwise; card objects are
// replaced when they are dealt, so a list from before a change is good for ids only.
class Board final : public CardContainer {
 public:
  static constexpr int ActionCountToFlameMoveDefaultValue = 3;

  Board(ResultQueueManager& queue, Game& game, CardAssigner& cardAssigner, CardArena& arena,
        GameConstraints constraints, const BoardDefinition* boardDefinition, int actionCountToFlameMove);
  // Lays the first board out. The stock's fixed cards are dealt after the board's numbered ones.
  void Init(Stock& stock, Waste& waste, Combo& combo, Chest& chest, ShardBar& shardBar,
            const std::function<void()>& assignFixedStockCards);
  void InitNextBoard();
  void AddBoosterCardsInternal(const CardDefinitionList& boosterCards, const std::vector<Booster>& boosters,
                               int orderId, int totalCount, WinStreakType streakType);
  CardArena& Arena() { return arena_; }

  // --- What can be played (BoardQueries.cpp)
  bool IsCardBlocked(const Card& card) const;
  bool IsCardBlockedByMovingCard(const Card& card) const;   // only a card's first cover counts here
  bool WasCardBlockedByMovingCard(const Card& card) const;  // at the moving card's previous position
  bool IsCardUnplayable(const Card& card) const;            // covered, or frozen with its group
  bool IsCardRestricted(const Card& card) const;
  bool IsBlockedFlower(const Card& card) const;  // no open vase takes it
  // Tied by a rope, unless its own constraint comes first. `playable`: the whole rope can go, from this end.
  bool IsInTheConnectionChain(const Card& card, bool& playable) const;
  bool GetConnectionChain(const Card& card, int& chainId) const;
  CardList Matches() const;  // what can be played onto the waste now
  bool HasPlayableMatch() const { return !Matches().empty(); }
  bool CheckMissedMatches();
  bool IsAnyMissedMatches() const { return !CurrentMissedCards.empty(); }
  bool IsThisCardMissedMatches(const Card& card) const;
  bool AllRequiredCardsCleared() const;
  bool IsFinished() const { return AllRequiredCardsCleared() && !HasNextBoard(); }
  bool HasNextBoard() const { return nextBoard_ != nullptr; }
  double BoardClearance() const;  // cleared share of all cards so far; no number before the first card

  const CardList& AllCards() const { return Cards(); }
  Card* FindCard(int cardId) const override {
    return static_cast<std::size_t>(cardId) < byId_.size() ? byId_[static_cast<std::size_t>(cardId)]
                                                           : nullptr;
  }
  CardList UnblockedCards() const;
  CardList PlayableCards() const { return Playable(); }
  CardList PlayableCardsAndFrontAlways() const;
  CardList PlayableCardsEvenIfConnected() const;  // without rope cards that cannot start a play
  CardList SamplerPlayableCards() const;          // and without blocked flowers
  // The same as they will look after the next action. Trial cards among them last until the next call.
  CardList ArtPlayableCards() const;
  CardList PlayableMovingCards() const;
  CardList PlayableValueCardsWithoutConstraints() const;
  CardList PlayableChangingValueCards() const;
  CardList PlayableValueCardsForSeeds() const;
  CardList PlayableDestroyCard() const;
  CardList PlayableFlamedCards() const;  // by id, without those behind a closed curtain

  std::vector<int> LastMissedCards, CurrentMissedCards;  // by the last draws

  // --- Playing (BoardPlay.cpp)
  // The played card; none when it was refused, or when the tap went to a special card or a constraint.
  Card* TryPlayCard(int cardId);

  // --- Settling (BoardUpdate.cpp)
  // Shows what became playable, plays free specials, keys, couples and hammers, until nothing changes.
  void UpdateBoard(CardList oldPlayableCards, std::vector<ClearCardsCard*> multiStepClearing,
                   bool handleBlockedCard);
  void ShowCards(const CardList& cards);
  void ShowCard(Card& card);
  static bool IsCardPartiallyUnassigned(const Card& card);
  void RevealNonPlayableCards();

  // --- Single cards and decks (BoardCards.cpp)
  Card* CreateCard(const std::shared_ptr<CardDefinition>& definition);
  Card* AddNewCard(const std::shared_ptr<CardDefinition>& definition);
  void AddCard(Card& card);
  void RemoveCardAndUpdateCardLists(Card& card);
  void RemoveCard(Card& card);  // and lets its deck deal the next one
  Card* AssignCard(Card& card);
  void AssignCards(const CardList& cards);
  void TryToPlayCardDeck(const Card& playedCard);
  Card* PlayCardDeckTopCard(CardDeckCard& cardDeck, bool overwriteHighlightable);
  CardDeckCard* GetCardDeckForCard(const Card& card) const;

  // --- Once for each action (BoardMechanics.cpp)
  void UpdateFlameCards(Card* playedCard);
  void OnDrawNewStockCard();
  void TriggerValueChanges(const CardList* previousChangingCards, const CardList* destroyers);

  // --- Special cards (BoardSpecials.cpp)
  void Special(SpecialCard& card, SpecialLocation location);

  // --- Undo (BoardUndo.cpp)
  void Undo(const BaseResult& record);
  void ReverseSpecial(const Result::Special& record);
  void AddReversedCard(Card& card);

 private:
  struct Rope {
    int Id;
    std::vector<int> Cards;
  };

  const CardList& Playable() const;
  bool CanBeginPlay(const Card& card) const;
  const Rope* FindRope(int cardId) const;
  static CardList Without(const CardList& cards, const CardList& others);  // by id
  template <class Test>
  static CardList Where(const CardList& cards, Test test) {
    CardList found;
    for (Card* card : cards) {
      if (test(*card)) found.push_back(card);
    }
    return found;
  }
  VaseCard* FindOpenVase(SeedColors color) const;
  void Register(Card& card, bool isHere);

  void AssignNumberedCards(const BoardDefinition& definition);
  void InitBoard(BoardDefinition& definition);
  void DealOpenCards();
  void DistributeGold();
  void DistributeShards();
  void TieRopes(const BoardDefinition& definition);
  void AddClouds(const BoardDefinition& definition);
  void CollectVaseBlockers();
  void GetCardsBlockingVases(const std::vector<int>& newCardIds);
  CardList ItemCarriers() const;

  void PlayOntoWaste(Card& card, const Card& top, const CardList& destroyers);
  void PlayIntoConstraint(Card& card, Constraint& constraint, const CardList& destroyers);
  void PlayRope(Card& card, const Rope& rope, const Card& top);
  void InnerMatchCard(Card& card, const Card& top, std::vector<Result::ChainMatch>* matches);

  struct Pass;
  CardList SpecialCandidates(const Pass& pass) const;
  std::vector<SpecialCard*> FireFreeSpecials(const CardList& candidates, Pass& pass);
  void PlaySpecials(const std::vector<SpecialCard*>& cards, Pass& pass);
  void TurnKey(KeyCard& key);
  std::vector<SpecialCard*> GetPlayableCoupleCards(const CardList& specialCards) const;
  void MeltIce(DefreezeCard& hammer, Pass& pass);
  bool MeltOneLayer(DefreezeCard& hammer, Pass& pass);

  void UpdateMovingCards();
  static std::shared_ptr<Result::ChangeValue> DescribeChange(const Card& card);

  void Bomb(BombCard& card, SpecialLocation location);
  void ClearCards(ClearCardsCard& card, SpecialLocation location);
  CardList ChooseForWand(ClearCardsCard& card, const CardList& candidates);
  void DefreezeGroup(DefreezeGroupCard& card, SpecialLocation location);
  void ShowWind(WindCard& card);
  void ShowSeeds(SeedCard& card);
  void ShowVase(VaseCard& card);
  CardList ClearableCards() const;
  CardList ChooseSeedTargets(const SeedCard& seedCard) const;
  std::unordered_set<int> Follow(CardList cards, bool whatGoesFirst) const;
  void PlayCouple(BearCard& card);
  std::vector<Result::RemovedCard> CreditRemovedCards(const CardList& cards);

  void CheckDeckCardsForUndo(const Card& card);
  void ReverseMatchCard(const Result::MatchCard& record);
  void ReverseUpdateConstraint(const Result::UpdateConstraint& record);
  void ReverseChangeValue(const Result::ChangeValue& record);
  void ReverseDefreeze(const Result::Defreeze& record);
  void ReverseConnectionChainPlayed(const Result::PlayConnectionChain& record);
  void ReverseUpdateFlameCards(const Result::UpdateFlameCards& record);
  void ReverseMoveCard(const Result::MoveCard& record);
  void ReverseSeeds(const Result::Seeds& record);
  CardList RestoreCards(const std::vector<Result::RemovedCard>& removed);

  ResultQueueManager& queue_;
  Game& game_;
  CardAssigner& cardAssigner_;
  CardArena& arena_;
  const GameConstraints constraints_;
  const int actionCountToFlameMove_;
  Stock* stock_ = nullptr;
  Waste* waste_ = nullptr;
  Combo* combo_ = nullptr;
  Chest* chest_ = nullptr;
  ShardBar* shardBar_ = nullptr;

  std::shared_ptr<BoardDefinition> baseBoard_;
  std::shared_ptr<BoardDefinition> nextBoard_;
  int currentBoardTotalCards_ = 0;  // ever added
  int currentBoardOffset_ = 0;      // above every id so far
  int movingCardCount_ = 0;         // on the board now
  int defreezeGroupCount_ = 0;      // on the board now
  int flameMoveCounter_ = 0;
  std::vector<Rope> connectedChains_;  // of all boards so far, in the order they were tied
  std::vector<Cloud> clouds_;
  std::vector<CardDeckCard*> cardDeckCards_;
  CardList byId_;  // the board's cards, each at the place of its id; none between them
  std::unordered_set<int> allVaseBlockers_;  // whatever covers a vase, directly or through other cards

  mutable CardList playable_;
  mutable bool isPlayableKnown_ = false;  // else the cards above are found anew
};

}  // namespace Quorvel
