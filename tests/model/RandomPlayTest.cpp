#include <map>

#include "base/Files.h"
#include "model/cards/SpecialCards.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "tests/model/RandomBoard.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

namespace {

// --- What undo must bring back

struct CardState {
  std::string Always;  // whatever the card is
  std::string Face;    // once it has one: a dealt face stays dealt
};

std::string Describe(const ValueCardData& value) {
  return fmt::format("{} {}", NameOf(value.CardSuit), NameOf(value.CardNumber));
}

CardState Describe(const Card& card) {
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
  std::set<int> Playable;
  std::string Counts;

  explicit Snapshot(Game& game) {
    for (const Card* card : game.Board().Cards()) Cards[card->Id] = Describe(*card);
    for (const Card* card : game.Board().PlayableCards()) Playable.insert(card->Id);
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
    if (now.Playable != Playable) return "playable cards";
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
    if (top && !cards.empty() && random_.Next(6) > 0)
      return cards[static_cast<std::size_t>(random_.Next(static_cast<int>(cards.size())))]->Id;
    return game.Stock().IsEmpty() ? -1 : game.Stock().Top()->Id;
  }

  Random random_;
  TestGame test_;
  std::vector<std::pair<int, Snapshot>> history_;
};

}  // namespace

TEST(RandomPlay, UndoBringsEveryStepBack) {
  Complaints complaints;
  std::map<ResultKind, int> seen;
  for (std::uint64_t seed = 1; seed <= 400; ++seed) {
    const std::string difference = RandomPlay(seed).Run(seen);
    ASSERT_EQ(difference, "") << "seed " << seed;
  }
  // Boards this crowded can use up all red cards of the deck.
  std::erase_if(complaints.Lines,
                [](const auto& line) { return line.starts_with("no card is left with number none"); });
  for (const auto kind : {ResultKind::Bomb,
                          ResultKind::MagicDie,
                          ResultKind::StockModifier,
                          ResultKind::ClearCards,
                          ResultKind::Wind,
                          ResultKind::Seeds,
                          ResultKind::FlowerVase,
                          ResultKind::Gold,
                          ResultKind::DefreezeGroup,
                          ResultKind::CoupleCard,
                          ResultKind::Defreeze,
                          ResultKind::UpdateLockAndKey,
                          ResultKind::UpdateConstraintCard,
                          ResultKind::PlayConnectionChain,
                          ResultKind::CardDeckComplete,
                          ResultKind::MoveCard,
                          ResultKind::RemoveCard,
                          ResultKind::LevelEndgame,
                          ResultKind::ReverseBomb,
                          ResultKind::ReverseMagicDie,
                          ResultKind::ReverseStockModifier,
                          ResultKind::ReverseClearCards,
                          ResultKind::ReverseWind,
                          ResultKind::ReverseSeeds,
                          ResultKind::ReverseFlowerVase,
                          ResultKind::ReverseGold,
                          ResultKind::ReverseDefreezeGroup,
                          ResultKind::ReverseCoupleCard,
                          ResultKind::ReverseDefreeze,
                          ResultKind::ReverseUpdateLockAndKey,
                          ResultKind::ReverseUpdateConstraintCard,
                          ResultKind::ReverseConnectionChain,
                          ResultKind::ReverseCardDeckComplete,
                          ResultKind::ReverseMoveCard,
                          ResultKind::ReverseRemoveCard,
                          ResultKind::ReverseRewardCombo})
    EXPECT_GT(seen[kind], 0) << NameOf(kind);
}

TEST(RandomPlay, UndoBringsEveryStepOfEveryLevelBack) {
  const Complaints complaints;
  const auto text = Files::Read(LEVELS_FILE);
  ASSERT_TRUE(text);
  const auto levels = ValidationLevelsFile::Open(*text);
  ASSERT_TRUE(levels) << levels.error();
  std::map<ResultKind, int> seen;
  for (int position = 0; position < levels->Count(); ++position) {
    const auto level = levels->GetLevel(position);
    ASSERT_TRUE(level) << level.error();
    for (std::uint64_t seed = 1; seed <= 4; ++seed) {
      const std::string difference = RandomPlay(seed, level->get()).Run(seen);
      ASSERT_EQ(difference, "") << (*level)->Name << ", seed " << seed;
    }
  }
  EXPECT_GT(seen[ResultKind::ReverseMatchCard], 0);
}

// Documents can come from a download: a damaged one is refused, or can be played to its end.
TEST(RandomPlay, DamagedLevelsAreRefusedOrPlayable) {
  Complaints complaints;
  const Json values[] = {Json(),     Json(-1),         Json(0),           Json(3),
                         Json(500),  Json(2147483647), Json(1e300),       Json("x"),
                         Json(true), Json::MakeList(), Json::MakeObject()};
  int refused = 0, played = 0;
  for (std::uint64_t seed = 1; seed <= 3000; ++seed) {
    Random random(seed);
    Extension::SeedRandom(seed);
    GameDefinition definition;
    definition.Name = "pond";
    definition.Board = RandomBoard(random).Make(random.Next(2) == 0);
    Json document = ToJson(definition, SolitaireJsonSettings::Setting());
    for (int damage = random.Next(3); damage >= 0; --damage) {
      Json* const board = document.Find("Board");
      Json* at = board;
      while (at->Size() > 0 && (at == board || random.Next(4) > 0)) {
        const int place = random.Next(static_cast<int>(at->Size()));
        at = at->IsList() ? &at->Items()[place] : &at->Members()[place].Value;
      }
      // Mostly of the right kind: others are refused at once.
      *at = at->IsInt() && random.Next(4) > 0 ? Json(random.Next(-1, 12))
                                              : values[random.Next(std::size(values))];
    }
    const auto level = ReadLevel(document.Write());
    if (!level) {
      EXPECT_NE(level.error().find("pond"), std::string::npos) << level.error();
      ++refused;
      continue;
    }
    ++played;
    TestGame test((*level)->Board);
    Game& game = test.Start();
    for (int action = 0; action < 60 && game.State() != GameState::Won; ++action) {
      const auto& cards = random.Next(3) > 0 ? game.Board().Cards() : game.Stock().Cards();
      if (!cards.empty())
        game.HandleCard(cards[static_cast<std::size_t>(random.Next(static_cast<int>(cards.size())))]->Id);
      if (random.Next(5) == 0 && game.CanShowUndo()) game.Undo();
      if (random.Next(9) == 0) game.AddWildcard();
    }
  }
  EXPECT_GT(refused, 500);
  EXPECT_GT(played, 300);
  complaints.Take();  // a level can be read that no one would have drawn
}
