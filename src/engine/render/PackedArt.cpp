#include "engine/render/PackedArt.h"

#include <zlib.h>

#include "base/Files.h"
#include "base/Log.h"
#include "base/Records.h"

namespace Quorvel {
namespace {

bool LoadPage(const std::filesystem::path& path, int width, int height, const Texture::UseRows& use) {
  const auto packed = Files::Read(path);
  if (!packed) {
    Log::Error("{}", packed.error());
    return false;
  }
  constexpr int rowsAtOnce = 64;
  const std::size_t row = std::size_t(width) * 4;
  std::vector<std::uint8_t> rows(row * rowsAtOnce);
  z_stream stream{};
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed->data()));
  stream.avail_in = static_cast<uInt>(packed->size());
  if (inflateInit(&stream) != Z_OK) throw std::bad_alloc();
  const auto unpack = [&](std::size_t bytes) {
    stream.next_out = rows.data();
    stream.avail_out = static_cast<uInt>(bytes);
    const int state = inflate(&stream, Z_SYNC_FLUSH);
    return state == Z_STREAM_END || (state == Z_OK && stream.avail_out == 0);
  };
  bool isSound = true;
  for (int first = 0; first < height && isSound; first += rowsAtOnce) {
    const int end = std::min(first + rowsAtOnce, height);
    isSound = unpack((end - first) * row) && stream.avail_out == 0;
    if (isSound) use(first, end, rows.data());
  }
  isSound = isSound && unpack(1) && stream.avail_out == 1;  // the end, with its checksum
  inflateEnd(&stream);
  if (!isSound) Log::Error("{} is damaged", path.string());
  return isSound;
}

std::string Check(const PackedArt& art) {
  for (const PackedArt::Page& page : art.Atlases) {
    const bool fits = std::min(page.Width, page.Height) > 1 &&  // small screens take half of it
                      std::max(page.Width, page.Height) <= Picture::MaxSide &&
                      page.Width * page.Height <= Picture::MaxPixels &&
                      std::filesystem::path(page.File).filename() == page.File;
    if (!fits) return fmt::format("atlas \"{}\" is impossible", page.File);
  }
  for (const PackedArt::Picture& sprite : art.Sprites) {
    if (sprite.Atlas < 0 || sprite.Atlas >= static_cast<int>(art.Atlases.size())) {
      return fmt::format("\"{}\" lies in no atlas", sprite.Name);
    }
    const PackedArt::Page& page = art.Atlases[static_cast<std::size_t>(sprite.Atlas)];
    const glm::vec4& area = sprite.Area;
    const bool fits = area.x >= 0 && area.y >= 0 && area.z > 0 && area.w > 0 &&
                      area.x + area.z <= static_cast<float>(page.Width) &&
                      area.y + area.w <= static_cast<float>(page.Height) && sprite.Size.x > 0 &&
                      sprite.Size.y > 0 && sprite.PixelsPerUnit > 0;
    if (!fits) return fmt::format("\"{}\" lies outside its atlas", sprite.Name);
  }
  return {};
}

}  // namespace

std::expected<PackedArt, std::string> PackedArt::Read(const Json& manifest) {
  Reading reading;
  PackedArt art;
  FromJson(manifest, art, reading);
  std::string problem = reading.Problems.empty() ? Check(art) : std::move(reading.Problems.front());
  if (!problem.empty()) return std::unexpected(std::move(problem));
  return art;
}

std::map<std::string, SpriteRef> PackedArt::MakeSprites(const std::filesystem::path& folder) const {
  std::vector<std::shared_ptr<Texture>> pages;
  for (const Page& page : Atlases) {
    const auto load = [path = folder / page.File, width = page.Width, height = page.Height](
                          const Texture::UseRows& use) { return LoadPage(path, width, height, use); };
    pages.push_back(std::make_shared<Texture>(page.File, page.Width, page.Height, load));
  }
  std::map<std::string, SpriteRef> sprites;
  for (const Picture& packed : Sprites) {
    const auto& page = pages[static_cast<std::size_t>(packed.Atlas)];
    const glm::vec4 side(page->Width(), page->Height(), page->Width(), page->Height());
    const glm::vec4& area = packed.Area;
    constexpr float large = 300;  // smaller ones with few pixels are soft shapes
    if (area.z > large && area.z / packed.Size.x * packed.PixelsPerUnit < 90) page->StayWhole();
    auto sprite = std::make_shared<Sprite>();
    sprite->Name = packed.Name;
    sprite->Source = page;
    sprite->Uv = glm::vec4(area.x, area.y + area.w, area.x + area.z, area.y) / side;
    sprite->Size = packed.Size;
    sprite->Pivot = packed.Pivot;
    sprite->Border = packed.Border;
    sprite->PixelsPerUnit = packed.PixelsPerUnit;
    sprites[sprite->Name] = std::move(sprite);
  }
  return sprites;
}

using PackedPicture = PackedArt::Picture;
using PackedPage = PackedArt::Page;
RECORD(PackedPicture, (Name, As("name")), (Atlas, As("atlas")), (Area, As("area")), (Size, As("size")),
       (Pivot, As("pivot")), (Border, As("border")), (PixelsPerUnit, As("pixelsPerUnit")))
RECORD(PackedPage, (File, As("file")), (Width, As("width")), (Height, As("height")), (Size, As("size")))
RECORD(PackedArt, (Atlases, As("atlases")), (Sprites, As("sprites")))

}  // namespace Quorvel
