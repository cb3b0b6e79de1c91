#include "tests/kit/Easel.h"

#include <cerrno>

#include "engine/render/DrawSystem.h"
#include "engine/render/GlBackEnd.h"

namespace Quorvel {
namespace {

std::unique_ptr<Window> OpenWindow() {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  auto opened = Window::Open("test", {64, 64});  // pictures have sizes of their own
  if (!opened) throw std::runtime_error(opened.error());
  return std::move(*opened);
}

}  // namespace

Easel::Easel(Engine& engine, glm::ivec2 size) : engine_(engine), window_(OpenWindow()) {
  engine.System<DrawSystem>().SetBackEnd(std::make_unique<GlBackEnd>());
  Resize(size);
}

void Easel::Resize(glm::ivec2 size) { engine_.System<DrawSystem>().SetViewSize(size); }

void Easel::LoseDevice() {
  window_.reset();
  window_ = OpenWindow();
}

Picture Easel::Take(const std::string& name) {
  auto picture = engine_.System<DrawSystem>().TakePicture();
  if (!picture) throw std::runtime_error(picture.error());
  if (!name.empty()) Keep(*picture, name);
  return std::move(*picture);
}

bool Easel::IsLookedAt() { return std::getenv("KEEP_PICTURES") != nullptr; }

void Easel::Keep(const Picture& picture, const std::string& name) {
  if (!IsLookedAt()) return;
  const auto kept = picture.WritePng(
      fmt::format("{}/{}-{}.png", std::getenv("KEEP_PICTURES"), program_invocation_short_name, name));
  if (!kept) throw std::runtime_error(kept.error());
}

}  // namespace Quorvel
