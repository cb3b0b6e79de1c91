#pragma once

#include "engine/Engine.h"
#include "engine/platform/Window.h"

namespace Quorvel {

struct ProgramOptions {
  glm::ivec2 Size{621, 1104};
  bool HasSound = true;
};

// The engine with a window, a camera and a canvas over all of it, connected with this machine.
class Program {
 public:
  // The error says why there can be no picture.
  static std::expected<std::unique_ptr<Program>, std::string> Start(const ProgramOptions& options);
  ~Program();

  Engine& World() { return engine_; }
  SceneObject& Screen() { return *screen_; }  // the canvas
  Window& View() { return *window_; }

  void Run();  // until the player closes the window
  // Steps of a 60th of a second, as fast as they go.
  void Advance(double seconds);
  void Resize(glm::ivec2 size);  // of what pictures show
  [[nodiscard]] std::expected<void, std::string> SavePicture(const std::filesystem::path& file);

 private:
  Program();

  Engine engine_;
  std::unique_ptr<Window> window_;
  std::unique_ptr<class PlainAudio> audio_;
  SceneObject* screen_ = nullptr;
};

// Where the assets and what the build made of them lie: GAME_ASSETS and GAME_PACKED, else the build's own
// folders.
EngineOptions AssetFolders();
// A camera that shows the reference screen, and a canvas that fills it.
SceneObject& MakeScreen(Engine& engine);

}  // namespace Quorvel
