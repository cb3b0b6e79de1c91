#pragma once

#include "engine/render/Sprite.h"

namespace Quorvel::SpriteExtension {

// Whether two sprites show the same picture. Whole textures are compared, whatever part of them a sprite
// shows. None is like none alone.
bool HasSameHashAs(const SpriteRef& first, const SpriteRef& second);

}  // namespace Quorvel::SpriteExtension
