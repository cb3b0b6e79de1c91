#pragma once

#include "backend/records/BasicClubRecords.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// A club's picture, with a wreath around it when the club has won the last crown run.
class ClubBadge : public Component {
  COMPONENT_BODY(ClubBadge)
 public:
  void SetBadge(int badgeId);
  void SetClubProfile(const BasicClubProfile& clubProfile, bool canShowLaurelWreath);

 private:
  Handle<UiImage> badgeImage_;
  Handle<SceneObject> laurelWreathGO_;
};

}  // namespace Quorvel
