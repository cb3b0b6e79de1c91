#include "analytics/records/GameRecords.h"
#include "base/Random.h"
#include "player/UserSettings.h"
#include "tests/meta/microevents/QuestDays.h"

using namespace Quorvel;

namespace {

// Two months with our own quests. The player wins and loses, comes and goes, is away for days, sets his clock
// back, and loses power in the middle of everything.
struct QuestMonthTest : QuestDays {
  struct Save {
    Json Settings, Progress, Goods;
    std::map<std::string, int> Paid;
  };
  Save Keep() {
    return {Lookups::Settings().GetJsonDataLocally(), Lookups::Progress().GetJsonDataLocally(),
            Lookups::Wallet().GetJsonDataLocally(), paid_};
  }
  void Load(const Save& save) {
    Lookups::Settings().SetFromJsonDataLocally(&save.Settings);
    Lookups::Progress().SetFromJsonDataLocally(&save.Progress);
    Lookups::Wallet().SetFromJsonDataLocally(&save.Goods);
    paid_ = save.Paid;
  }
  void Win(Random& random) {
    MicroEventSetting::ProgressFor({Goal::WinLevels, Goal::WinLevelsWithoutLosing});
    MicroEventSetting::ProgressFor(Goal::EarnStars, random.Next(1, 6));
    MicroEventSetting::ProgressFor(Goal::CompleteCombos, random.Next(0, 4));
  }
  void Check() {
    int buttons = 0;
    for (const auto& [me, setting] : Quests().GetActive()) buttons += me->showIcon;
    EXPECT_LE(buttons, 2);
    int gold = 0;
    for (const auto& [run, amount] : paid_) gold += amount;
    EXPECT_EQ(Gold(), gold) << "what was reported is in the wallet, in each frame";
  }

  std::map<std::string, int> paid_;  // by run of a quest
};

}  // namespace

TEST_F(QuestMonthTest, NothingIsPaidTwiceNothingIsLostAndNothingLocks) {
  Random random(11);
  Lookups::Progress().SetOldLevelIndex(20);
  Lookups::Wallet()[GoodTypes::Gold].SetValue(0);
  std::map<int, int> rewards;  // by quest
  Game.Analytics().ItemReceived.Subscribe(nullptr, "OnItem", [&](auto& record, const auto&) {
    if (!record.MEId()) return;
    const int before = Gold();
    int all = 0;
    for (const auto& [run, amount] : paid_) all += amount;
    paid_[*record.MEImpressionId()] += before - all;
    ++rewards[*record.MEId()];
    const int limit = *record.MEId() == 102 ? 3 * 250 : 600;
    EXPECT_LE(paid_[*record.MEImpressionId()], limit) << "quest " << *record.MEId();
    EXPECT_GT(before, all);
  });
  Save save = Keep();
  for (int step = 0; step < 1500; ++step) {
    const int action = random.Next(0, 16);
    if (action < 7) {
      Win(random);
    } else if (action == 7) {
      MicroEventSetting::UpdateOnLevelLost();
    } else if (action < 11) {
      ComeToMap();
    } else if (action < 13) {
      Collect();
      for (const auto& [me, setting] : Quests().GetActive())
        EXPECT_FALSE(me->goal && setting->ReachedTarget()) << me->id << " was reached and not paid";
    } else if (action == 13) {
      Now += random.Next(1, 40) * Hour;
      if (random.Next(0, 10) == 0) Now -= 30 * Hour;
    } else if (action == 14) {
      save = Keep();
    } else {  // the power fails while something shows; the save is from some frame before
      TriggerManager::Execute(Quests().ShowPossibleCompleteGoals());
      TriggerManager::Execute(Triggers().QueueForegroundTrigger(false));
      for (int frame = random.Next(0, 20); frame > 0; --frame) {
        Game.Step(1);
        Check();
      }
      if (random.Next(0, 2) == 0) save = Keep();
      Load(save);
      Play(Commands::WaitWhile([&] { return Triggers().IsShowingPopups(); }));
    }
    Check();
    if (HasFailure()) FAIL() << "step " << step << ", action " << action;
  }
  Game.Analytics().ItemReceived.Unsubscribe(nullptr, "OnItem");
  for (const int quest : {101, 102, 113, 112, 111}) EXPECT_GE(rewards[quest], 1) << quest;
}
