#include <gtest/gtest.h>

#include "tests/kit/TemplateFolder.h"
#include "view/AnimationValuesProvider.h"

using namespace Quorvel;

TEST(AnimationValuesProvider, StoresFramesAndTellsSeconds) {
  TemplateFolder assets;
  assets.Write("data/Timings", R"({ "class": "AnimationValuesProvider", "set": {
      "dailyReward": { "durationOfHatAppear": 90, "delayUntilGiftShow": 1 }, "popUpCloseDelay": 45,
      "piggy": { "full": { "tapDurations": [30, 0, 90], "rewardedGiftsPoint": 15,
        "goldFlyDurations": { "tap": 6, "duration": 60, "delay": 3 }, "goldParticlesStartPosition": [0, 2.5, 1] } } } })");
  const auto timings =
      assets.World.System<TemplateSystem>().LoadData<View::AnimationValuesProvider>("Timings");
  ASSERT_TRUE(timings);
  EXPECT_EQ(timings->DailyRewardValues().DurationOfHatAppear(), 1.5f);
  EXPECT_EQ(timings->DailyRewardValues().DelayUntilGiftShow(), 1 / 60.0f);
  EXPECT_EQ(timings->DailyRewardValues().ClosingPopUpDelay(), 0);
  EXPECT_EQ(timings->PopUpCloseDelay(), 0.75f);

  const auto& piggy = timings->Piggy();
  EXPECT_EQ(piggy.Full().TapSequenceDuration(), (std::vector{0.5f, 0.0f, 1.5f}));
  EXPECT_EQ(piggy.Full().GoldFlyDurations(), (std::tuple{0.1f, 1.0f, 0.05f}));
  EXPECT_EQ(piggy.Full().RewardedGiftsPoint(), 0.25f);
  EXPECT_EQ(piggy.Full().GoldParticlesStartPosition(), (glm::vec3{0, 2.5f, 1}));  // no timing
  EXPECT_TRUE(piggy.Small().TapSequenceDuration().empty());
}
