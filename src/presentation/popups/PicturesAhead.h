#pragma once

#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"

namespace Quorvel {

// For what a popup shows a moment after it has come: else that would be there some frames before its
// pictures. The popup's way in waits for what was asked for before it.
void LoadPicturesAhead(const SceneObject& object);  // of all images below, hidden ones too
void LoadPicturesAhead(const SpriteAtlas& atlas);

}  // namespace Quorvel
