#pragma once

#include "engine/platform/Window.h"
#include "engine/render/Picture.h"

namespace Quorvel {

// Draws what an engine shows, with Mesa and without a display. Tests look at the pixels, people at the files:
// with KEEP_PICTURES=folder every picture that has a name is kept there as PNG, behind the name of the test
// program.
class Easel {
 public:
  Easel(Engine& engine, glm::ivec2 size);
  void Resize(glm::ivec2 size);
  Picture Take(const std::string& name = {});
  void LoseDevice();  // and get another one, as phones do

  static bool IsLookedAt();  // for pictures that only people can judge
  static void Keep(const Picture& picture, const std::string& name);

 private:
  Engine& engine_;
  std::unique_ptr<Window> window_;
};

}  // namespace Quorvel
