#include "commands/time/AnimationSkip.h"

#include "core/Assert.h"
#include "core/services/PlayerFacts.h"
#include "core/services/SkipSettings.h"

namespace Quorvel {

COMPONENT(AnimationSkip, Skip)

void AnimationSkip::AllowSkip(SkipType skipType, std::function<void()> skipAction) {
  const ISkipSettings* settings = Service<ISkipSettings>::Get();
  const IPlayerFacts* player = Service<IPlayerFacts>::Get();
  Assert::IsNotNull(settings, "gameConfig != null");
  Assert::IsNotNull(player, "userData != null");
  const int minLevel =
      (settings ? settings->AnimationSkipMinLevel() : std::nullopt).value_or(DefaultMinLevel);
  if (!player || player->LevelIndex() < minLevel) return;
  skipType_ = skipType;
  skipAction_ = std::move(skipAction);
  ShowButton(true);
}

}  // namespace Quorvel
