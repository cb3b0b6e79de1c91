#pragma once

#include "engine/Engine.h"
#include "engine/platform/Window.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/DevicePreferences.h"

namespace Quorvel {

struct ProgramOptions {
  glm::ivec2 Size{828, 1104};
  bool HasSound = true;
};

// Where the assets and what the build made of them lie: GAME_ASSETS and GAME_PACKED, else the build's own
// folders.
EngineOptions AssetFolders();

// The engine with a window and a camera, connected with this machine.
class Program {
 public:
  // The error says why there can be no picture.
  static std::expected<std::unique_ptr<Program>, std::string> Start(const ProgramOptions& options);
  ~Program();

  Engine& World() { return engine_; }
  Window& View() { return *window_; }
  // The game itself: a scene of this name with the template "scenes/NAME" in it, which goes on by itself.
  SceneObject* OpenScene(const std::string& name);
  // Makes this template the screen, in place of the last one. None when it can't be made, which is logged.
  SceneObject* Open(const std::string& screenTemplate);

  void Run();  // until the player closes the window
  // Steps of a 60th of a second, as fast as they go.
  void Advance(double seconds);
  void Resize(glm::ivec2 size);  // of what pictures show
  [[nodiscard]] std::expected<void, std::string> SavePicture(const std::filesystem::path& file);

 private:
  Program();

  Engine engine_;
  BuiltInTexts texts_{engine_.Options().Packed};
  DevicePreferences preferences_{engine_.System<Device>()};
  std::unique_ptr<Window> window_;
  Handle<SceneObject> screen_;
  bool hasSound_ = false;
};

// Shows what canvases that fill the window show.
void MakeCamera(Engine& engine);

}  // namespace Quorvel
