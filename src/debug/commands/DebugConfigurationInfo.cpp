/*
 * Shows the player's experiments and lets a slider change the flame move count in the loaded
 * configuration. OnEnabled fills the labels and the slider from there, and
 * SetActionCountToFlameMove writes back and updates the number shown.
 */
#include "debug/commands/DebugConfigurationInfo.h"

#include <cmath>

#include "framework/config/GameConfiguration.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(DebugConfigurationInfo, Component,
          FIELDS(experimentsText_, actionCountToFlameMoveText_, actionCountToFlameMoveSlider_),
          METHODS(SetActionCountToFlameMove, UpdateExperimentsInfo))

void DebugConfigurationInfo::OnEnabled() {
  UpdateExperimentsInfo();
  const int count = Lookups::Configuration()->ActionCountToFlameMove();
  actionCountToFlameMoveSlider_->SetValueQuietly(static_cast<float>(count));
  actionCountToFlameMoveText_->SetText(fmt::format("{}", count));
}

void DebugConfigurationInfo::UpdateExperimentsInfo() {
  std::string text = "Current experiments:\n\n";
  for (const char c : Lookups::Config().ExperimentConfiguration().ExperimentsAnalyticsString()) {
    // A comma becomes an empty line, so "a,b" shows as two separate paragraphs.
    text += c == ',' ? "\n\n" : std::string(1, c);
  }
  experimentsText_->SetText(std::move(text));
}

void DebugConfigurationInfo::SetActionCountToFlameMove(double value) {
  // Clamped before rounding: 0.2 gives 1 and 250 gives 100.
  const int count = static_cast<int>(std::nearbyint(std::clamp(value, 1.0, 100.0)));
  const auto configuration = Lookups::Configuration();
  const ConfigValues* current = &configuration->CurrentConfig();
  for (ConfigValues& values : configuration->core.config) {
    // The current values are only held as const, so the entry to change is found by its address in
    // the list.
    if (&values == current) values.level.flameFeatureActionCount = count;
  }
  actionCountToFlameMoveText_->SetText(fmt::format("{}", count));
}

}  // namespace Quorvel
