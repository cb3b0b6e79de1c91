#include <map>

#include "model/cards/SpecialCards.h"
#include "tests/model/Play.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

namespace {

// --- Boards with every kind of card and constraint

class RandomBoard {
 public:
  explicit RandomBoard(Random& random) : random_(random) {}

  std::shared_ptr<BoardDefinition> Make(bool isLast) {
    AddPlainCards(8 + random_.Next(10));
    AddRope();
    AddLocks();
    AddSeeds();
    AddIce();
    AddWind();
    if (Chance(0.5)) AddMovingCard();
    if (Chance(0.6)) AddDeck();
    if (Chance(0.6)) Special<BearCardDefinition>(), Special<HoneyCardDefinition>();
    if (Chance(0.6)) Special<BombCardDefinition>();
    if (Chance(0.6)) Special<MagicDieCardDefinition>();
    if (Chance(0.6)) Special<GoldCardDefinition>().Amount = 5;
    if (Chance(0.6)) Special<StockModifierCardDefinition>().StockChangeAmount = Chance(0.5) ? 2 : -2;
    if (Chance(0.6)) Special<ClearCardsCardDefinition>();
    if (Chance(0.6)) Special<ClearCardsCardDefinition>().Type = ClearCardsType::SuitClearer;
    if (Chance(0.6)) {
      auto& lock = Special<ConstraintCardDefinition>();
      lock.Filters = {ValueCardDataFilter(std::nullopt, std::nullopt, CardColor::Red), ValueCardDataFilter()};
      if (Chance(0.5)) lock.CompletionOrder = CompletionOrder::Sorted;
    }
    CoverCards();
    if (!isLast) cards_.Board->NextBoard = RandomBoard(random_).Make(true);
    return cards_.Board;
  }

 private:
  bool Chance(double chance) { return random_.NextDouble() < chance; }
  template <class E>
  E Any(int count) {
    return static_cast<E>(random_.Next(count));
  }

  template <class T>
  T& Place() {
    T& card = cards_.Add<T>();
    card.View.PosX = random_.Next(6) * 0.5;
    card.View.PosY = random_.Next(6) * 0.5;
    if (Chance(0.2)) card.IsFrontSideAlways = true;
    if (Chance(0.05)) card.IsOptional = true;
    return card;
  }
  template <class T>
  T& Special() {
    T& card = Place<T>();
    if (Chance(0.2)) card.Curtain = static_cast<CardDefinition::CurtainType>(random_.Next(4, 11));
    return card;
  }

