/*
 * Sets up a level, routes moves to its parts and ends the level. A card goes through HandleCard to
 * the board or the stock; the move reports the interaction and looks for a win, and an undo point
 * closes it. The parts report through one shared queue, which also feeds the undo queue when there
 * is a view. They refer to each other, so they are all made first and joined by Init afterwards.
 * Moves that reshuffle or bring in new cards clear the undo points, and once the state is Won
 * further moves are ignored.
 */
#include "model/Game.h"

#include "base/Clock.h"
#include "core/Assert.h"
#include "model/dealing/CardAssigner.h"
#include "model/Undo.h"

namespace Quorvel {
namespace {

// Halves go to the even neighbor, 2.5 to 2 and 3.5 to 4. The clamp keeps the value within int
// before the cast.
int RoundToEven(double value) { return static_cast<int>(std::nearbyint(std::clamp(value, -1e9, 1e9))); }

std::vector<std::optional<FixedCardValues>> FixedStockValues(const GameDefinition* definition) {
  if (!definition) return {};
  if (definition->StockCardsFixedValues) return *definition->StockCardsFixedValues;
  // The full list wins over the single first card. Without it the list still has one entry, and
  // its size is passed on to the stock.
  return {definition->FirstStockCardFixedValues};
}

// The plain one accepts every card: nothing better can be drawn.
bool HasTopGoldWildcard(const Waste& waste) {
  const auto* top = Cast<WildCard>(waste.Top());
  return top && top->IsGoldWildCard;
}

}  // namespace

Game::Game(GameParameters parameters)
    : ComboReward(std::move(parameters.comboReward)),
      LevelReward(std::move(parameters.levelReward)),
      CardDraw(std::move(parameters.cardDraw)),
      DistributedShards(parameters.distributedShards),
      ShardsPerDice(parameters.shardsPerDice),
      CurrentShards(parameters.currentShard),
      LocalMissionsCounter(std::make_shared<LevelEndgame::SingleGameMissionsCounter>()),
      arena_(std::make_shared<CardArena>()),
      constraints_(parameters.constraints),
      scoreBooster_(parameters.scoreBooster),
      scoreBoosterIndex_(parameters.scoreBoosterIndex),
      missCardPunishmentChances_(parameters.levelTuning.missedCardPunishmentChances),
      stockSameRejectionChance_(parameters.levelTuning.stockSameCardRejectChance),
      queue_(arena_) {
  Assert::IsNotNull(parameters.stockCardCountRandom, "stockCardCountRandom");
  const GameDefinition* definition = parameters.gameDefinition;
  cardAssigner_ = std::make_unique<CardAssigner>(*arena_, missCardPunishmentChances_,
                                                 stockSameRejectionChance_, constraints_);
  // The undo queue comes first: it sees every record before the view does. Without a screen nobody steps
  // back.
  const auto undoQueue = std::make_shared<ResultQueue>();
  if (parameters.viewQueue) {
    queue_.AddQueue(undoQueue);
    queue_.AddQueue(parameters.viewQueue);
  }

  const auto fixedStockValues = FixedStockValues(definition);
  board_ = std::make_unique<::Quorvel::Board>(queue_, *this, *cardAssigner_, *arena_, constraints_,
                                              definition ? definition->Board.get() : nullptr,
                                              parameters.actionCountToFlameMove);
  const auto stockDefinition = GetStockDefinition(
      definition, parameters.artParameter.ArtTuning.value_or(ArtTuning()),
      parameters.stockCardCountRandom ? *parameters.stockCardCountRandom : Random::Shared());
  stock_ = std::make_unique<::Quorvel::Stock>(queue_, *this, *cardAssigner_, *arena_, stockDefinition,
                                              parameters.stockCut, parameters.minStockLeft,
                                              static_cast<int>(fixedStockValues.size()));
  waste_ = std::make_unique<::Quorvel::Waste>(queue_, *cardAssigner_, *arena_);
  const auto scoreDefinition = GetScoreDefinition(definition);
  score_ = std::make_unique<::Quorvel::Score>(scoreDefinition ? &*scoreDefinition : nullptr);
  // Asks the game for the reward table and the booster index while it is being made; both are set
  // in the initializer list. It also queues a record, so the queues must be attached by now.
  combo_ = std::make_unique<::Quorvel::Combo>(queue_, *this, constraints_);
  chest_ = std::make_unique<::Quorvel::Chest>(queue_, scoreBooster_);
  shardBar_ = std::make_unique<::Quorvel::ShardBar>(queue_, *chest_, CurrentShards, ShardsPerDice, 1,
                                                    parameters.isBardGameActive);
  undo_ = std::make_unique<::Quorvel::Undo>(queue_, undoQueue, *this, *board_, *stock_, *combo_, *chest_,
                                            *shardBar_);

  ArtParameter& art = parameters.artParameter;
  // The delegates look up stock and board when called, not now, and hold this, so the game must
  // stay at its address.
  art.GetCurrentXDelegate = [this] { return static_cast<double>(stock_->DrawnCardsCount); };
  art.GetMaximumXDelegate = [this] { return static_cast<double>(stock_->TotalCardCount); };
  art.GetCurrentValueDelegate = [this] { return board_->BoardClearance(); };
  artSystem_ = std::make_unique<ArtSystem>(art);

  cardAssigner_->Init(board_.get(), stock_.get(), waste_.get(), artSystem_.get());
  stock_->Init(*board_, *waste_, *score_, *chest_, *artSystem_, parameters.levelTuning);
  // The callback borrows the local list of fixed values, so it may run during Init but must not be
  // kept for later.
  board_->Init(*stock_, *waste_, *combo_, *chest_, *shardBar_,
               [&] { stock_->AssignFixedCards(fixedStockValues); });
  combo_->Init(*stock_, *chest_);
  // Drawn straight from the stock: no missed match is checked and no combo reset, as there was no
  // move yet. Clearing the points then keeps the deal from being undone.
  if (!stock_->IsEmpty()) stock_->DrawCard(0);
  undo_->ClearUndoPoints();
}

Game::~Game() = default;

std::optional<StockDefinition> Game::GetStockDefinition(const GameDefinition* definition,
                                                        const ArtTuning& tuning, Random& random) {
  if (!definition || !definition->Board) return std::nullopt;
  int weight = 0;
  for (const auto& card : definition->Board->Cards) {
    const auto* modifier = Cast<StockModifierCardDefinition>(card.get());
    // A modifier weighs as much as the cards it brings plus itself: 29 plain cards and a +3 weigh
    // 29 + 4 = 33.
    weight += modifier ? modifier->StockChangeAmount + 1 : 1;
  }
  if (weight <= 0) return std::nullopt;
  const int count =
      random.Next(RoundToEven(tuning.STOCK_MIN * weight), RoundToEven(tuning.STOCK_MAX * weight));
  // A weight of 33 leaves 52 - 33 = 19, so the count lands in 10 to 19. From a weight of 42 on the
  // upper bound is 10 as well, and the stock gets exactly 10 cards.
  return StockDefinition{std::clamp(count, 10, std::max(10, 52 - weight))};
}

std::optional<ScoreDefinition> Game::GetScoreDefinition(const GameDefinition* definition) {
  if (!definition) return std::nullopt;
  int cards = 0;
  // All boards count here, while the stock size looks at the first one alone.
  for (const BoardDefinition* board = definition->Board.get(); board; board = board->NextBoard.get()) {
    cards += static_cast<int>(std::ranges::count_if(board->Cards, [](const auto& card) {
      return Is<UnassignedCardDefinition>(card) || Is<ValueCardDefinition>(card);
    }));
  }
  ScoreDefinition score{cards, 2 * cards};
  if (definition->TargetDouble && !definition->DoubleDict.empty()) {
    // A TargetDouble of 30 looks for percentile 70: of the entries 60 and 75 the second is nearer,
    // and its value becomes the three-star score. The one-star score stays the number of cards.
    const double target = std::clamp(100 - *definition->TargetDouble, 0.0, 100.0);
    double nearest = std::numeric_limits<double>::infinity();
    for (const auto& [percentile, value] : definition->DoubleDict) {
      if (std::abs(percentile - target) > nearest) continue;  // of equally near ones the last
      nearest = std::abs(percentile - target);
      score.ThreeStarScore = RoundToEven(value);
    }
  }
  return score;
}

// --- Play

void Game::HandleCard(int cardId) {
  if (state_ == GameState::Won) return;
  if (board_->HasCard(cardId)) {
    PlayBoardCard(cardId);
  } else if (stock_->HasCard(cardId)) {
    const bool mustPlay = !AllowDrawWhilePlayableExists && board_->HasPlayableMatch();
    if (HasTopGoldWildcard(*waste_) || mustPlay) {
      if (!HasTopGoldWildcard(*waste_)) LastInteractionAt = 0;
      auto record = std::make_shared<Result::DeclinedCardDraw>();
      record->CardId = cardId;
      queue_.Add(record);
      // A refused draw returns before the undo point is set, so it doesn't become a step of its
      // own.
      return;
    }
    DrawStockCard();
    ReportInteraction(false);
  }
  undo_->SetUndoPoint();
}

bool Game::PlayBoardCard(int cardId) {
  if (state_ == GameState::Won) return true;
  const Card* top = waste_->Top();
  const Card* card = board_->TryPlayCard(cardId);
  // A play changes the pile's top, also where a curtain or a lock has taken it.
  if (waste_->Top() != top) ReportInteraction(false);
  // Scores the combo as it stands after the play. A card still held by a constraint gives nothing.
  if (card && !card->HasUncompletedConstraint()) score_->IncreaseScore(combo_->CurrentScoreCombo());
  return CheckForWin();
}

bool Game::DrawStockCard() {
  if (state_ == GameState::Won) return true;
  const int longest = static_cast<int>(missCardPunishmentChances_.size());
  // With three chances, a missed match at level 0 draws at level 3, and the next draws come at 2,
  // 1 and 0. Another miss on the way down doesn't restart the count. CheckMissedMatches stands
  // first in the condition, so it runs on each draw whatever the level.
  if (board_->CheckMissedMatches() && missedCardPunishmentLevel_ == 0) {
    missedCardPunishmentLevel_ = longest;
  } else if (missedCardPunishmentLevel_ > 0) {
    --missedCardPunishmentLevel_;
  }
  stock_->DrawCard(missedCardPunishmentLevel_);
  // Taken between the draw and the value changes: UpdateBoard gets the cards that were playable
  // before them, not after.
  CardList playable = board_->PlayableCards();
  board_->TriggerValueChanges(nullptr, nullptr);
  board_->OnDrawNewStockCard();
  combo_->Reset();
  board_->UpdateBoard(std::move(playable), {}, true);
  return CheckForWin();
}

void Game::DrawNewCards(bool isBonusStockCardActive, bool fromAd) {
  if (state_ == GameState::Won) return;
  waste_->ClearBelowTop();
  cardAssigner_->BringBackPlayable();
  cardAssigner_->Shuffle();
  stock_->DrawNewCards(isBonusStockCardActive, fromAd);
  // Waste and deck have changed under the recorded steps, so those can't be taken back from here
  // on.
  undo_->ClearUndoPoints();
  ReportInteraction(true);
  CheckForWin();  // a card drawn onto an empty waste can clear the board
}

void Game::AddWildcard() {
  // Whether a gold wildcard already lies on top is not asked here; CanAddWildcard answers that for
  // the caller.
  if (Has(constraints_, GameConstraints::NoWildCard) || state_ == GameState::Won) return;
  ++LocalMissionsCounter->Wildcards;
  waste_->AddWildcard();
  undo_->ClearUndoPoints();
  ReportInteraction(false);
}

bool Game::CanAddWildcard() const { return !HasTopGoldWildcard(*waste_); }

void Game::ShowDeclinedWildcardDraw() { queue_.Add(std::make_shared<Result::DeclinedWildcardDraw>()); }

void Game::Undo() {
  if (Has(constraints_, GameConstraints::NoUndo) || state_ == GameState::Won) return;
  undo_->UndoLastSteps();
  // Only now all is back that covers those which always lie open.
  if (std::ranges::any_of(board_->Cards(), &Card::IsFrontSideAlways)) board_->RevealNonPlayableCards();
  ++LocalMissionsCounter->Undo;
  undo_->SetUndoPoint();
  ReportInteraction(false);
}

void Game::ClearUndoHistory() { undo_->ClearUndoPoints(); }
bool Game::CanShowUndo() const { return undo_->CanUndo(); }

void Game::ReportInteraction(bool justUsedMoreCards) {
  LastInteractionAt = Clock::UtcNow();
  // The time is set in any case; the board search below is spared when nobody reads the queue.
  if (!queue_.IsRead()) return;
  auto record = std::make_shared<Result::Interaction>();
  record->hasTopGoldWildcard = HasTopGoldWildcard(*waste_);
  record->justUsedMoreCards = justUsedMoreCards;
  record->hasPlayableCard = board_->HasPlayableMatch();
  record->isStockEmpty = stock_->IsEmpty();
  record->oneStepBeforeCombo = combo_->StepsTillCombo() == 1;
  record->isLevelWon = board_->AllRequiredCardsCleared();
  queue_.Add(record);
}

// --- The end

bool Game::CheckForWin() {
  // Several moves end in this check, so a level already won must not be paid out twice.
  if (state_ == GameState::Won) return true;
  if (!board_->AllRequiredCardsCleared()) return false;
  if (!board_->HasNextBoard()) return WinLevel();
  // A cleared board with another behind it returns false, as the level goes on. Waste and deck are
  // put in order before the next board is set up, and the change of boards can't be undone.
  waste_->ClearBelowTop();
  cardAssigner_->Shuffle();
  board_->InitNextBoard();
  undo_->ClearUndoPoints();
  return false;
}

bool Game::WinLevel() {
  state_ = GameState::Won;
  // Counted before the leftover cards are rewarded. The chest is read after that, so that whatever
  // they pay in is part of the record.
  const int cardsLeft = stock_->CardCount();
  stock_->RewardRemainingCards(!Has(constraints_, GameConstraints::NoGoldOnCards));
  auto noUndo = std::make_shared<Result::UndoNotAllowed>();
  noUndo->EndGame = true;
  queue_.Add(noUndo);

  auto record = std::make_shared<LevelEndgame>();
  record->State = LevelEndgame::EndgameState::Won;
  record->Score = score_->CurrentScore;
  record->Booster = scoreBooster_;
  record->ChestStars = chest_->Stars();
  record->ChestGold = chest_->TypedGold();
  record->Dice = chest_->Dice();
  record->CurrentShards = shardBar_->CurrentShards;
  record->RewardedCardsCount = cardsLeft;
  record->MissionsCounter = LocalMissionsCounter;
  record->LuckyDraws = artSystem_->LuckyDraws();
  queue_.Add(record);
  return true;
}

void Game::AbortLevel(bool hasAdditionalItems) {
  if (state_ == GameState::Won) return;
  auto record = std::make_shared<LevelEndgame>();
  record->State = CurrentStateOnClose(hasAdditionalItems);
  record->Booster = scoreBooster_;
  // Nothing is paid out: the winnings are an empty map, and the chest's content goes into the Lost
  // fields.
  record->ChestGold = std::make_shared<TypedGoldMap>();
  record->MissionsCounter = LocalMissionsCounter;
  record->LostScore = score_->CurrentScore;
  record->LostChestGold = chest_->TypedGold();
  record->LostChestStars = chest_->Stars();
  record->LostDice = chest_->Dice();
  record->LuckyDraws = artSystem_->LuckyDraws();
  state_ = GameState::Lost;
  queue_.Add(record);
}

LevelEndgame::EndgameState Game::CurrentStateOnClose(bool hasAdditionalItems) const {
  // Score and dice don't count: with those alone the level ends as Abort.
  const bool hasSomethingToLose = chest_->Gold() > 0 || chest_->Stars() > 0 || hasAdditionalItems;
  return hasSomethingToLose ? LevelEndgame::EndgameState::Lost : LevelEndgame::EndgameState::Abort;
}

// --- Special cards

void Game::PlaySpecials(const std::vector<SpecialCard*>& cards, SpecialLocation location) {
  for (SpecialCard* card : cards) PlaySpecial(card, location);
}

void Game::PlaySpecial(SpecialCard* card, SpecialLocation location) {
  Assert::IsNotNull(card, "specialCard");
  if (!card) return;
  if (Is<StockModifierCard>(card) || Is<MagicDieCard>(card)) {
    stock_->Special(*card, location);
  } else if (const auto* gold = Cast<GoldCard>(card)) {
    auto record = std::make_shared<Result::Gold>();
    record->AddGold = chest_->AddGold(ChestGoldType::GoldSpecial, gold->Amount);
    record->Location = location;
    record->SpecialCard = card;
    queue_.Add(record);
  } else {
    board_->Special(*card, location);
  }
}

void Game::Undo(const BaseResult& record) {
  if (const auto* special = Cast<Result::Special>(&record)) ReverseSpecial(*special);
}

void Game::ReverseSpecial(const Result::Special& record) {
  // A clear-cards card left its place with its first step: the later ones ran without it.
  const auto* step = Cast<Result::ClearCards>(&record);
  // Steps are reversed newest first, so Show comes last and the card is back in place once all of
  // them are undone. The HasCard checks keep it from being added twice.
  if (!step || step->CurrentState == ClearCardsCard::State::Show) {
    SpecialCard& card = *record.SpecialCard;
    if (record.Location == SpecialLocation::Waste) {
      if (!waste_->HasCard(card)) waste_->AddCardOnTop(card);
    } else if (!board_->HasCard(card)) {
      board_->AddReversedCard(card);
    }
  }
  if (Is<Result::MagicDie>(record) || Is<Result::StockModifier>(record)) {
    stock_->ReverseSpecial(record);
  } else if (Is<Result::Gold>(record)) {
    // Takes no gold back: PlaySpecial had the chest queue an AddGold record, and Chest::Undo
    // reverses that one.
    auto reverse = std::make_shared<Result::ReverseGold>();
    reverse->Location = record.Location;
    reverse->SpecialCard = record.SpecialCard;
    queue_.Add(reverse);
  } else {
    board_->ReverseSpecial(record);
  }
}

}  // namespace Quorvel
