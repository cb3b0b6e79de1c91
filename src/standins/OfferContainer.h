#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// Stands for the widget that shows an offer: there is none.
class OfferContainer : public Component {
  COMPONENT_BODY(OfferContainer)
 public:
  void RefreshContent(bool /*forced*/) {}
  bool IsActivated() const { return false; }
};

}  // namespace Quorvel
