#include "level/EndSkip.h"

#include "commands/time/AnimationSkip.h"
#include "commands/time/TimeSkipManager.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"

namespace Quorvel {

void OfferEndSkip(std::function<void()> skip) {
  if (Lookups::Config().GetConfigValue(&ConfigurationDelta::useNewFunnel).value_or(false)) {
    if (auto* button = Service<AnimationSkip>::Get()) button->AllowSkip(SkipType::LevelEnd, std::move(skip));
  } else if (auto* button = Service<TimeSkipManager>::Get()) {
    button->AllowTimeSkip(SkipType::LevelEnd, true);
  }
}

void HideEndSkip() {
  if (auto* button = Service<AnimationSkip>::Get()) button->DisableButton();
  if (auto* button = Service<TimeSkipManager>::Get()) button->DisableButton();
}

}  // namespace Quorvel
