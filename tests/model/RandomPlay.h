#pragma once

#include <map>

#include "model/cards/SpecialCards.h"
#include "tests/model/RandomBoard.h"

namespace Quorvel::Testing {

// What undo must bring back.
struct CardState {
  std::string Always;  // whatever the card is
  std::string Face;    // once it has one: a dealt face stays dealt
};

inline std::string Describe(const ValueCardData& value) {
  return fmt::format("{} {}", NameOf(value.CardSuit), NameOf(value.CardNumber));
}

inline CardState Describe(const Card& card) {
  CardState state;
  std::string& text = state.Always;
  text =
      fmt::format("ice {} flame {} gold {} shard {} at {},{} mark {}", card.IceStrength, card.FlameStrength(),
                  card.DistributedGold, card.DistributedShard, card.BaseDefinition->View.PosX,
                  card.BaseDefinition->View.PosY, card.CurrentMovingCardData.movingCardIndex);
  if (const auto* hammer = Cast<DefreezeCard>(&card))
    text += fmt::format(" strength {}", hammer->DefreezeIceStrength);
  if (const auto* vase = Cast<VaseCard>(&card)) text += fmt::format(" flowers {}", vase->FlowersFilled);
  if (const auto* deck = Cast<CardDeckCard>(&card))
    text += fmt::format(" left {}", deck->CardDefinition().RemainingCardsCount());
  if (const auto* clear = Cast<ClearCardsCard>(&card))
    text += fmt::format(" step {} cleared {}", static_cast<int>(clear->CurrentStep), clear->CardsCleared);
  if (Is<UnassignedCard>(card)) return state;
  if (const auto* value = Cast<ValueCard>(&card)) state.Face = Describe(value->CurrentValueData());
  if (const auto* destroyer = Cast<DestroyerCard>(&card))
    state.Face += fmt::format(" destroys in {}", destroyer->DestroyAmount);
  if (const auto* swapping = Cast<SwappingValueCard>(&card))
    state.Face += fmt::format(" locked {}", swapping->IsValueLocked);
  if (card.Constraint) {
    state.Face += fmt::format(" constraint {} {}/{}", static_cast<int>(card.Constraint->Kind),
                              card.Constraint->MatchesDone(), card.Constraint->MatchesRequired());
    if (const auto* lock = Cast<LockConstraint>(card.Constraint.get())) {
      std::multiset<std::string> open;  // an undone filter comes back at the front
      for (const auto* filter : lock->UncompletedFilters())
        open.insert(fmt::format("{}{}{}", filter->SuitFilter.has_value(),
                                filter->ColorFilter ? static_cast<int>(*filter->ColorFilter) : -1,
                                filter->IsRandomColorFilter));
      for (const auto& filter : open) state.Face += " " + filter;
    }
  }
  return state;
}

struct Snapshot {
  std::map<int, CardState> Cards;
  std::set<int> Playable, Free;  // free of all that ties cards to others, too
  std::string Counts;

  explicit Snapshot(Game& game) {
    for (const Card* card : game.Board().Cards()) Cards[card->Id] = Describe(*card);
    for (const Card* card : game.Board().PlayableCards()) Playable.insert(card->Id);
    for (const Card* card : game.Board().SamplerPlayableCards()) Free.insert(card->Id);
    for (const Card* card : game.Stock().Cards()) Counts += fmt::format("{} ", card->Id);
    Counts += "| ";
    for (const Card* card : game.Waste().Cards()) Counts += fmt::format("{} ", card->Id);
    const auto& missions = *game.LocalMissionsCounter;
    Counts += fmt::format(
        "| total {} drawn {} stars {} dice {} shards {} combo {} of {} score combo {} missions {} {} {} {}",
        game.Stock().TotalCardCount, game.Stock().DrawnCardsCount, game.Chest().Stars(), game.Chest().Dice(),
        game.ShardBar().CurrentShards, game.Combo().CurrentComboIndex(), game.Combo().CurrentComboLength(),
        game.Combo().CurrentScoreCombo(), missions.CardMatchedHearts, missions.CardMatchedUnspecified,
        missions.ComboStar, missions.ComboCard);
    for (const auto& [type, gold] : *game.Chest().TypedGold()) {
      if (gold != 0) Counts += fmt::format(" gold {} {}", static_cast<int>(type), gold);
    }
  }

