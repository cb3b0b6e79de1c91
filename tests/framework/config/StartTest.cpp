#include <gtest/gtest.h>

#include "core/Logger.h"
#include "engine/Engine.h"
#include "framework/config/GameConfigBehaviour.h"
#include "framework/DataFramework.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "tests/kit/Complaints.h"

namespace Quorvel {
namespace {

TEST(GameConfig, ComesFromTheServerSoonAfterTheStart) {
  Logger::Start();
  Complaints complaints;
  Engine engine({.Assets = "assets", .Packed = GAME_PACKED_FOLDER});
  GameConfigBehaviour& config = DataFramework::Instance()->GameConfig();
  EXPECT_EQ(config.GameConfiguration()->progressMap.paths.size(), 5u);  // from the first moment on
  EXPECT_FALSE(config.ConfigLoader().ServerConfigurationsReceived());
  for (int i = 0; i < 600 && !config.ConfigLoader().ServerConfigurationsReceived(); ++i) {
    engine.Step(1.0 / 60);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_TRUE(config.ConfigLoader().ServerConfigurationsReceived());
  EXPECT_FALSE(config.GameConfiguration()->myLinkedCognitoId.empty());
  EXPECT_EQ(config.GameConfiguration()->CurrentConfig().segmentation, "all");

  // Values that experiments change: the first that says one, then the global value, then the reader's own.
  EXPECT_EQ(config.StartGold(), config.GameConfiguration()->startGold);
  EXPECT_EQ(config.GetConfigValue(&ConfigurationDelta::minLevelGarden), std::nullopt);
  ASSERT_TRUE(config.ExperimentConfiguration().LoadFromJson(std::string_view(R"({"experiments": [
      {"experimentName": "a", "configurationDelta": {"useNewFunnel": false, "lvlDiffCurve": ""}}, {"experimentName": "b"},
      {"experimentName": "c", "configurationDelta": {"useNewFunnel": true, "startGoldBundle": "starChestGold",
                                                     "clubMinLevelIndex": 7, "separateMissionsLevelStart": 9}}]})")));
  EXPECT_TRUE(config.HasExperimentFlag(&ConfigurationDelta::useNewFunnel));  // false says nothing
  EXPECT_EQ(config.GetConfigValue(&ConfigurationDelta::useNewFunnel), false);
  EXPECT_EQ(config.ClubMinLevelIndex(), 7);
  EXPECT_EQ(config.MissionsStartLevelIndex(), 9);
  EXPECT_EQ(config.LevelDifficultyCurveId(), std::nullopt);
  EXPECT_EQ(config.StartGold(),
            *config.GameConfiguration()->GetBundleById("starChestGold")->goods.Find(GoodTypes::Gold));
}

}  // namespace
}  // namespace Quorvel
