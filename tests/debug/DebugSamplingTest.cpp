#include <gtest/gtest.h>

#include "debug/sampling/DebugSamplingCommands.h"
#include "framework/DataFramework.h"
#include "tests/kit/MenuScene.h"

using namespace Quorvel;

TEST(DrawsReport, PutsTheCostliestLevelsFirstAHundredInAMessage) {
  std::vector<Sampling::SampleResult> results(250);
  for (int i = 0; i < 250; ++i) {
    results[i].LevelParameter.Name = fmt::format("L{}", i);
    if (i != 7) results[i].DrawsResults.results = {1.0, i == 100 ? 9.0 : 5.0, i == 200 ? 4.0 : 1.0};
  }
  const std::vector<std::string> messages = DrawsReport(results);
  ASSERT_EQ(messages.size(), 3u);
  EXPECT_TRUE(messages[0].starts_with("L100 9 ")) << messages[0];
  EXPECT_NE(messages[0].find("\nL200 5 "), std::string::npos);  // as many at most, more on average
  EXPECT_EQ(std::ranges::count(messages[0], '\n'), 99);
  EXPECT_EQ(std::ranges::count(messages[2], '\n'), 49);
  EXPECT_NE(messages[2].find("L7 "), std::string::npos);  // nobody could win it
}

struct DebugSamplingTest : testing::Test, MenuScene {};

// 5 to 3 is the same as 3 to 5: the fifth level is left out.
TEST_F(DebugSamplingTest, SamplesARangeAndGoesOnWithoutTheMenu) {
  Open(6);
  std::mutex lock;
  std::string report;
  const Subscription listener = Log::Listen([&](const LogLine& line) {
    const std::lock_guard guard(lock);
    if (std::ranges::count(line.Text, '\n') == 1 && report.empty()) report = line.Text;
  });
  SceneObject& group = *Instantiate("debug/SamplingCommands");
  group.Find("content/sampleLvlStart")->Get<UiInputField>()->SetText("5");
  group.Find("content/sampleLvlEnd")->Get<UiInputField>()->SetText("3");
  group.Get<DebugSamplingCommands>()->SampleAllLevelsForDraws();
  group.Destroy();
  Wait(0.1);
  EXPECT_TRUE(DataFramework::Instance()->ShowSpinner());
  while (DataFramework::Instance()->ShowSpinner()) Wait(0.1);
  EXPECT_EQ(Lookups::Progress().LevelIndex(), 3);
  const std::lock_guard guard(lock);
  EXPECT_NE(report, "");
}
