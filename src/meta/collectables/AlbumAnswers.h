#pragma once

#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

// What the album's button on the map shows, and what it opens.
class AlbumAnswers : public Component, public IOnMap<AlbumOnMap> {
  COMPONENT_BODY(AlbumAnswers)
 public:
  std::optional<AlbumOnMap> Now() const override;
  MapPopup Popup() override;
  // Whether a finished mission or a full page waits to be shown. Both are before the player goes on.
  static bool IsSomethingDue();
  Routine AfterLevel(const LevelEndgame& result, TapGate& taps) override;

 private:
  Service<IOnMap> service_{*this};
};

}  // namespace Quorvel
