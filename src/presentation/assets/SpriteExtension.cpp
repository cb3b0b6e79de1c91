#include "presentation/assets/SpriteExtension.h"

#include "core/MD5Utility.h"

namespace Quorvel {
namespace {

std::string HashOf(const SpriteRef& sprite) {
  if (!sprite || !sprite->Source) return "";
  const Texture& texture = *sprite->Source;
  const std::size_t size = static_cast<std::size_t>(texture.Width()) *
                           static_cast<std::size_t>(texture.Height()) *
                           static_cast<std::size_t>(texture.BytesPerPixel());
  std::string hash;
  texture.Read([&](const std::uint8_t* pixels) {
    hash = MD5Utility::GetMD5Hash({reinterpret_cast<const char*>(pixels), size});
  });
  return fmt::format("{}x{} {}", texture.Width(), texture.Height(), hash);
}

}  // namespace

bool SpriteExtension::HasSameHashAs(const SpriteRef& first, const SpriteRef& second) {
  return first == second || HashOf(first) == HashOf(second);
}

}  // namespace Quorvel
