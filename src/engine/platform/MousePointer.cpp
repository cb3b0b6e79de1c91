#include "engine/platform/MousePointer.h"

#include <SDL.h>

#include "engine/render/Picture.h"

namespace Quorvel {

void SetMousePointer(const Picture* picture) {
  constexpr int most = 128;  // systems refuse larger ones
  static SDL_Cursor* shown = nullptr;
  SDL_Cursor* next = nullptr;
  if (picture && picture->Width > 0 && picture->Height > 0) {
    const int side = std::max(picture->Width, picture->Height);
    Picture small = side <= most ? *picture
                                 : picture->Scaled(std::max(1, picture->Width * most / side),
                                                   std::max(1, picture->Height * most / side));
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(small.Pixels.data(), small.Width, small.Height,
                                                              32, small.Width * 4, SDL_PIXELFORMAT_RGBA32);
    next = surface ? SDL_CreateColorCursor(surface, 0, 0) : nullptr;
    SDL_FreeSurface(surface);
  }
  SDL_SetCursor(next ? next : SDL_GetDefaultCursor());
  if (SDL_Cursor* before = std::exchange(shown, next)) SDL_FreeCursor(before);
}

}  // namespace Quorvel
