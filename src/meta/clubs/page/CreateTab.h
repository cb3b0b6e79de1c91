#pragma once

#include "meta/clubs/page/Tab.h"

namespace Quorvel {

class UpdateClubBehaviour;

// Where a player founds a club of his own.
class CreateTab : public Tab {
  COMPONENT_BODY(CreateTab)
 public:
  void Show() override;

 private:
  Handle<UpdateClubBehaviour> updateClubBehaviour_;
};

}  // namespace Quorvel