  std::string DifferenceTo(const Snapshot& now) const {
    if (now.Counts != Counts) return "counts\n" + Counts + "\n" + now.Counts;
    if (now.Playable != Playable || now.Free != Free) return "playable cards";
    for (const auto& [id, state] : Cards) {
      const auto card = now.Cards.find(id);
      if (card == now.Cards.end()) return fmt::format("card {} is missing", id);
      const bool sameFace = state.Face.empty() || state.Face == card->second.Face;
      if (state.Always != card->second.Always || !sameFace)
        return fmt::format("card {}: {} {} became {} {}", id, state.Always, state.Face, card->second.Always,
                           card->second.Face);
    }
    return now.Cards.size() == Cards.size() ? "" : "there are more cards";
  }
};

// Plays by chance and takes it back.
class RandomPlay {
 public:
  // On a board of its own, or through a level that is shipped.
  explicit RandomPlay(std::uint64_t seed, const GameDefinition* level = nullptr)
      : random_(seed), test_(level ? level->Board : RandomBoard(random_).Make(random_.Next(2) == 0)) {
    Extension::SeedRandom(seed);
    if (level) test_.Definition = *level;
    test_.Parameters.levelTuning.missedCardPunishmentChances = {0.5, 0.3};
    test_.Parameters.levelTuning.hitOnCardDraw = {1, 0.5};
    test_.Parameters.artParameter.IsLowerBoundActive = test_.Parameters.artParameter.IsUpperBoundActive =
        true;
    test_.Parameters.scoreBooster = 2;
    test_.Parameters.distributedShards = 6;
    test_.Parameters.shardsPerDice = 5;
    test_.Parameters.currentShard = 3;
    test_.Parameters.levelReward = LevelReward{.wonNewComboSystem = 100};
    const int all = static_cast<int>(GameConstraints::ForcePlayableCardWithGold) * 2;
    test_.Parameters.constraints =
        static_cast<GameConstraints>(random_.Next(all) & ~static_cast<int>(GameConstraints::NoUndo));
    test_.Parameters.actionCountToFlameMove = random_.Next(1, 5);
    Game& game = test_.Start();
    if (random_.Next(2) == 0) game.Stock().DefineForcedSpecialCardIndex(true, random_.Next(2) == 0);
    if (random_.Next(3) == 0) {
      game.UseBoosters({Booster::Plus2, Booster::Wand, Booster::WildRed, Booster::Arrow, Booster::Wildcard},
                       static_cast<WinStreakType>(random_.Next(2)));
      test_.View->Clear();
    }
  }

  TestGame& Table() { return test_; }

  // Plays on, sometimes takes everything back, and returns what did not come back.
  std::string Run(std::map<ResultKind, int>& seen) {
    Game& game = *test_.Level;
    for (int action = 0; action < 300 && game.State() != GameState::Won; ++action) {
      const Snapshot before(game);
      const int tapped = ChooseTap();
      if (tapped < 0) {
        game.DrawNewCards(false, false);
        test_.View->Clear();
        history_.clear();
        continue;
      }
      game.HandleCard(tapped);
      bool hasStep = false, isNextBoard = false;
      for (const auto& record : test_.View->DequeueAll()) {
        ++seen[record->Kind];
        hasStep |= record->IsUndoable;
        isNextBoard |= Is<Result::InitBoard>(record);
      }
      if (isNextBoard) history_.clear();
      if (hasStep && !isNextBoard && game.State() != GameState::Won) history_.push_back({tapped, before});
      if (random_.Next(12) == 0 && game.State() != GameState::Won) {
        const std::string difference = TakeBack(random_.Next(1, 10), seen);
        if (!difference.empty()) return difference;
      }
    }
    return game.State() == GameState::Won ? "" : TakeBack(1000, seen);
  }

 private:
  std::string TakeBack(int steps, std::map<ResultKind, int>& seen) {
    Game& game = *test_.Level;
    for (; steps > 0 && !history_.empty(); --steps) {
      if (!game.CanShowUndo()) return "nothing to undo";
      game.Undo();
      std::string records;
      for (const auto& record : test_.View->DequeueAll())
        ++seen[record->Kind], records += fmt::format(" {}", NameOf(record->Kind));
      const std::string difference = history_.back().second.DifferenceTo(Snapshot(game));
      if (!difference.empty())
        return fmt::format("tap on {}: {}\nby{}", history_.back().first, difference, records);
      history_.pop_back();
    }
    return "";
  }

  // Mostly what can be played, sometimes anything, and else the stock; -1 when only new cards help.
  int ChooseTap() {
    Game& game = *test_.Level;
    const Card* top = game.Waste().Top();
    CardList cards = game.Board().SamplerPlayableCards();
    if (top)
      std::erase_if(cards, [&](const Card* card) {
        return !top->CanBePlayedWith(*card) || Is<BearCard>(card) || Is<HoneyCard>(card);
      });
    if (random_.Next(10) == 0) cards = game.Board().Cards();
    if (top && !cards.empty() && random_.Next(6) > 0) return Extension::RandomElement(cards, random_)->Id;
    return game.Stock().IsEmpty() ? -1 : game.Stock().Top()->Id;
  }

  Random random_;
  TestGame test_;
  std::vector<std::pair<int, Snapshot>> history_;
};

}  // namespace Quorvel::Testing
