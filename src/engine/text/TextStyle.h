#pragma once

#include "base/Color.h"
#include "engine/Engine.h"
#include "engine/render/Sprite.h"

namespace Quorvel {

// All lengths in em, so that a style looks the same at every size. Outlines and shadows end FieldReach
// (0.18 em) around the letter.
struct TextOutline {
  ::Quorvel::Color Color{0, 0, 0, 1};
  float Width = 0;
  SpriteRef Picture;  // in place of the colour, spread over the whole text
};
struct TextShadow {
  ::Quorvel::Color Color{0, 0, 0, 0};
  glm::vec2 Offset{0};
  float Width = 0;     // beyond the outline
  float Softness = 0;  // 0 has a sharp rim, 1 fades over the whole reach
};

// How letters are painted: the shadow first, then the outline, then the face, each for the whole text.
struct TextStyle {
  std::string Name;
  std::string Font;  // "" is the label's font
  float Size = 0;    // for labels that don't say one, in UI units
  Color Face;
  std::optional<Color> FaceBelow;  // the face fades from Face at the top of capitals to this at their foot
  SpriteRef FacePicture;
  float Weight = 0;         // makes the face bolder, or thinner when below 0
  float Spacing = 0;        // between letters
  bool EvenDigits = false;  // all of one width, so that counters and clocks stand still
  TextOutline Outline;
  TextShadow Shadow;
};
using TextStyleRef = std::shared_ptr<const TextStyle>;

// The named styles of assets/styles/text.json. Texts name them in tags, templates in their labels.
class StyleBook final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Layout;
  explicit StyleBook(Engine& engine);

  // The style "plain" when there is none of that name, which is reported once, with who asked for it.
  const TextStyleRef& Find(const std::string& name, const SceneObject* asker = nullptr);
  void Add(TextStyleRef style);  // replaces one of the same name
  // The picture that texts name in <sprite="GoldCoin" index=0>; never none.
  SpriteRef Picture(const std::string& name, int index) const;
  void SetPicture(const std::string& name, SpriteRef picture);      // of texts that are written from now on
  const std::vector<std::string>& Names() const { return names_; }  // in the file's order, aliases last

 private:
  void Load(const std::filesystem::path& file);
  Engine& engine_;
  std::unordered_map<std::string, TextStyleRef> styles_;
  std::unordered_map<std::string, std::string> pictures_;
  std::unordered_map<std::string, SpriteRef> givenPictures_;
  std::vector<std::string> names_;
  TextStyleRef plain_;
};

}  // namespace Quorvel
