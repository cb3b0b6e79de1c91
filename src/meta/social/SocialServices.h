#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

class ClubNewsOnMap;
class CrownRunRankingOnMap;
class TournamentRankingOnMap;

// What other players mean for the map, for the whole run of the program.
class SocialServices : public Component {
  COMPONENT_BODY(SocialServices)
 public:
  ~SocialServices() override;

 protected:
  void OnWake() override;

 private:
  std::unique_ptr<ClubNewsOnMap> clubs_;
  std::unique_ptr<TournamentRankingOnMap> tournament_;
  std::unique_ptr<CrownRunRankingOnMap> crownRun_;
};

}  // namespace Quorvel
