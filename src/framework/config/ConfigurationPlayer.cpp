#include "framework/config/ConfigurationPlayer.h"

#include "core/AppVersion.h"
#include "engine/Engine.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"

namespace Quorvel {

std::int64_t ConfigurationPlayer::Frame() const { return engine_.FrameCount(); }
std::string_view ConfigurationPlayer::AppVersionText() const { return Quorvel::AppVersion(); }
Version ConfigurationPlayer::AppVersion() const {
  static const Version version = Version::Parse(Quorvel::AppVersion()).value_or(Version());
  return version;
}

int ConfigurationPlayer::LevelIndex() const { return userData_ ? userData_->Progress().LevelIndex() : 0; }
int ConfigurationPlayer::CountOf(GoodTypes good) const {
  return userData_ ? userData_->Consumables().CountOf(good) : 0;
}
bool ConfigurationPlayer::CanGrantDice() const { return userData_ && userData_->CanGrantDice(); }
bool ConfigurationPlayer::IsBoardGameActive() const { return userData_ && userData_->IsBoardGameActive(); }
int ConfigurationPlayer::WonLevelsWithoutLosing() const {
  return userData_ ? userData_->Progress().WonLevelsWithoutLosing.Value() : 0;
}
int ConfigurationPlayer::ContentVersion() const {
  const int stored = userData_ ? userData_->Progress().ContentVersion.Value() : 0;
  return stored > 0 ? stored : PlayerFacts::ContentVersion();
}

int ConfigurationPlayer::StarChestMinLevel() const {
  return userData_ ? userData_->Progress().StarChest.MinLevel.Value() : 0;
}
int ConfigurationPlayer::StarChestStars() const {
  return userData_ ? userData_->Progress().StarChest.Stars.Value() : 0;
}
void ConfigurationPlayer::SetStarChest(int minLevel, int stars) {
  if (!userData_) return;
  userData_->Progress().StarChest.MinLevel.SetValue(minLevel);
  userData_->Progress().StarChest.Stars.SetValue(stars);
}

bool ConfigurationPlayer::CanShowCollectablesEvent() const {
  return userData_ && userData_->CanShowCollectablesEvent();
}
int ConfigurationPlayer::LastSeenCrownRunEntryPU() const {
  return userData_ ? userData_->Progress().LastSeenCrownRunEntryPU.Value() : -1;
}
int ConfigurationPlayer::CrownRunLevelIndex() const {
  return userData_ ? userData_->Progress().CrownRunLevelIndex.Value() : 0;
}

}  // namespace Quorvel
