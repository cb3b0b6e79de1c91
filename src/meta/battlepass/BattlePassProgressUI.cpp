/*
 * Replays the growth of the pass points on a meter, from what the settings hold as last seen up to
 * the current state. PresetUI puts up the last seen values, and UpdateUI then plays each level
 * gained since, settles on the current points and records them through MarkSeen. The fill of the
 * image is also working state, since each animation starts from wherever it stands.
 */
#include "meta/battlepass/BattlePassProgressUI.h"

#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/battlepass/BattlePassSetting.h"

namespace Quorvel {

COMPONENT(BattlePassProgressUI, Component,
          FIELDS(progressImg_, levelText_, progressText_, content_, doneText_, animator_))

namespace {

constexpr double fillSeconds = 0.3, restSeconds = 1.0 / 3;

// A requirement below 1 gives an empty bar instead of a division by zero. Nothing caps the upper
// end here.
float Share(int points, int required) {
  return required < 1 ? 0 : static_cast<float>(points) / static_cast<float>(required);
}

}  // namespace

// A pass not yet seen holds -1, and a level can also be 0, so both values are raised to the least
// that the meter can show: level 1 and 0 points.
void BattlePassProgressUI::PresetUI() {
  const BattlePassManager pass = BattlePassManager::Current();
  const int level = std::max(pass.State().LastSeenLevel.Value(), 1);
  SetProgressBar(std::max(pass.State().LastSeenCollectedPoints.Value(), 0), pass.PointsRrquireForLevel(level),
                 level);
}

void BattlePassProgressUI::SetProgressBar(int currentPoint, int requiredPoints, int level) {
  progressImg_->SetFillAmount(Share(currentPoint, requiredPoints));
  levelText_->SetText(fmt::format("{}", level));
  progressText_->SetText(fmt::format("{}/{}", currentPoint, requiredPoints));
  const bool isDone = level >= BattlePassManager::Current().MaxLevel();
  content_->SetActive(!isDone);
  doneText_->SetActive(isDone);
}

CommandDelegate BattlePassProgressUI::UpdateProgressBar(int currentPoint, int requiredPoints,
                                                        int currentLevel) {
  // Read when the command is built, so the bar must already stand where the animation should
  // begin.
  const float from = progressImg_->FillAmount(), to = Share(currentPoint, requiredPoints);
  const auto fill = [this, from, to, requiredPoints](double share) {
    const float amount = std::max(glm::mix(from, to, static_cast<float>(share)), 0.0f);
    progressImg_->SetFillAmount(amount);
    // The count is worked out from the bar, so both move together: with 40 required, a fill of 0.5
    // reads 20/40.
    progressText_->SetText(
        fmt::format("{}/{}", std::lround(amount * static_cast<float>(requiredPoints)), requiredPoints));
  };
  const auto complete = [this, currentLevel] {
    levelText_->SetText(fmt::format("{}", currentLevel));
    animator_->ResetTriggers();
    animator_->SetTrigger(ProgressCompleteTrigger);
  };
  // The level text and the completion trigger follow only a full bar; a partial fill ends in
  // silence.
  return Commands::Sequence(Commands::Duration(fill, fillSeconds, Ease::InOutSin()),
                            currentPoint >= requiredPoints ? Commands::Do(complete) : Commands::None());
}

Routine BattlePassProgressUI::UpdateUI() {
  const BattlePassManager pass = BattlePassManager::Current();
  BattlePassSetting& state = pass.State();
  const int now = state.CurrentLevel.Value(), points = state.CollectedPoints.Value();
  // Last seen at level 2 and now at 4, it fills 2, empties into 3, fills 3 and empties into 4.
  // Without a new level the loop is skipped.
  for (int level = std::max(state.LastSeenLevel.Value(), 1); level < now; ++level) {
    const int required = pass.PointsRrquireForLevel(level);
    co_yield UpdateProgressBar(required, required, level);
    co_yield Commands::WaitForSeconds(restSeconds);
    // Has to empty the bar before the next round, or the next fill would start from a full one and
    // show no growth.
    SetProgressBar(0, pass.PointsRrquireForLevel(level + 1), level + 1);
    co_yield Commands::WaitForSeconds(restSeconds);
  }
  const int required = pass.PointsRrquireForLevel(now);
  if (points > 0 && progressImg_->FillAmount() != Share(points, required))
    co_yield UpdateProgressBar(points, required, now);
  // Sets the exact numbers even when no animation ran, and switches to the done text at the last
  // level, which UpdateProgressBar does not do.
  SetProgressBar(points, required, now);
  MarkSeen(now, points);
}

void BattlePassProgressUI::MarkSeen(int level, int points) {
  BattlePassSetting& state = BattlePassManager::Current().State();
  state.LastSeenCollectedPoints.SetValue(points);
  state.UnSeenCollectdPoints.SetValue(0);
  state.LastSeenLevel.SetValue(level);
}

void BattlePassProgressUI::OnHit() {
  Commands::RunOn(Commands::PlayScaleHighlight(*content_, 0.1, 1), *this);
}

}  // namespace Quorvel
