/*
 * Runs the whole program without a visible screen and pushes one escape key into SDL's queue,
 * which must reach the back listener once. The routine that quits is started before Run, which
 * would otherwise not return.
 */
#include <gtest/gtest.h>
#include <SDL.h>

#include "app/Program.h"
#include "base/Files.h"
#include "engine/input/InputSystem.h"
#include "engine/render/Camera.h"

using namespace Quorvel;

namespace {

Routine QuitSoon(Engine* engine) {
  for (int frame = 0; frame < 3; ++frame) co_yield nullptr;
  engine->Quit();
}

}  // namespace

TEST(Program, HandsTheGameWhatThePlayerDoesInItsWindow) {
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  ::setenv("GAME_DATA", Files::PersistentFolder().c_str(), true);
  const auto program = Program::Start({.HasSound = false});
  ASSERT_TRUE(program) << program.error();
  Engine& world = (*program)->World();
  int calls = 0;
  const Subscription backKey = world.System<InputSystem>().ListenToBack(0, [&] { return ++calls > 0; });
  world.FindFirst<Camera>()->StartRoutine(QuitSoon(&world));
  SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
  SDL_Event escape{};
  // SDL_Event is a union, so the type set in its key member is also the event's own.
  escape.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_ESCAPE}};
  SDL_PushEvent(&escape);
  (*program)->Run();
  EXPECT_EQ(calls, 1);
}
