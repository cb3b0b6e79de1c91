#pragma once

#include "base/Random.h"
#include "model/cards/CardArena.h"
#include "model/cards/CardContainer.h"
#include "model/definitions/GameDefinition.h"
#include "model/results/GameResults.h"
#include "model/results/ResultQueue.h"
#include "model/Tuning.h"

namespace Quorvel {

class ArtSystem;
class Board;
class CardAssigner;
class Chest;
class Game;
class Score;
class Waste;

// The face-down pile the player draws from. Its cards get their faces when they are drawn.
class Stock final : public StackedCardContainer {
 public:
  static constexpr int CardIdOffset = 100000;

  // Stays empty without a definition.
  Stock(ResultQueueManager& queue, Game& game, CardAssigner& cardAssigner, CardArena& arena,
        const std::optional<StockDefinition>& definition, std::optional<int> stockCut,
        std::optional<int> minStockLeft, int fixedCount);
  void Init(Board& board, Waste& waste, Score& score, Chest& chest, ArtSystem& artSystem,
            const LevelTuning& levelTuning);

  int TotalCardCount = 0;   // held over the level
  int DrawnCardsCount = 0;  // draws so far

  void DrawCard(int missedCardPunishmentLevel);
  void DrawNewCards(bool isBonusDrawCard, bool fromAd);  // once the stock is empty
  // Entry 0 belongs to the card that is drawn first.
  void AssignFixedCards(const std::vector<std::optional<FixedCardValues>>& fixedValues);
  // One card of the level will be an arrow or a wand. Does nothing for fewer than 5 cards.
  void DefineForcedSpecialCardIndex(bool drawForcedArrow, bool drawForcedWand);

  // Both return their record for the caller to carry.
  std::shared_ptr<Result::AddComboCards> AddComboPlaceholderCards(int amount);
  std::shared_ptr<Result::AddComboCards> AddComboWildCards(int amount,
                                                           std::span<const std::optional<CardColor>> colors);
  Card* RemoveFromTop(bool canShow);  // for a destroyer; none from an empty stock
  void Special(SpecialCard& card, SpecialLocation location);
  void ReverseSpecial(const Result::Special& record);
  void RewardRemainingCards(bool showGold);

  void Undo(const BaseResult& record);
  static std::shared_ptr<Result::ReverseAddComboCards> GetReverseRewardCards(
      const Result::AddComboCards& record);

 private:
  using Change = std::pair<std::vector<PositionedCard>, std::vector<Card*>>;  // added, removed

  std::vector<Card*> AddPlaceholders(int amount);  // at the bottom, the first one is drawn first
  std::shared_ptr<Result::AddComboCards> AddComboCards(const std::vector<Card*>& cards);
  void PlantHelpingCard(const std::vector<Card*>& cards);
  std::optional<CardFeatures> ForcedFeature(int position) const;
  Card* Deal(Card& card, int position, const std::optional<FixedCardValues>& fixedValues,
             int punishmentLevel);
  Card* TakeValueFromTop();  // which returns to the undealt values
  Change ChangeBy(int amount);
  std::vector<Card*> TakeOut(const std::vector<PositionedCard>& added);
  Change Revert(const std::vector<PositionedCard>& added, const std::vector<Card*>& removed);
  void PlayModifier(StockModifierCard& card, SpecialLocation location);
  void PlayDie(MagicDieCard& card, SpecialLocation location);
  void ReportIfEmpty();

  ResultQueueManager& queue_;
  Game& game_;
  CardAssigner& cardAssigner_;
  CardArena& arena_;
  Board* board_ = nullptr;
  Waste* waste_ = nullptr;
  Score* score_ = nullptr;
  Chest* chest_ = nullptr;
  ArtSystem* artSystem_ = nullptr;
  std::vector<double> hitOnCardDraw_;

  int drawCardsCount_ = 0;  // refills
  int cardIdCounter_ = CardIdOffset;
  int lastDrawnHelpCardIndex_ = -1;
  std::optional<int> forcedSpecialCardIndex_;
  bool drawForcedArrow_ = false, drawForcedWand_ = false;
};

}  // namespace Quorvel
