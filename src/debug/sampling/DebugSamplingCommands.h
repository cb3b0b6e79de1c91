#pragma once

#include "engine/ui/UiInputField.h"
#include "model/definitions/GameDefinition.h"
#include "model/sampling/SampleResult.h"

namespace Quorvel {

// How many times this player would have to buy new cards, by levels that are played many times beside the
// game. The report stands in the log.
class DebugSamplingCommands : public Component {
  COMPONENT_BODY(DebugSamplingCommands)
 public:
  // For SampleForDraws: whoever edits a level puts it here.
  inline static std::shared_ptr<const GameDefinition> CurrentLevel;

  void SampleForDraws();
  // The last level of the range is left out. The player stands at the last sampled one afterwards.
  void SampleAllLevelsForDraws();

 private:
  std::optional<Sampling::SampleParameter> ReadParameter()
      const;  // none, logged, when a field holds no number

  Handle<UiInputField> sampleInitSpent_, sampleClearansStartCount_, sampleLvlStart_, sampleLvlEnd_;
};

// The costliest first, a line each: name, most, average and fewest draws. A hundred lines a message.
std::vector<std::string> DrawsReport(std::vector<Sampling::SampleResult> results);

}  // namespace Quorvel
