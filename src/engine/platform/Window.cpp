#include "engine/platform/Window.h"

#include <SDL.h>

#include "base/Log.h"

namespace Quorvel {
namespace {

std::unexpected<std::string> Failure(std::string_view what) {
  return std::unexpected(fmt::format("{}: {}", what, SDL_GetError()));
}

}  // namespace

std::expected<std::unique_ptr<Window>, std::string> Window::Open(const std::string& title, glm::ivec2 size) {
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return Failure("no window system");
  std::unique_ptr<Window> window(new Window());
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  SDL_Rect free;
  if (window->HasDisplay() && SDL_GetDisplayUsableBounds(0, &free) == 0) {
    constexpr float titleBar = 40;
    const float fit = std::min(
        {1.0f, static_cast<float>(free.w) / size.x, (static_cast<float>(free.h) - titleBar) / size.y});
    size = glm::ivec2(glm::vec2(size) * std::max(fit, 0.1f));
  }
  window->window_ =
      SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                       SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!window->window_) return Failure("no window");
  window->context_ = SDL_GL_CreateContext(window->window_);
  if (!window->context_) return Failure("no OpenGL ES 2");
  SDL_GL_SetSwapInterval(1);
  return window;
}

Window::~Window() {
  if (context_) SDL_GL_DeleteContext(context_);
  if (window_) SDL_DestroyWindow(window_);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool Window::HasDisplay() const {
  const char* driver = SDL_GetCurrentVideoDriver();
  return driver && std::string_view(driver) != "offscreen" && std::string_view(driver) != "dummy";
}

glm::ivec2 Window::PixelSize() const {
  glm::ivec2 size(0);
  SDL_GL_GetDrawableSize(window_, &size.x, &size.y);
  return size;
}

void Window::Show() { SDL_GL_SwapWindow(window_); }

void ShowMessage(const std::string& title, const std::string& text) {
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

}  // namespace Quorvel
