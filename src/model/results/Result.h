#pragma once

#include <memory>

#include "model/Cast.h"

// Every change of the level is reported as a small record. Undo hands records back to their owners; the level
// controller shows them in order. Records hold live cards, which may have moved on when a view plays them,
// and nobody writes into a queued record but for the members that say so.
namespace Quorvel {

class CardArena;

#define QUORVEL_RESULT_KINDS                                                                                 \
  InitBoard, RevealPlayables, InitShowCards, MissMatch, CardNotPlayable, ReassignCard, ShowCard,             \
      ReverseShowCard, MatchCard, ReverseMatchCard, UpdateConstraint, ReverseUpdateConstraint, ChangeValue,  \
      ReverseChangeValue, MoveCard, ReverseMoveCard, UpdateLockAndKey, ReverseUpdateLockAndKey,              \
      UpdateConstraintCard, ReverseUpdateConstraintCard, Defreeze, ReverseDefreeze, ShowClouds, ShowBooster, \
      ShowWildBoosterToStock, HideClouds, ShowConnectionChain, PlayConnectionChain, ReverseConnectionChain,  \
      ShowCardFromDeck, ReverseShowCardFromDeck, CardDeckComplete, ReverseCardDeckComplete,                  \
      UpdateFlameCards, ReverseUpdateFlameCards, InitStock, DrawNewCards, OutOfCards, AssignCard, DrawCard,  \
      RemoveCard, ReverseRemoveCard, ReverseDrawCard, AddComboCards, ReverseAddComboCards,                   \
      RewardRemainingCards, DrawWildcard, DestroyCards, InitCombo, IncreaseCombo, ResetCombo, RewardCombo,   \
      ReverseIncreaseCombo, ReverseResetCombo, ReverseRewardCombo, InitScore, IncreaseScore,                 \
      ReverseIncreaseScore, InitChest, AddGold, ReverseAddGold, AddScore, ReverseAddScore, AddDice,          \
      ReverseAddDice, InitShardBar, AddShard, ReverseAddShard, UndoAllowed, UndoNotAllowed, HideOffer,       \
      Interaction, DeclinedCardDraw, DeclinedWildcardDraw, LevelEndgame, Bomb, MagicDie, StockModifier,      \
      ClearCards, Wind, Seeds, FlowerVase, Gold, DefreezeGroup, CoupleCard, ReverseBomb, ReverseMagicDie,    \
      ReverseStockModifier, ReverseClearCards, ReverseWind, ReverseSeeds, ReverseFlowerVase, ReverseGold,    \
      ReverseDefreezeGroup, ReverseCoupleCard

// Families lie side by side, specials and their reverses too.
enum class ResultKind : std::uint8_t { QUORVEL_RESULT_KINDS };

namespace Result {

struct BaseResult {
  const ResultKind Kind;
  const bool IsUndoable;                   // Undo keeps such records
  std::shared_ptr<const CardArena> Arena;  // set when it is queued: keeps all cards it names

  virtual ~BaseResult() = default;

 protected:
  explicit BaseResult(ResultKind kind, bool isUndoable) : Kind(kind), IsUndoable(isUndoable) {}
};

// One family for each part of the screen that plays records.
template <ResultKind first, ResultKind last>
struct Family : BaseResult {
  static constexpr ResultKind First = first, Last = last;

 protected:
  using BaseResult::BaseResult;
};
struct BoardResult : Family<ResultKind::InitBoard, ResultKind::ReverseUpdateFlameCards> {
  using Family::Family;
};
struct StockResult : Family<ResultKind::InitStock, ResultKind::RewardRemainingCards> {
  using Family::Family;
};
struct WasteResult : Family<ResultKind::DrawWildcard, ResultKind::DestroyCards> {
  using Family::Family;
};
struct ComboResult : Family<ResultKind::InitCombo, ResultKind::ReverseRewardCombo> {
  using Family::Family;
};
struct ScoreResult : Family<ResultKind::InitScore, ResultKind::ReverseIncreaseScore> {
  using Family::Family;
};
struct ChestResult : Family<ResultKind::InitChest, ResultKind::ReverseAddDice> {
  using Family::Family;
};
struct ShardBarResult : Family<ResultKind::InitShardBar, ResultKind::ReverseAddShard> {
  using Family::Family;
};
struct UndoResult : Family<ResultKind::UndoAllowed, ResultKind::UndoNotAllowed> {
  using Family::Family;
};
struct GameResult : Family<ResultKind::HideOffer, ResultKind::ReverseCoupleCard> {
  using Family::Family;
};

enum class Undoable : bool { No, Yes };

template <class Base, ResultKind kind, Undoable undoable = Undoable::No>
struct Record : Base {
  static constexpr ResultKind First = kind, Last = kind;
  Record() : Base(kind, undoable == Undoable::Yes) {}
};

}  // namespace Result

using Result::BaseResult;
using ResultPointer = std::shared_ptr<BaseResult>;

}  // namespace Quorvel
