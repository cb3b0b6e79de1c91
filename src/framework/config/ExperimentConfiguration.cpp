#include "framework/config/ExperimentConfiguration.h"

namespace Quorvel {

RECORD(Experiment, experimentName, experimentGroup, configurationDelta)
RECORD(ExperimentConfigurationWrapper, experiments)

const std::vector<Experiment>& ExperimentConfiguration::Experiments() const {
  static const std::vector<Experiment> none;
  return Configuration() ? Configuration()->experiments : none;
}

bool ExperimentConfiguration::HasExperiment(std::string_view experimentName) const {
  return std::ranges::any_of(Experiments(), [&](const Experiment& experiment) {
    return experiment.experimentName == experimentName && experiment.experimentGroup != ControlGroup;
  });
}

bool ExperimentConfiguration::HasAdsByPayerPredictionExperiment() const {
  return std::ranges::any_of(Experiments(), [](const Experiment& experiment) {
    const auto& delta = experiment.configurationDelta;
    return delta && delta->ads && delta->ads->usePayerPrediction.value_or(false);
  });
}

bool ExperimentConfiguration::HasGameDifficultyByPayerPredictionExperiment() const {
  return std::ranges::any_of(Experiments(), [](const Experiment& experiment) {
    const auto& delta = experiment.configurationDelta;
    return delta && delta->gameDifficulty && delta->gameDifficulty->usePayerPrediction;
  });
}

void ExperimentConfiguration::OnLoaded() {
  analyticsString_.clear();
  for (const Experiment& experiment : Experiments()) {
    if (reportRunning_) reportRunning_(experiment);
    if (!analyticsString_.empty()) analyticsString_ += ',';
    analyticsString_ += experiment.experimentName + ':' + experiment.experimentGroup;
  }
}

}  // namespace Quorvel
