#pragma once

#include "engine/ui/UiImage.h"

namespace Quorvel {

// The six sides of a die that turns in space: those that look away are hidden, the others lie more or less in
// the light.
class DieFaces : public Component {
  COMPONENT_BODY(DieFaces)
 protected:
  void OnEnabled() override { shown_ = 0; }
  void OnFrame() override;

 private:
  std::vector<Handle<UiImage>> faces_;
  std::uint32_t shown_ = 0;
};

}  // namespace Quorvel
