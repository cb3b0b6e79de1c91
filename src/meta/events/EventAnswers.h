#pragma once

#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

// What the map's buttons show of the running streak and of free plays over time.
class WinStreakAnswers : public IOnMap<WinStreakOnMap> {
 public:
  std::optional<WinStreakOnMap> Now() const override;
  MapPopup Popup() override;

 private:
  Service<IOnMap> service_{*this};
};

class PlayApartAnswers : public IOnMap<PlayApartOnMap> {
 public:
  std::optional<PlayApartOnMap> Now() const override;
  MapPopup Popup() override;

 private:
  Service<IOnMap> service_{*this};
};

}  // namespace Quorvel
