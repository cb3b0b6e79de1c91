#include "analytics/records/GameRecords.h"
#include "analytics/records/MissionRecords.h"
#include "base/Clock.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "level/ComboViewStep.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/boardgame/DiceBoard.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/missions/MissionsSetting.h"
#include "meta/piggy/PiggyBank.h"
#include "meta/piggy/PiggyBankSetting.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "player/UserSettings.h"
#include "tests/kit/RunningBoardGame.h"
#include "tests/kit/RunningPass.h"
#include "tests/kit/Says.h"
#include "tests/level/LevelEndOnScreen.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

namespace {

// What a level brings beside its gold, and who counts it.
struct LevelGains : LevelEndOnScreen {
  void BuyCards() {
    for (int tap = 0; tap < 60 && !Rules().Stock().IsEmpty(); ++tap) {
      Tap(Stock().GetCard(Stock().CardIds().back())->Object());
      WaitForQuiet();
    }
    Wait(2);  // a tap before that is one for the pile
    TapHelp("drawNewCards/drawNewCardsButton");
  }
  // Of cards in a row: one brings a star, and another card or a wildcard, if it is longer.
  static void SetCombos(std::vector<float> fours, std::vector<float> fives) {
    for (auto& values : Lookups::Configuration()->core.config) {
      values.level.comboReward.probabilitiesByIndex4 = fours;
      values.level.comboReward.probabilitiesByIndex5 = fives;
    }
  }
};

}  // namespace

TEST_F(LevelGains, ADieIsHisAndTheShardsThatAreLeftCountForTheNextOne) {
  BeginBoardGame();
  const DiceBoard board = DiceBoard::Current();
  const int dice = Lookups::Wallet().CountOf(GoodTypes::Dice);
  constexpr int left = 3;
  board.State().ShardsAmount.SetValue(board.SubChapter()->shardsPerDice + left -
                                      board.SubChapter()->distributedShards);
  Win();
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Dice), dice + 1);
  EXPECT_EQ(board.State().ShardsAmount.Value(), left);
  WaitForPopup();
  EXPECT_EQ(Said(SpriteAsset::Dice), 1);
}

TEST_F(LevelGains, TheWindowSaysWhatEventsGetOfAWinAndMissWhenHeLeaves) {
  Lookups::Progress().SetOldLevelIndex(12);
  const auto configuration = Lookups::Configuration();
  const Json events = configuration->events;
  PiggyBankSetting& piggy = *Lookups::Progress().PiggyBank;
  BeginEvent<PiggyBank>(EventTypes::PiggyBank, piggy);
  BeginPass(*OfferPass(events));
  constexpr int score = 10;
  TournamentData& week = configuration->tournaments[TournamentTypes::UserWeeklyReachForTheStars];
  week = {
      .tournamentInfo = TournamentInfo{.type = TournamentTypes::UserWeeklyReachForTheStars, .tournament = 57},
      .scoreInfo = ScoreInfo{{{1, score}}},  // for one star
      .startTimestamp = Clock::UtcNow() - 3'600'000,
      .endTimestamp = Clock::UtcNow() + 3'600'000};
  TournamentsSetting& tournaments = *Lookups::Progress().Tournaments;
  tournaments.AssignTournament(tournaments.CurrentWeekly, week);

  SetCombos({1}, {});
  OpenRow({{Suit::Heart, 5}});
  const int inPiggy = piggy.CurrentAmountOfGold.Value();
  Play(0, 4);
  TapMenu("quit");
  for (const bool isWon : {false, true}) {
    SCOPED_TRACE(isWon);
    WaitForPopup();
    EXPECT_EQ(Says(*Popup(), Translate("endgame_won")), isWon);
    EXPECT_EQ(Says(*Popup(), Translate("endgame_lost")), !isWon);
    EXPECT_GT(Said(SpriteAsset::PiggyCoin), 0);
    EXPECT_EQ(piggy.CurrentAmountOfGold.Value(), inPiggy + (isWon ? Said(SpriteAsset::PiggyCoin) : 0));
    EXPECT_EQ(Said(SpriteAsset::StarScore), 1);
    EXPECT_EQ(Said(SpriteAsset::Microphone), score);
    EXPECT_GT(Said(SpriteAsset::Globe), 0) << "for the pass";
    if (isWon) break;
    TapPopup("lostButtonsGO/continueButton");
    Wait(1);
    Play(4, 5);
  }
}

