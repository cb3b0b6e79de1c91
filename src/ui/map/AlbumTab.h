#pragma once

#include "ui/map/FreezableContainer.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

class Indicator;

// Leads to the album's page of the menu. There while the map has the album's button.
class AlbumTab : public FeatureContainer<AlbumOnMap> {
  COMPONENT_BODY(AlbumTab)
 public:
  void OnClick(std::function<void()> afterAction) override;
  // What the album has to show after a level is its button's.
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;

 protected:
  void OnWake() override { ListenTo(*button_); }
  void Fill(const AlbumOnMap& album) override;

 private:
  Handle<UiButton> button_;
  Handle<Indicator> badge_;
};

}  // namespace Quorvel
