// A month of play on rules alone: with restarts, days away, an update of the program, days without servers
// and a clock that is set back.
#include "analytics/records/GameRecords.h"
#include "analytics/records/LiveEventRecords.h"
#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "base/Random.h"
#include "core/services/PreferenceStore.h"
#include "meta/events/WinStreak.h"
#include "meta/events/WinStreakSetting.h"
#include "meta/inbox/InboxHelper.h"
#include "meta/rewards/PopupChestReceivedGoods.h"
#include "player/UserConsumables.h"
#include "player/UserSettings.h"
#include "tests/kit/StoppedClock.h"
#include "tests/meta/events/EventDays.h"

using namespace Quorvel;

namespace {

struct Month : testing::Test, StoppedClock {
  enum class Servers { There, Gone };

  Month() : StoppedClock(EventDays::AtHome("2024-03-04 09:00:00")) {}  // a Monday

  void Visit(int levels, Servers servers = Servers::There) {
    GameServices game(folder_);
    if (servers == Servers::Gone) {
      for (const char* call : {"GetConfiguration", "SyncUser", "GetInbox"}) {
        Network::Current().Local().Disturb(
            call, [](WebAnswer answer, const auto& reply) { reply((answer.Status = 503, answer)); }, 1000);
      }
    }
    game.Start();
    game.Wait(1);
    if (!hasPlayed_) Lookups::Progress().SetOldLevelIndex(FirstLevel);
    Listen(game);
    if (hasPlayed_) EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), gold_) << "as it was left";
    gold_ = Lookups::Wallet().CountOf(GoodTypes::Gold);
    hasPlayed_ = true;

    ScreenObserver& screen = DataFramework::Instance()->ScreenObserver();
    screen.SetCurrentSceneName("Title");
    screen.SetCurrentSceneName("Menu");
    mostPopups_ = Settle(game);
    for (int level = 0; level < levels; ++level) {
      screen.SetCurrentSceneName("Game");
      Now += 4 * 60'000;
      const bool isWon = random_.Next(0, 10) < 7;
      UserProgress& progress = Lookups::Progress();
      UpdateWinStreak(isWon);
      if (isWon) {
        progress.SetOldLevelIndex(progress.OldLevelIndex() + 1);
        Lookups::Settings().Segmentation.CountWonLevel();
      }
      screen.SetCurrentSceneName("Menu");
      const auto state = isWon ? LevelEndgame::EndgameState::Won : LevelEndgame::EndgameState::Lost;
      DataFramework::Instance()->MainThreadDispatcher().StartRoutine(
          Once(ShowPopups({PopupGroup::AfterLevel, state})));
      const int popups = Settle(game);
      mostPopups_ = std::max(mostPopups_, popups);
      ++(popups > 2 ? busyLevels_ : calmLevels_);
      DataFramework::Instance()->InboxHelper().ReturnToMainMenuAfterGame();
      Settle(game);
    }
    EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), gold_) << "all of it was reported";
    if (servers == Servers::There && Lookups::Progress().LevelIndex() >= 8)
      EXPECT_TRUE(IsEventActive(*Lookups::Progress().WinStreak)) << "one or the other runs all week";
    const WinStreakSetting& streak = *Lookups::Progress().WinStreak;
    Streak = {streak.Id.Value(), streak.CurrentWinStreak.Value()};
    if (std::exchange(IsUpdated, false))
      Service<IPreferenceStore>::Get()->SetString("gameVersion", "the last one");
    game.Wait(1);
    game.World.Quit();
  }

  void NewPlayer() {
    folder_ = GameServices::NewFolder();
    hasPlayed_ = false;
  }

  Complaints Log;
  int FirstLevel = 0;
  bool IsUpdated = false;              // the next visit is that of another version
  std::pair<std::string, int> Streak;  // at the end of the last visit
  // What was paid, by its reason, and how often.
  std::map<std::string, int> Paid;
  std::map<std::string, int> Events;
  std::map<std::string, int> Popups;
  int busyLevels_ = 0, calmLevels_ = 0;
  int mostPopups_ = 0;  // at one moment of the last visit

 private:
  static Routine Once(CommandDelegate command) { co_yield command; }

  void Listen(GameServices& game) {
    game.Analytics().ItemReceived.Subscribe(nullptr, "ledger", [this](auto& record, const auto&) {
      ++Paid[*record.Reason()];
      const auto amount = [&](const char* key) {
        return record.template GetValueOrDefault<std::int32_t>(key).value_or(0);
      };
      gold_ += amount("itemReceived.goldCredit") - amount("itemReceived.goldDebit");
    });
    game.Analytics().QuorvelEventProgression.Subscribe(
        nullptr, "events", [this](auto& record, const auto&) { ++Events[*record.Reason()]; });
  }
  // Closes what comes until nothing does any more; how many there were.
  int Settle(GameServices& game) {
    int count = 0, frames = 0;
    std::pair<PopupBase*, int> last;
    for (int quiet = 0; quiet < 45; ++quiet) {
      game.Step(1);
      PopupBase* popup = PopupManager::Instance().GetCurrentPopup();
      if (!popup && !PopupManager::Instance().IsShowPending()) continue;
      quiet = 0;
      if (++frames > 60 * 60)
        throw std::runtime_error(fmt::format("no end of {}", popup ? popup->Class().Name : "a popup"));
      if (!popup) continue;
      if (const std::pair now(popup, popup->ShowNumber()); std::exchange(last, now) != now) {
        ++Popups[std::string(popup->Class().Name)];
        ++count;
      }
      if (auto* chest = dynamic_cast<PopupChestReceivedGoods*>(popup)) chest->OnCollectButtonClicked();
      popup->OnCloseButtonClicked();
    }
    return count;
  }

  std::filesystem::path folder_ = GameServices::NewFolder();
  Random random_{20240304};
  int gold_ = 0;
  bool hasPlayed_ = false;
};

}  // namespace