  void AddPlainCards(int count) {
    for (int i = 0; i < count; ++i) {
      switch (random_.Next(10)) {
        case 0: {
          auto& card = Place<SteppingValueCardDefinition>();
          card.StepDefinitions = {{SteppingType::Suit, 1}, {SteppingType::Number, 2}};
          break;
        }
        case 1:
          if (Chance(0.5)) {
            Place<SwappingValueCardDefinition>().SuitOnly = Chance(0.3);
          } else {
            auto& card = Place<SwappingValueCardDefinition>();
            card.FixedValues = FixedCardValues(ValueCardData(Any<Suit>(4), Any<Number>(13)));
            card.OtherFixedValues = FixedCardValues(ValueCardData(Any<Suit>(4), Any<Number>(13)));
          }
          break;
        case 2:
          Place<UpDownValueCardDefination>().changeType = Any<UpDownChangeType>(2);
          break;
        case 3: {
          auto& card = Place<WildCardDefinition>();
          if (Chance(0.3))
            card.Filter = ValueCardDataFilter(Any<Suit>(4));
          else if (Chance(0.3))
            card.Filter = ValueCardDataFilter(std::nullopt, std::nullopt, Any<CardColor>(2));
          else
            card.HasGoldRim = Chance(0.5);
          break;
        }
        default: {
          auto& card = Place<ValueCardDefinition>();
          if (Chance(0.2))
            card.DestroyAmount = 1 + random_.Next(3);
          else if (Chance(0.2))
            card.Chain = Any<ValueCardDefinition::ChainType>(7);
          else if (Chance(0.2))
            card.Curtain = static_cast<CardDefinition::CurtainType>(random_.Next(4, 11));
          else if (Chance(0.2))
            card.MatchingRestrictions =
                Chance(0.5) ? MatchingRestriction::RedColor : MatchingRestriction::SameColor;
          if (Chance(0.2)) card.FlameStrength = 1;
        }
      }
    }
  }
  void AddRope() {
    const int first = static_cast<int>(cards_.Board->Cards.size());
    for (int i = 0; i < 3; ++i) Place<ValueCardDefinition>();
    cards_.Board->ConnectedCardsChain.push_back({{first + 1, first, first + 2}, {1, 1}});
    tied_ = {first, first + 1, first + 2};
  }
  void AddLocks() {
    Special<LockCardDefinition>().GroupId = 1;
    Special<KeyCardDefinition>().GroupId = 1;
    Special<KeyCardDefinition>().GroupId = 1;
  }
  void AddSeeds() {
    Special<SeedCardDefinition>().SeedsCount = 2;
    Special<VaseCardDefinition>().FlowersCapacity = 1;
    Special<VaseCardDefinition>().FlowersCapacity = 1;
  }
  void AddIce() {
    for (int i = 0; i < 2; ++i) {
      auto& card = Place<ValueCardDefinition>();
      card.IceId = 3;
      card.IceStrength = 1 + i;
    }
    auto& iced = Place<UpDownValueCardDefination>();
    iced.IceId = 3;
    auto& hammer = Place<DefreezeCardDefinition>();
    hammer.DefreezeIceId = 3;
    hammer.DefreezeIceStrength = 4;
    Place<ValueCardDefinition>().IceGroupId = 8;
    Place<DefreezeGroupCardDefinition>().DefreezeGroupIceId = 8;
  }
  void AddWind() {
    const int wind = Place<WindCardDefinition>().Id;
    Place<ValueCardDefinition>().SpecialCoveredIds = {wind};
    cards_.Board->Clouds.push_back({wind, {}});
  }
  void AddMovingCard() {
    auto& card = Place<ValueCardDefinition>();
    card.IsMovingCard = true;
    for (int i = 0; i < 3; ++i) {
      auto mark = std::make_shared<ValueCardDefinition>();
      mark->Id = 1000 + i;
      mark->View.PosX = 10 + i;
      card.markedCardDefinations.push_back(mark);
      if (i > 0) Place<ValueCardDefinition>().BlockingMyselfCardIds = {mark->Id};
    }
  }
  void AddDeck() {
    auto& deck = Place<CardDeckCardDefinition>();
    deck.Cards.push_back(std::make_shared<ValueCardDefinition>());
    deck.Cards.push_back(std::make_shared<BombCardDefinition>());
    deck.Cards.push_back(std::make_shared<ValueCardDefinition>());
    if (Chance(0.5)) deck.Cards.push_back(std::make_shared<ClearCardsCardDefinition>());
    for (int i = 0; i < static_cast<int>(deck.Cards.size()); ++i) deck.Cards[i]->Id = 500 + i;
  }
  // Later cards lie on earlier ones.
  void CoverCards() {
    auto& cards = cards_.Board->Cards;
    const int count = static_cast<int>(cards.size());
    for (int i = 0; i < count; ++i) {
      if (!cards[i]->BlockingMyselfCardIds.empty() || cards[i]->IsMovingCard) continue;
      for (int k = random_.Next(3); k > 0 && i + 1 < count; --k) {
        const int cover = random_.Next(i + 1, count);
        if (!tied_.contains(i) || !tied_.contains(cover)) cards[i]->BlockingMyselfCardIds.push_back(cover);
      }
    }
  }

  Random& random_;
  BoardBuilder cards_;
  std::set<int> tied_;
};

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
  explicit RandomPlay(std::uint64_t seed)
      : random_(seed), test_(RandomBoard(random_).Make(random_.Next(2) == 0)) {
    Repeat(seed);
    test_.Parameters.levelTuning.missedCardPunishmentChances = {0.5, 0.3};
    test_.Parameters.levelTuning.hitOnCardDraw = {1, 0.5};
    test_.Parameters.artParameter.IsLowerBoundActive = test_.Parameters.artParameter.IsUpperBoundActive =
        true;
    test_.Parameters.scoreBooster = 2;
    test_.Parameters.distributedShards = 6;
    test_.Parameters.shardsPerDice = 5;
    test_.Parameters.currentShard = 3;
    test_.Parameters.levelReward = LevelReward{.wonNewComboSystem = 100};
    test_.Parameters.constraints = GameConstraints::ForcePlayableCardWithGold;
    test_.Start();
    if (random_.Next(3) == 0) {
      test_.Level->UseBoosters(
          {Booster::Plus2, Booster::Wand, Booster::WildRed, Booster::Arrow, Booster::Wildcard},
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
  const Complaints complaints;
  std::map<ResultKind, int> seen;
  for (std::uint64_t seed = 1; seed <= 400; ++seed) {
    const std::string difference = RandomPlay(seed).Run(seen);
    ASSERT_EQ(difference, "") << "seed " << seed;
  }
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
