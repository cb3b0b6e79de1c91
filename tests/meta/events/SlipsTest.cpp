#include <regex>

#include "meta/battlepass/BattlePassSetting.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/events/WinStreakSetting.h"
#include "meta/piggy/PiggyBankSetting.h"
#include "tests/kit/ChangedConfiguration.h"
#include "tests/meta/events/EventDays.h"

using namespace Quorvel;

namespace {

// Of whoever writes the configuration: what he should have written, and what he wrote.
struct Slip {
  const char *Right = nullptr, *Wrong = nullptr;
  const char *Right2 = nullptr, *Wrong2 = nullptr;
};

// The game is open while the servers answer with a slip, and later with the right configuration.
struct SlipsTest : EventDays {
  SlipsTest() { Serve({}); }

  void Serve(const Slip& slip) {
    ChangeConfiguration([slip](std::string& answer) {
      for (const auto& [right, wrong] : {std::pair(slip.Right, slip.Wrong), {slip.Right2, slip.Wrong2}}) {
        if (!right) continue;
        const std::string before = answer;
        const auto once = std::regex_constants::format_first_only;
        answer = std::regex_replace(before, std::regex(right), wrong, once);
        EXPECT_TRUE(answer != before) << right;  // they are long
      }
    });
    Lookups::Config().ConfigLoader().TryToGetConfiguration();
    for (int i = 0; i < 600 && Lookups::Config().ConfigLoader().GettingConfiguration(); ++i) Game.Step(1);
    ComeToMap();
  }
  void ComeToMap() {
    Run(AlbumSwitch::ShowCollectablesEndAndTrySwitchToNewEventConfig());
    Pass();
  }
  template <class Setting>
  void Begin(Setting& setting, const std::string& id) {
    const auto event =
        Events().ParsedQuorvelEvents().GetEvent([&](const QuorvelEvent& one) { return one.id == id; });
    ASSERT_TRUE(event) << id;
    setting.Assign(*event);
    setting.Activate(*event, Placements::None, "Test");
  }
};

}  // namespace

TEST_F(SlipsTest, InTheAlbumTakeNoStickers) {
  CollectablesSetting& album = *Lookups::Progress().Collectables;
  const int id = album.Id.Value();
  ASSERT_EQ(album.Sets.Count(), 5);
  for (int set = 0; set < 5; ++set) {
    for (int card = 0; card < 4; ++card) album.Sets[set].Cards[card].Amount.SetValue(1);
  }
  for (const Slip& slip : {
           Slip{R"("collectables":)", R"("collectible":)"},
           {R"("sets":)", R"("set":)"},
           {R"("cards":)", R"("card":)"},
           {R"("sets":\[)", R"("sets":[{"cards":[{}]},)"},  // a sixth page has no place
           {R"("endDate":(\d+))", R"("endDate":"$1")"},
           {R"("endDate":(\d+)\d\d\d)", R"("endDate":$1)"},
           {R"("startDate":(\d+)\d\d\d,"endDate":(\d+)\d\d\d)", R"("startDate":$1,"endDate":$2)"},
           {R"("endDate":\d+)", R"("end":1)"},
           {R"("startDate":(\d+),"endDate":(\d+))", R"("startDate":$2,"endDate":$1)"},
           {R"("startDate":(\d+),"endDate":(\d+))", R"("start":$1,"end":$2)"},
           {R"("id":(\d+),"startDate")", R"("id":"$1","startDate")"},
           {R"("id":(\d+),"startDate")", R"("ID":$1,"startDate")"},
           {R"("id":(\d+),"startDate")", R"("id":$010,"startDate")", R"("sets":)",
            R"("set":)"},  // in the next
       }) {
    Serve(slip);
    Log.Take();
    Serve({});
    int stickers = 0;
    for (int set = 0; set < 5; ++set) stickers += album.Sets[set].CountOfUniqueCards();
    EXPECT_EQ(stickers, 20) << slip.Wrong;
    EXPECT_EQ(album.Id.Value(), id) << slip.Wrong;
  }
}

TEST_F(SlipsTest, InAnEventTakeNothingOfIt) {
  BattlePassSetting& pass = *Lookups::Progress().BattlePass;
  PiggyBankSetting& piggy = *Lookups::Progress().PiggyBank;
  WinStreakSetting& streak = *Lookups::Progress().WinStreak;
  Begin(pass, "lanternPass");
  Begin(piggy, "piggyBank");
  Begin(streak, "juggler");
  pass.IsGolden.SetValue(true);
  pass.CurrentLevel.SetValue(4);
  piggy.CurrentAmountOfGold.SetValue(1150);
  streak.CurrentWinStreak.SetValue(3);
  Now += 2 * Hour;
  for (const Slip& slip : {
           Slip{R"("events":\[)", R"("events":{},"oldEvents":[)"},
           {R"("events":\[)", R"("event":[)"},
           {R"("lanterns","minLevel":10)", R"("lanterns","minLevel":"10")"},
           {R"("type":"BattlePass")", R"("type":"BatlePass")"},
           {R"("type":"BattlePass")", R"("typ":"BattlePass")"},
           {R"("id":"lanternPass")", R"("ID":"lanternPass")"},
           {R"("id":"lanternPass","numericId")", R"("id":"lanternPass","number")"},
           {R"("endCron":"0 0 1 \* \*")", R"("endCron":"0 0 1 *")"},
           {R"("endCron":"0 0 1 \* \*")", R"("endTimestamp":1704067200)"},
           {R"("durationInMs":648000000)", R"("durationInMs":"7 days")"},
           {R"("durationInMs":648000000)", R"("durationInMs":648000)"},
           {R"("startGold":0.1)", R"("startGold":"0.1")"},
           {R"("endCron":"0 0 \* \* FRI")", R"("endCron":"0 0 * * FRY")"},
       }) {
    Serve(slip);
    Log.Take();
    Serve({});
    EXPECT_TRUE(pass.IsGolden.Value()) << slip.Wrong;
    EXPECT_EQ(pass.CurrentLevel.Value(), 4) << slip.Wrong;
    EXPECT_EQ(piggy.CurrentAmountOfGold.Value(), 1150) << slip.Wrong;
    EXPECT_EQ(streak.CurrentWinStreak.Value(), 3) << slip.Wrong;
  }
  Serve({R"("type":"BattlePass")", R"("type":"Theme")", R"("type":"BattlePass")", R"("type":"Theme")"});
  EXPECT_FALSE(pass.IsAssigned()) << "one that is gone ends";
}
