#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// Stands for the invitations that players send: nobody was invited.
class ReferralHelper : public Component {
  COMPONENT_BODY(ReferralHelper)
 public:
  void UpdateReferralState() {}  // tells the servers how far an invited player has come
};

}  // namespace Quorvel
