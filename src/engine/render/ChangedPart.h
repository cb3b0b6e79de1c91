#pragma once

#include "engine/render/DrawList.h"

namespace Quorvel {

// Compares each picture with the one before, so that a slow device draws only the part that looks different.
class ChangedPart {
 public:
  // Left, bottom, right and top as parts of the picture; the whole of it when that can't be told, and none
  // (right below left) when nothing has changed.
  glm::vec4 Since(const DrawList& list);

 private:
  struct Call {
    std::size_t Look = 0;  // of all but its corners
    DrawCall What;         // its textures may be gone
  };
  std::size_t passes_ = 0;
  std::vector<Call> calls_;
  std::vector<DrawVertex> corners_;
};

}  // namespace Quorvel
