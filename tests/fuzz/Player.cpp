#include "backend/CloudFrontRequest.h"
#include "core/DateTime.h"
#include "meta/daily/DailyLogin.h"
#include "model/results/LevelEndgame.h"
#include "player/Reminders.h"
#include "player/UserSettings.h"
#include "tests/fuzz/Fuzz.h"
#include "tests/kit/game/TestPlayer.h"

using namespace Quorvel;
using namespace Quorvel::Fuzz;

// The player's state as a save file or the servers hold it, and a day of play with it.
FUZZ(save, IsJson::Yes) {
  const auto state = Json::Parse(text);
  if (!state || !state->IsObject()) return;
  TestPlayer player;
  player.SetPaths({{10, 30}, {10, 30}, {10, 30}});
  player.Values.useLevellessProgress = SeedOf(text) % 2 == 0;
  CloudFrontRequest::LastRequestDate = UtcNow();
  player.SetFromSyncedJson(*state);
  player.SetFromLocalJson(*state);

  UserProgress& progress = player.Progress();
  const Tuning::PathCosts costs{.normalPath = Tuning::PathCosts::Path{1.5, 1000}};
  Check(progress.CurrentLevelNumber() >= 1 && progress.CurrentLevelNumber() <= 31, "there is no such level");
  progress.ProgressMap.GetCurrentFactor(costs);
  progress.Lapsing.GetCurrentFactor({});
  progress.IsFreeAdCooldownTime();
  progress.ShowRewardedAd();
  UpdateDailyLogin();
  ComebackNotificationGenerateFunc(player);
  player.Settings().ResetSession();
  LevelEndgame won;
  won.ChestStars = 3;
  progress.HandleLevelResult(won);

  const Json saved = player.ToLocalJson();
  PlayerData again;
  again.SetFromLocalJson(saved);
  Check(again.ToLocalJson().Write() == saved.Write(), "a saved state comes back differently");
}