TEST_F(LevelGains, TheFirstTryBringsMoreOrbsThanTheNext) {
  Lookups::Progress().SetOldLevelIndex(12);
  const auto pass = OfferPass(Lookups::Configuration()->events);
  BeginPass(*pass);
  for (const bool isFirst : {true, false}) {
    if (!isFirst) {
      QuitAfterOneCard();
      TapPopup("lostButtonsGO/exitButton");
      TapPopup("collectButtonsGO/collectButton");
      WaitUntil([] { return !Popup(); });
    }
    Win();
    WaitForPopup();
    EXPECT_EQ(Said(SpriteAsset::Globe), isFirst ? pass->firstTryMultiplier : pass->secondTryMultiplier);
    TapPopup("collectButtonsGO/collectButton");
    WaitUntil([] { return !Popup(); });
  }
}

TEST_F(LevelGains, EachBetSaysHowManyStarsAComboBringsAndHasItsOwnChancesOfMore) {
  SetCombos({1}, {});  // gold, for four cards
  for (auto& values : Lookups::Configuration()->core.config) {
    values.level.boostValues = {1, 2, 3};
    values.level.comboReward.probabilitiesByIndex4_boost2 = {0};
    values.level.comboReward.probabilitiesByIndex5_boost2 = {1};  // a card, for five
    values.level.comboReward.probabilitiesByIndex4_boost3 = {0};
    values.level.comboReward.probabilitiesByIndex5_boost3 = {0};  // a wildcard, for six
  }
  const auto level = WaitForLevels().GetLevel(12);
  for (const int bet : {1, 2, 3}) {
    Screen->StartLevel(level, {.levelIndex = 12, .boostValue = bet});
    WaitForQuiet();
    EXPECT_EQ(std::ssize(Screen->Object().AllBelow<ComboViewStep>()), 3 + bet);
    if (bet > 1) EXPECT_TRUE(Says(*Screen->Object().GetBelow<ComboViewNew>(), fmt::format("x{}", bet)));
  }
}

TEST_F(LevelGains, AWinIsOneMoreInHisStreak) {
  constexpr int wins = 2;
  BeginStreak(wins);
  OpenRow({{Suit::Heart, 1}});
  Play(0, 1);
  EXPECT_EQ(Lookups::Progress().WinStreak->CurrentWinStreak.Value(), wins + 1);
}

TEST_F(LevelGains, EachMissionOfTheDayCountsWhatIsItsOwn) {
  using enum MissionType;
  Lookups::Progress().SetOldLevelIndex(20);  // albums and their missions come later than the first levels
  AlbumSwitch::AdoptConfigured();
  AlbumSwitch::Begin();
  SetCombos({}, {1, 0});  // of five cards, then of six and six
  auto& missions = Lookups::Progress().Missions->ActiveMissions;
  for (const auto& [name, number] : Types::FindEnum(typeid(MissionType))->Members)
    missions[static_cast<int>(number)].MissionType.SetValue(static_cast<int>(number));
  const auto mission = [&](MissionType type) {
    return missions[static_cast<int>(type)].CurrentValue.Value();
  };
  struct Case {
    MissionType Mission, WithoutLosing;
    int Won, Lost;
  };
  std::vector<Case> cases{{WinLevel, WinLevelNoLoose, 1, 0},
                          {EarnStars, EarnStarsNoLoose, 3, 0},
                          {UseUndo, UseUndoNoLoose, 1, 0},
                          {UseDrawCard, UseDrawCardNoLoose, 0, 1},
                          {UseWildcard, UseWildcardNoLoose, 0, 1},
                          {MakeCombo, MakeComboNoLoose, 3, 0},
                          {PlayCard, PlayCardNoLoose, 17, 2},
                          {PlayCardSpadeSuit, PlayCardSpadeSuitNoLoose, 1, 1},
                          {PlayCardClubSuit, PlayCardClubSuitNoLoose, 2, 1},
                          {PlayCardDiamondSuit, PlayCardDiamondSuitNoLoose, 4, 0},
                          {PlayCardHeartSuit, PlayCardHeartSuitNoLoose, 10, 0}};
  const Cards cards{{Suit::Spade, 1}, {Suit::Club, 2}, {Suit::Diamond, 4}, {Suit::Heart, 10}};

  OpenRow(cards);
  Play(0, 1);
  TapHelp("undo/undoButton");
  Play(0, 16);
  const int before = Gold();
  Play(16, 17);
  cases.push_back({EarnGold, EarnGoldNoLoose, Gold() - before, 0});
  for (const Case& c : cases) EXPECT_EQ(mission(c.WithoutLosing), c.Won) << NameOf(c.WithoutLosing);
  for (const MissionType once : {WinLevelNoDrawCard, WinLevelAllStars, MakeComboCard})
    EXPECT_EQ(mission(once), 1) << NameOf(once);
  EXPECT_EQ(mission(MakeComboWildcard), 2);
  TapPopup("collectButtonsGO/collectButton");
  WaitUntil([] { return !Popup(); });

  OpenRow(cards);
  Play(0, 2);
  BuyCards();
  TapHelp("wildcard/addWildcardButton");
  const int left = Gold();
  TapMenu("quit");
  TapPopup("lostButtonsGO/exitButton");
  cases.back().Lost = Gold() - left;  // it consoles

  // Those that begin anew with a loss still count what was played in that level.
  for (const Case& c : cases) {
    EXPECT_EQ(mission(c.Mission), c.Won + c.Lost) << NameOf(c.Mission);
    EXPECT_EQ(mission(c.WithoutLosing), c.Lost) << NameOf(c.WithoutLosing);
  }
}

