#pragma once

#include <expected>
#include <memory>
#include <string>

#include "engine/platform/Device.h"
#include "engine/platform/InputEvent.h"

struct SDL_Window;
union SDL_Event;

namespace Quorvel {

// The one window of the program, with an OpenGL ES 2 context that is current on this thread. Without a
// display it opens all the same and draws in memory.
class Window {
 public:
  // The size is the most it takes; a small screen gives a smaller window of the same shape.
  static std::expected<std::unique_ptr<Window>, std::string> Open(const std::string& title, glm::ivec2 size);
  ~Window();
  Window(const Window&) = delete;

  bool HasDisplay() const;  // whether anybody can see it
  glm::ivec2 PixelSize() const;
  void Show();  // brings what was drawn to the screen
  SDL_Window* Handle() const { return window_; }

 private:
  Window() = default;
  SDL_Window* window_ = nullptr;
  void* context_ = nullptr;
};

// Says something to the player before there is a game that could: in a box, where there is a display.
void ShowMessage(const std::string& title, const std::string& text);

// Connects the device of the engine with this machine: facts, clipboard, browser, and the folders of the
// named program. The environment variable GAME_DATA puts both folders elsewhere.
void ConnectToSystem(Device& device, const std::string& program);

// Steps the engine until it quits: at most 60 times a second, and not at all while the window is hidden.
// Reports focus, pause, quit and low memory, and writes the preferences before the program may be ended.
class GameLoop {
 public:
  GameLoop(Engine& engine, Window& window) : engine_(engine), window_(window) {}

  std::function<void(const InputEvent&)> OnInput;
  std::function<void(glm::ivec2 pixels)> OnResized;  // also called when Run begins
  void Run();

 private:
  void Handle(const SDL_Event& event);
  void HandleWindow(const SDL_Event& event);
  void HandleKey(const SDL_Event& event);
  void Send(InputEvent event);
  void SendFinger(InputEvent::Kind what, const SDL_Event& event);
  void SetPaused(bool isPaused);
  void Keep();
  glm::vec2 ToPixels(int x, int y) const;

  Engine& engine_;
  Window& window_;
  bool isPaused_ = false;
  glm::vec2 pointer_{0};  // the mouse
};

}  // namespace Quorvel
