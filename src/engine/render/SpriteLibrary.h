#pragma once

#include <functional>
#include <set>
#include <unordered_map>

#include "engine/Engine.h"
#include "engine/render/Sprite.h"

namespace Quorvel {

// All pictures by name: those that the build packed from assets/art, and those entered at run time.
class SpriteLibrary final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Draw;
  explicit SpriteLibrary(Engine& engine);

  // Never none: a missing picture is a placeholder that shows its name, and is reported once.
  SpriteRef Get(const std::string& name);
  SpriteRef Find(const std::string& name) const;  // none when it is missing
  // Replaces an older one of the same name; objects that hold the old one keep it.
  void Add(SpriteRef sprite);
  void Remove(const std::string& name);
  std::vector<std::string> Names() const;  // sorted

  // Enters the pictures of a packed folder (its manifest.json and atlases), which may arrive late. The error
  // names the file and what is wrong with it; then nothing was entered.
  [[nodiscard]] std::expected<void, std::string> LoadPacked(const std::filesystem::path& folder);

 private:
  std::unordered_map<std::string, SpriteRef> sprites_;
  std::unordered_map<std::string, SpriteRef> placeholders_;
};

}  // namespace Quorvel
