#include "presentation/popups/PicturesAhead.h"

#include <set>

#include "engine/render/DrawSystem.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {
namespace {

void Load(const std::set<TextureRef>& pages) {
  RenderBackEnd& backEnd = Engine::Current().System<DrawSystem>().BackEnd();
  for (const TextureRef& page : pages) backEnd.LoadAhead(page);
}

}  // namespace

void LoadPicturesAhead(const SceneObject& object) {
  std::set<TextureRef> pages;
  for (const UiImage* image : object.AllBelow<UiImage>(true)) {
    if (const SpriteRef& sprite = image->ShownSprite()) pages.insert(sprite->Source);
  }
  Load(pages);
}

void LoadPicturesAhead(const SpriteAtlas& atlas) {
  std::set<TextureRef> pages;
  for (const auto& [name, sprite] : atlas.Sprites) pages.insert(sprite->Source);
  Load(pages);
}

}  // namespace Quorvel
