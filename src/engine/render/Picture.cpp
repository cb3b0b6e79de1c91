#include "engine/render/Picture.h"

#include <SDL_image.h>

#include "base/Files.h"

namespace Quorvel {
namespace {

int BigEndian(std::string_view bytes, std::size_t at, int count) {
  std::uint32_t value = 0;
  for (int i = 0; i < count; ++i) value = value << 8 | static_cast<std::uint8_t>(bytes[at + i]);
  return static_cast<int>(std::min<std::uint32_t>(value, 0x7fffffff));
}

// What a header promises, read before anything is allocated. {0, 0} when it is damaged.
std::pair<int, int> PngSize(std::string_view bytes) {
  if (bytes.size() < 24 || bytes.substr(12, 4) != "IHDR") return {0, 0};
  return {BigEndian(bytes, 16, 4), BigEndian(bytes, 20, 4)};
}
std::pair<int, int> JpegSize(std::string_view bytes) {
  std::size_t at = 2;
  while (at + 9 < bytes.size()) {
    const int marker = BigEndian(bytes, at, 2);
    if (marker == 0xffff) {  // padding
      ++at;
      continue;
    }
    const bool isFrame =
        marker >= 0xffc0 && marker <= 0xffcf && marker != 0xffc4 && marker != 0xffc8 && marker != 0xffcc;
    if (isFrame) return {BigEndian(bytes, at + 7, 2), BigEndian(bytes, at + 5, 2)};
    // Those without a length: decoders would go on elsewhere than we do.
    if (marker <= 0xff01 || (marker >= 0xffd0 && marker <= 0xffd9)) break;
    at += 2 + static_cast<std::size_t>(BigEndian(bytes, at + 2, 2));
  }
  return {0, 0};
}

}  // namespace

std::expected<Picture, std::string> Picture::Decode(std::string_view bytes) {
  const bool isPng = bytes.starts_with("\x89PNG\r\n\x1a\n"), isJpeg = bytes.starts_with("\xff\xd8\xff");
  if (!isPng && !isJpeg) return std::unexpected("neither PNG nor JPEG");
  const auto [width, height] = isPng ? PngSize(bytes) : JpegSize(bytes);
  if (width <= 0 || height <= 0) return std::unexpected("damaged header");
  if (width > MaxSide || height > MaxSide || width * height > MaxPixels) {
    return std::unexpected(fmt::format("{} x {} pixels are more than allowed", width, height));
  }
  SDL_RWops* source = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
  SDL_Surface* loaded = IMG_LoadTyped_RW(source, 1, isPng ? "PNG" : "JPG");
  if (!loaded) return std::unexpected(fmt::format("damaged picture: {}", IMG_GetError()));
  SDL_Surface* surface = SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0);
  SDL_FreeSurface(loaded);
  if (!surface) return std::unexpected(fmt::format("unusable picture: {}", SDL_GetError()));
  Picture picture(surface->w, surface->h);
  for (int y = 0; y < surface->h; ++y) {
    std::memcpy(picture.At(0, y),
                static_cast<std::uint8_t*>(surface->pixels) + std::size_t(y) * surface->pitch,
                std::size_t(surface->w) * 4);
  }
  SDL_FreeSurface(surface);
  return picture;
}

std::string Picture::EncodePng() const {
  if (Width <= 0 || Height <= 0) return {};
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t*>(Pixels.data()), Width,
                                                            Height, 32, Width * 4, SDL_PIXELFORMAT_RGBA32);
  // Uncompressed pixels plus room for headers are the most that a PNG takes.
  std::string bytes(Pixels.size() + Pixels.size() / 64 + static_cast<std::size_t>(Height) + 4096, '\0');
  SDL_RWops* target = SDL_RWFromMem(bytes.data(), static_cast<int>(bytes.size()));
  const bool written = surface && IMG_SavePNG_RW(surface, target, 0) == 0;
  bytes.resize(written ? static_cast<std::size_t>(SDL_RWtell(target)) : 0);
  SDL_RWclose(target);
  SDL_FreeSurface(surface);
  return bytes;
}

std::expected<Picture, std::string> Picture::Read(const std::filesystem::path& path) {
  const auto bytes = Files::Read(path);
  return bytes ? Decode(*bytes) : std::unexpected(bytes.error());
}

std::expected<void, std::string> Picture::WritePng(const std::filesystem::path& path) const {
  const std::string bytes = EncodePng();
  if (bytes.empty()) return std::unexpected("the picture could not be encoded");
  return Files::Write(path, bytes);
}

Picture Picture::Scaled(int width, int height) const {
  Picture scaled(width, height);
  if (Width <= 0 || Height <= 0) return scaled;
  for (int y = 0; y < height; ++y) {
    const int top = y * Height / height, bottom = std::max(top + 1, (y + 1) * Height / height);
    for (int x = 0; x < width; ++x) {
      const int left = x * Width / width, right = std::max(left + 1, (x + 1) * Width / width);
      std::uint64_t sum[4] = {};
      for (int v = top; v < bottom; ++v) {
        for (int u = left; u < right; ++u) {
          const std::uint8_t* pixel = At(u, v);
          for (int part = 0; part < 3; ++part) sum[part] += std::uint64_t{pixel[part]} * pixel[3];
          sum[3] += pixel[3];
        }
      }
      std::uint8_t* target = scaled.At(x, y);
      const auto area = static_cast<std::uint64_t>((bottom - top) * (right - left));
      for (int part = 0; part < 3; ++part) {
        target[part] = static_cast<std::uint8_t>(sum[3] ? sum[part] / sum[3] : 0);
      }
      target[3] = static_cast<std::uint8_t>(sum[3] / area);
    }
  }
  return scaled;
}

}  // namespace Quorvel
