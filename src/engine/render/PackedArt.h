#pragma once

#include <expected>
#include <filesystem>

#include "base/Json.h"
#include "engine/render/Sprite.h"

namespace Quorvel {

// Pictures that tools/art has packed into pages, as its manifest names them.
struct PackedArt {
  struct Page {
    std::string File;
    int Width = 0, Height = 0;
    std::int64_t Size = 0;  // of the file in bytes, where it has to be fetched
  };
  struct Picture {
    std::string Name;
    int Atlas = 0;      // the place of its page
    glm::vec4 Area{0};  // left, top, width, height in the page
    glm::vec2 Size{0}, Pivot{0.5f};
    glm::vec4 Border{0};
    float PixelsPerUnit = 100;
  };
  std::vector<Page> Atlases;
  std::vector<Picture> Sprites;

  // The error names what is wrong: a picture outside its page, or a page that is too large. Safe on any
  // thread.
  static std::expected<PackedArt, std::string> Read(const Json& manifest);
  // Of pages that lie in the folder, now or later.
  std::map<std::string, SpriteRef> MakeSprites(const std::filesystem::path& folder) const;
};

}  // namespace Quorvel
