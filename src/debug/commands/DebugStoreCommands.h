#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// What becomes of the next purchases for money. The store of this device lists nothing by itself.
class DebugStoreCommands : public Component {
  COMPONENT_BODY(DebugStoreCommands)
 public:
  void OnStoreChosen(int option);  // nothing listed, then as StoreInProcess::Behaviour
};

}  // namespace Quorvel
