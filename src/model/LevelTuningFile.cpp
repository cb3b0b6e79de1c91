#include "model/LevelTuningFile.h"

#include "base/Records.h"
#include "base/Types.h"
#include "model/dealing/CardAssigner.h"

namespace Quorvel {

RECORD(BoardCombo, start, initialValue, scaler)
RECORD(LevelTuningFile::BoardCombos, normal, helping, stopping)
RECORD(LevelTuningFile, cost, levelTuning, boardCombos, comboReward, levelReward)

std::expected<LevelTuningFile, std::string> LevelTuningFile::Read(const Json& document) {
  Reading reading({.UnknownMembersAreProblems = true});
  LevelTuningFile file;
  FromJson(document, file, reading);
  if (!reading.Problems.empty()) return std::unexpected(reading.Problems.front());
  return file;
}

LevelTuning LevelTuningFile::For(int levelIndex) const { return LevelTuningAt(levelTuning, levelIndex); }

void LevelTuningFile::UseBoardCombos() const {
  const auto use = [](const std::optional<BoardCombo>& combo, auto& start, auto& initialValue, auto& scaler) {
    if (!combo) return;
    start = combo->start.value_or(0);
    initialValue = combo->initialValue.value_or(0);
    scaler = combo->scaler.value_or(0);
  };
  use(boardCombos.normal, CardAssigner::BoardComboBaseStart, CardAssigner::BoardComboBaseInitialValue,
      CardAssigner::BoardComboBaseClearanceScaler);
  use(boardCombos.helping, CardAssigner::BoardComboPlayableStart,
      CardAssigner::BoardComboPlayableInitialValue, CardAssigner::BoardComboPlayableClearanceScaler);
  use(boardCombos.stopping, CardAssigner::BoardComboNonPlayableStart,
      CardAssigner::BoardComboNonPlayableInitialValue, CardAssigner::BoardComboNonPlayableClearanceScaler);
}

}  // namespace Quorvel
