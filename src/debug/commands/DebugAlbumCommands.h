#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// Fills and empties the sticker album, and lets it end.
class DebugAlbumCommands : public Component {
  COMPONENT_BODY(DebugAlbumCommands)
 public:
  void Finish3Sets();  // every second one
  void FinishAllSets();
  void PutRandomCollectables();
  void ClearCollectablesSets();
  void ShowCollectablesEndPU();              // no album follows
  void ShowCollectablesEndPUOverlapEvent();  // the next one runs already
};

}  // namespace Quorvel
