#pragma once

#include "ui/map/BaseImpactContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/map/VisualProgress.h"

namespace Quorvel {

class RankFace;

// The weekly tournament: the player's league, place and time, until he has seen how it ended.
class TournamentContainer : public FeatureContainer<TournamentOnMap, BaseImpactContainer>,
                            public IVisualProgressContainer {
  COMPONENT_BODY(TournamentContainer)
 public:
  RunnableOrderId OrderId() const override { return RunnableOrderId::TournamentContainer; }
  int UnlocksAtLevelIndex() const override { return ShouldBeActive() ? 0 : NeverUnlocks; }
  bool ShouldRunWhileDisabled() const override { return ShouldBeActive(); }
  BaseVisualProgress* VisualProgress() const override { return visualProgress_.Get(); }
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;

 protected:
  void OnWake() override { ListenTo(*tournamentButton_); }
  void Fill(const TournamentOnMap& tournament) override;

 private:
  Handle<UiButton> tournamentButton_;
  Handle<UiImage> leagueIcon_;
  Handle<RankFace> rank_;
  Handle<BaseVisualProgress> visualProgress_;
};

}  // namespace Quorvel