TEST_F(Month, PaysEverythingOnceAndLosesNoEvent) {
  int days = 0;
  for (int day = 0; day < 30; ++day) {
    const std::int64_t morning = Now;
    if (day % 8 == 5) {  // a day away
      Now = morning + Day;
      continue;
    }
    ++days;
    Visit(day == 0 ? 8 : 4);
    Now += 6 * Hour;
    if (day == 12) {  // an update of the program, and no server to tell what runs
      IsUpdated = true;
      Visit(0);
      const auto streak = Streak;
      Visit(1, Servers::Gone);
      const auto isRefusal = [](const std::string& line) { return line.find("503") != line.npos; };
      EXPECT_TRUE(std::ranges::any_of(Log.Lines, isRefusal));
      Log.Take();
      EXPECT_EQ(Streak.first, streak.first) << "it rests until somebody says what runs";
      Visit(0);
      EXPECT_EQ(Streak, streak);
    }
    if (day == 20) {  // somebody sets the clock back, and later right again
      Now -= 2 * Day;
      Visit(1);
    }
    Now = morning + Day;
  }
  for (const auto& [name, count] : Popups) fmt::print("{} x {}\n", count, name);
  EXPECT_EQ(Paid["SupportRequest"], 1) << "the welcome";
  EXPECT_GE(Paid["DailyLoginStreak"], days - 3);
  EXPECT_LE(Paid["DailyLoginStreak"], days);
  EXPECT_EQ(Events["NoWinStreak"], 0);
  // A reached goal, an offer and the streak may meet.
  EXPECT_LT(busyLevels_ * 5, calmLevels_) << "rarely more than two popups after a level";
}

// Everything could begin at once for somebody who comes to this version with many levels behind him.
TEST_F(Month, BuriesNobodyWhoComesFarAlong) {
  FirstLevel = 60;
  for (int weekday = 0; weekday < 7; ++weekday) {
    SCOPED_TRACE(weekday);
    NewPlayer();
    Visit(6);
    EXPECT_LE(mostPopups_, 3);
    Now += Day;
  }
}

TEST_F(Month, LeavesBeginnersInPeace) {
  Visit(7);
  EXPECT_EQ(Popups, (std::map<std::string, int>{{"PopupDailyReward", 1}}));
}
