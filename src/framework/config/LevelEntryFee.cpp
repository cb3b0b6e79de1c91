#include "framework/config/LevelEntryFee.h"

#include "core/extension/Extensions.h"
#include "framework/config/GameConfiguration.h"

namespace Quorvel {

int LevelEntryFee(const GameConfigurationWrapper& configuration) {
  double costs = configuration.GetCurrentCost().levelEntry.value_or(0);
  if (configuration.IsInCrownRun()) costs *= configuration.CurrentConfig().crownRunFactor.value_or(1);
  return Extension::RoundToFinalAmount(static_cast<float>(costs));
}

}  // namespace Quorvel
