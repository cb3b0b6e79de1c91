#pragma once

#include <cstdint>
#include <expected>
#include <filesystem>
#include <glm/glm.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace Quorvel {

// Pixels in memory: red, green, blue, alpha, one byte each, not premultiplied, the top row first.
struct Picture {
  int Width = 0, Height = 0;
  std::vector<std::uint8_t> Pixels;

  Picture() = default;
  Picture(int width, int height) : Width(width), Height(height), Pixels(std::size_t(width) * height * 4) {}
  std::uint8_t* At(int x, int y) { return &Pixels[(std::size_t(y) * Width + x) * 4]; }
  const std::uint8_t* At(int x, int y) const { return &Pixels[(std::size_t(y) * Width + x) * 4]; }

  // PNG or JPEG; safe on any thread. Refuses what is broken, and what is too large before its memory is
  // taken. tools/content/publish.py knows the limit for pixels, too.
  static constexpr int MaxSide = 8192, MaxPixels = 4096 * 4096;
  static std::expected<Picture, std::string> Decode(std::string_view bytes);
  static std::expected<Picture, std::string> Read(const std::filesystem::path& path);
  std::string EncodePng() const;
  [[nodiscard]] std::expected<void, std::string> WritePng(const std::filesystem::path& path) const;

  Picture Scaled(int width, int height) const;  // averages when it shrinks
};

}  // namespace Quorvel
