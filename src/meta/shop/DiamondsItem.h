#pragma once

#include "engine/text/Label.h"

namespace Quorvel {

// The player's diamonds, always as many as there are.
class DiamondsItem : public Component {
  COMPONENT_BODY(DiamondsItem)
 protected:
  void OnStart() override;

 private:
  void UpdateDiamondAmount();
  Handle<Label> diamondsText_;
  Subscription changes_;
};

}  // namespace Quorvel
