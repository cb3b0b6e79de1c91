#include "ui/map/BattlePassContainer.h"

#include "presentation/flow/ShowAndWait.h"
#include "tutorial/FTUE_BattlePass.h"
#include "tutorial/FTUEManager.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

COMPONENT(BattlePassVisualProgress, MeterVisualProgress)
COMPONENT(BattlePassContainer, BaseImpactContainer,
          FIELDS(battlePassButton_, meter_, timeUntilAvailableGO_, timeLeftText_, eventIcon_, indicator_,
                 visualProgress_))

// While levels wait to be seen, the bar is full for the last one that was.
MeterVisualProgress::Amount BattlePassVisualProgress::Now() const {
  const auto pass = IOnMap<BattlePassOnMap>::Ask();
  if (!pass) return {};
  return {pass->UnseenLevels > 0 ? pass->Required : pass->Points, pass->Required};
}

int BattlePassVisualProgress::ShownBefore(const Amount& now, int amount) const {
  const auto pass = IOnMap<BattlePassOnMap>::Ask();
  if (!pass || pass->UnseenLevels <= 0) return MeterVisualProgress::ShownBefore(now, amount);
  // The points have filled one level and begun the next. With more unseen ones it was full before.
  return pass->UnseenLevels > 1 ? now.Target : std::clamp(pass->Points + now.Target - amount, 0, now.Target);
}

void BattlePassContainer::Fill(const BattlePassOnMap& pass) {
  LoadIcon(pass.Icon, eventIcon_);
  indicator_->SetAmount(FTUEManager::IsRunning<FTUE_BattlePass>() ? 1 : std::max(pass.UnseenLevels, 0));
  const int points = pass.UnseenLevels > 0 ? pass.Required : std::clamp(pass.Points, 0, pass.Required);
  meter_->Show(static_cast<float>(points), pass.Required);
  meter_->Object().SetActive(!pass.AreAllLevelsSeen);
  timeUntilAvailableGO_->SetActive(pass.AreAllLevelsSeen);
  timeLeftText_->SetEnd(pass.End);
}

Routine BattlePassContainer::ShowPassPagePopup() {
  const Handle<BattlePassContainer> self(this);
  const MapPopup page = IOnMap<BattlePassOnMap>::AskPopup();
  if (page.Class) co_yield ShowAndWait(*page.Class, page.Data);
  if (self) self->RefreshContent(true);
}

}  // namespace Quorvel
