#pragma once

#include "engine/text/TextMesh.h"
#include "engine/ui/LayoutSource.h"
#include "engine/ui/UiGraphic.h"

namespace Quorvel {

enum class VerticalAlign { Top, Middle, Bottom };

// A text in a UI rectangle or anywhere in the world. All lengths are UI units in both cases (100 are 1 world
// unit), so a label of size 48 looks the same on a card and on a button.
//
//   { "class": "Label", "set": { "text": "Play", "style": "button" } }
//
// Tags are those of ParseTags. The tint multiplies the face only; its alpha fades the whole text. Measures
// are always up to date: there is no layout to force.
class Label : public UiGraphic, public LayoutSource {
  COMPONENT_BODY(Label)
 public:
  Label() : UiGraphic(false) {}

  const std::string& Text() const { return text_; }
  void SetText(std::string text);

  // The style's name in assets/styles/text.json. Setting one ends a style of its own.
  const std::string& StyleName() const { return style_; }
  void SetStyle(std::string name);
  const TextStyle& Style() const;
  // For this label alone, as for skins that put pictures into the letters.
  void SetOwnStyle(TextStyle style);

  float Size() const;        // before it is shrunk to fit
  void SetSize(float size);  // 0 is the style's own
  // From the top of the letters to their foot, in place of the style's face; none gives that back.
  void SetGradient(std::optional<std::pair<Color, Color>> topAndFoot);
  void SetAlign(TextAlign align, VerticalAlign vertical);
  void SetWraps(bool wraps);           // else only line ends break lines
  void SetHasTags(bool hasTags);       // off for what players typed
  void SetBox(const glm::vec2& size);  // for labels without a UI rectangle; 0 is unlimited

  // What the text needs when its lines may be `width` wide; 0 is unlimited.
  glm::vec2 PreferredSize(float width = 0) const;
  int LineCount() const { return static_cast<int>(Layout().Lines.size()); }
  bool Fits() const { return Layout().Fits; }  // into its box
  // Lower left and upper right corner of the last visible character, in the world: a place to fly to. Both
  // are the object's own place when there is none.
  std::array<glm::vec3, 2> LastCharacterCorners() const;
  // Foot and top of the gap before a byte of a text without tags, in the object's own coordinates: where a
  // caret stands.
  std::array<glm::vec2, 2> CaretAt(std::size_t byte) const;
  // Whether the line of such a byte is read from right to left.
  bool IsFromRight(std::size_t byte) const;

  void Draw(DrawList& list) override;
  std::optional<glm::vec4> DrawBox() override;
  LayoutWish WidthWish() const override;
  LayoutWish HeightWish(float width) const override;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  struct ShapeKey {  // what the glyphs depend on
    std::string Text, Style, Font;
    bool HasTags = true, MayBeCut = false;
    std::uint32_t Fonts = 0;
  };
  struct MeshKey {  // and what their corners depend on
    Color Tint;
    std::optional<Color> Top, Foot;
    std::uint32_t Layout = 0;
    friend bool operator==(const MeshKey&, const MeshKey&) = default;
  };

  float UnitScale() const { return Rectangle() ? 1 : 0.01f; }
  glm::vec4 Box() const;  // left, bottom, right, top, in UI units
  LayoutRules Rules(const glm::vec2& box) const;
  const ShapedText& Shaped() const;
  const TextLayout& Layout() const;
  glm::vec2 TopLeft(const TextLayout& layout) const;
  void Changed();
  const TextLayout& LayoutToDraw();

  std::string text_, style_, font_;
  float size_ = 0;
  float smallestSize_ = 0;  // above 0: the text shrinks down to this until it fits
  std::optional<Color> top_, foot_;
  TextAlign align_ = TextAlign::Center;
  VerticalAlign verticalAlign_ = VerticalAlign::Middle;
  TextOverflow overflow_ = TextOverflow::Show;
  bool wraps_ = true;
  bool hasTags_ = true;
  float lineSpacing_ = 0;  // percent of the size, added to the usual distance
  glm::vec2 box_{0};
  TextStyleRef ownStyle_;

  // Caches, renewed when the fields that they come from have changed, whoever wrote them.
  mutable FontBook* fonts_ = nullptr;
  mutable std::optional<ShapeKey> shapeKey_;
  mutable ShapedText shaped_;
  mutable std::optional<LayoutRules> layoutKey_;
  mutable TextLayout layout_;
  mutable std::uint32_t layoutVersion_ = 0;
  mutable std::vector<std::pair<LayoutRules, glm::vec2>> preferred_;
  std::optional<MeshKey> meshKey_;
  TextMesh mesh_;
};

}  // namespace Quorvel