TEST_F(LevelGains, TheOperatorHearsWhatWasPlayedAndEarned) {
  const auto played = std::make_shared<AnalyticsMissionStatsLevelData>();
  const auto level = std::make_shared<AnalyticsLevelData>();
  Analytics().LevelMissionsStat.Subscribe(nullptr, "test",
                                          [played](const auto& data, const auto&) { *played = data; });
  Analytics().LevelWon.Subscribe(nullptr, "test", [level](const auto& data, const auto&) { *level = data; });
  Lookups::Progress().SetOldLevelIndex(20);  // wildcards are for sale there
  SetCombos({}, {1, 0});
  OpenRow({{Suit::Spade, 1}, {Suit::Club, 2}, {Suit::Diamond, 3}, {Suit::Heart, 4}});
  Play(0, 1);
  TapHelp("undo/undoButton");
  BuyCards();
  TapHelp("wildcard/addWildcardButton");
  Play(0, 9);
  const int before = Gold();
  Play(9, 10);
  WaitForPopup();
  const int stars = Said(SpriteAsset::StarScore);
  EXPECT_GT(stars, 0);
  Wait(1);
  TapPopup("collectButtonsGO/adButton");
  Ads.Rewarded().End(true);
  Wait(0.1);
  const int earned = Gold() - before;
  TapPopup("collectButtonsGO/collectButton");
  EXPECT_TRUE(played->IsWon().value_or(false));
  EXPECT_EQ(played->Undo(), 1);
  EXPECT_EQ(played->Plus5Cards(), 1);
  EXPECT_EQ(played->Wildcards(), 1);
  EXPECT_EQ(played->CardMatchedSpades(), 1);
  EXPECT_EQ(played->CardMatchedClubs(), 2);
  EXPECT_EQ(played->CardMatchedDiamond(), 3);
  EXPECT_EQ(played->CardMatchedHearts(), 4);
  EXPECT_EQ(played->CardMatchedTotal(), 10);
  EXPECT_EQ(played->EarnedCoins(), earned);
  EXPECT_EQ(played->EarnedStars(), stars);
  EXPECT_EQ(level->Stars(), stars);
}

TEST_F(LevelGains, EachQuestCountsWhatIsItsOwn) {
  using enum MicroEvent::Goal;
  SetCombos({1}, {});  // of four cards
  const auto configuration = Lookups::Configuration();
  constexpr int level = 20;
  Lookups::Progress().SetOldLevelIndex(level);
  for (ProgressMap::Path& path : configuration->progressMap.paths) path.hardLevels = {level};
  Json quests = Json::MakeList();
  for (const auto& [name, number] : Types::FindEnum(typeid(MicroEvent::Goal))->Members) {
    quests.Add(*Json::Parse(
        fmt::format(R"({{ "id": "{}", "numericId": {}, "goal": {{ "goal": "{}", "target": 100000 }} }})",
                    name, number + 1, name)));
  }
  configuration->microEvents = quests;
  configuration->PrepareData();
  MicroEventsManager& manager = MicroEventsManager::Instance();
  for (const auto& quest : manager.ItemsSource())
    manager.GetSetting(*quest).Activate(*quest, Placements::None, "Test");
  const auto progress = [&](MicroEvent::Goal goal) {
    return Lookups::Settings().MicroEvents->GetBy(static_cast<int>(goal) + 1, 0).ProgressToTarget.Value();
  };

  OpenRow({{Suit::Heart, 20}});
  BuyCards();
  TapHelp("wildcard/addWildcardButton");
  Play(0, 19);
  const int before = Gold();
  Play(19, 20);
  for (const auto& [goal, count] :
       std::initializer_list<std::pair<MicroEvent::Goal, int>>{{WinLevels, 1},
                                                               {WinLevelsWithoutLosing, 1},
                                                               {WinHardLevels, 1},
                                                               {WinHardLevelsWithoutLosing, 1},
                                                               {EarnGold, Gold() - before},
                                                               {EarnStars, 5},
                                                               {Earn3Stars, 1},
                                                               {Earn4Stars, 1},
                                                               {Earn5Stars, 1},
                                                               {CompleteCombos, 5},
                                                               {DrawCards, 1},
                                                               {PlayWildcards, 1}})
    EXPECT_EQ(progress(goal), count) << NameOf(goal);
}
