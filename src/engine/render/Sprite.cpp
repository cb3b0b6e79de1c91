#include "engine/render/Sprite.h"

#include "base/Records.h"
#include "engine/render/SpriteLibrary.h"

namespace Quorvel {

SpriteRef MakeSprite(std::string name, const Picture& picture, float pixelsPerUnit) {
  auto sprite = std::make_shared<Sprite>();
  sprite->Source = Texture::From(name, picture);
  sprite->Name = std::move(name);
  sprite->Size = {picture.Width, picture.Height};
  sprite->PixelsPerUnit = pixelsPerUnit;
  return sprite;
}

ValueType ValueTraits<SpriteRef>::Describe() {
  static constexpr CustomAccess access{
      [](void* value, const Json& json, Reading& reading) {
        if (!json.IsText() && !json.IsNull()) {
          reading.Refuse("expected the name of a picture");
          return false;
        }
        const std::string& name = json.Text();
        *static_cast<SpriteRef*>(value) =
            name.empty() ? nullptr : Engine::Current().System<SpriteLibrary>().Get(name);
        return true;
      },
      [](const void* value, const JsonRules&) {
        const auto& sprite = *static_cast<const SpriteRef*>(value);
        return sprite ? Json(sprite->Name) : Json();
      },
      [](void* to, const void* from) {
        *static_cast<SpriteRef*>(to) = *static_cast<const SpriteRef*>(from);
      }};
  ValueType type{.Kind = ValueKind::Custom, .Size = sizeof(SpriteRef), .Cpp = &typeid(SpriteRef)};
  type.Custom = &access;
  return type;
}

}  // namespace Quorvel
