#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/Types.h"
#include "engine/render/Texture.h"

namespace Quorvel {

// A picture with the facts that drawing needs: a part of a texture, mostly of an atlas.
struct Sprite {
  std::string Name;
  TextureRef Source;
  glm::vec4 Uv{0, 1, 1, 0};  // left, bottom, right, top in the texture, whose top is 0
  glm::vec2 Size{0};         // in the pixels it was designed in, whatever the texture's resolution
  glm::vec2 Pivot{0.5f};     // 0, 0 is the bottom left
  float PixelsPerUnit = 100;
  glm::vec4 Border{0};  // left, bottom, right, top in pixels: what nine-slices do not stretch
  bool IsPlaceholder = false;

  glm::vec2 WorldSize() const { return Size / PixelsPerUnit; }
};
// In documents the sprite's name: "cards/back". Null and "" are none.
using SpriteRef = std::shared_ptr<const Sprite>;

// Pictures that come and go together.
struct SpriteAtlas {
  std::string Name;
  std::map<std::string, SpriteRef> Sprites;
  SpriteRef Find(const std::string& name) const {
    const auto found = Sprites.find(name);
    return found == Sprites.end() ? nullptr : found->second;
  }
};
using AtlasRef = std::shared_ptr<const SpriteAtlas>;

// The whole picture as a sprite, as for photos that arrived over the network.
SpriteRef MakeSprite(std::string name, const Picture& picture, float pixelsPerUnit = 100);

template <>
struct ValueTraits<SpriteRef> {
  static ValueType Describe();
};

}  // namespace Quorvel
