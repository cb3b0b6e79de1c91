/*
 * Turns a text and its fields into a drawn mesh through three caches: shaped glyphs, their layout
 * in the box, and coloured corners. Setters store a value and report the change; shaping and
 * layout wait until a measure or Draw asks. Each stage then compares its key with the fields, so
 * values written past the setters are noticed too. Shaped() must run before shaped_ is read, which
 * Layout() takes care of. Lengths stay in UI units until UnitScale() is applied at the end.
 */
#include "engine/text/Label.h"

namespace Quorvel {

ENUM(VerticalAlign, Top, Middle, Bottom)
COMPONENT(Label, UiGraphic,
          FIELDS((text_, As("text")), (style_, As("style")), (font_, As("font")), (size_, As("size")),
                 (smallestSize_, As("smallestSize")), (top_, As("top")), (foot_, As("foot")),
                 (align_, As("align")), (verticalAlign_, As("verticalAlign")), (overflow_, As("overflow")),
                 (wraps_, As("wraps")), (hasTags_, As("hasTags")), (hasTags_, As("tags")),
                 (lineSpacing_, As("lineSpacing")), (box_, As("box"))),
          METHODS(SetText, SetStyle))

namespace {

constexpr float DefaultSize = 40;

// Two triangles for each of n quads.
std::span<const std::uint16_t> QuadTriangles(std::size_t quads) {
  // Shared by all labels and only ever grows, so the loop adds just the missing quads. The span
  // holds until a later call makes the vector grow. Quad 1 gives 4, 5, 6, 4, 6, 7.
  static std::vector<std::uint16_t> triangles;
  for (std::size_t quad = triangles.size() / 6; quad < quads; ++quad) {
    for (const int corner : {0, 1, 2, 0, 2, 3})
      triangles.push_back(static_cast<std::uint16_t>(quad * 4 + corner));
  }
  return std::span(triangles).first(quads * 6);
}

}  // namespace

void Label::Changed() {
  if (Rectangle()) {
    LayoutChanged(Object());
  } else {
    GetEngine().MarkChanged();
  }
}

// A text that is switched off takes no room.
void Label::OnEnabled() {
  UiGraphic::OnEnabled();
  Changed();
}
void Label::OnDisabled() {
  UiGraphic::OnDisabled();
  if (Object().IsActive()) Changed();
}

void Label::SetText(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  Changed();
}
void Label::SetStyle(std::string name) {
  // The same name must still pass while the label has a style of its own, because that style has
  // to end.
  if (name == style_ && !ownStyle_) return;
  style_ = std::move(name);
  ownStyle_ = nullptr;
  // ownStyle_ is no part of ShapeKey, so comparing keys would not notice the change; SetOwnStyle
  // drops the key for the same reason.
  shapeKey_.reset();
  Changed();
}
void Label::SetOwnStyle(TextStyle style) {
  ownStyle_ = std::make_shared<TextStyle>(std::move(style));
  shapeKey_.reset();
  Changed();
}
void Label::SetSize(float size) {
  if (std::exchange(size_, size) != size) Changed();
}
void Label::SetGradient(std::optional<std::pair<Color, Color>> topAndFoot) {
  top_.reset();
  foot_.reset();
  if (topAndFoot) std::tie(top_, foot_) = *topAndFoot;
  // Colours move nothing, so no layout is told; top_ and foot_ are in MeshKey, and the next Draw
  // rebuilds the mesh.
  GetEngine().MarkChanged();
}
// align_ is in LayoutRules, so the next Layout() notices it; verticalAlign_ is applied afterwards,
// in TopLeft.
void Label::SetAlign(TextAlign align, VerticalAlign vertical) {
  align_ = align;
  verticalAlign_ = vertical;
  GetEngine().MarkChanged();
}
void Label::SetWraps(bool wraps) {
  if (std::exchange(wraps_, wraps) != wraps) Changed();
}
void Label::SetHasTags(bool hasTags) {
  if (std::exchange(hasTags_, hasTags) != hasTags) Changed();
}
void Label::SetBox(const glm::vec2& size) {
  if (std::exchange(box_, size) != size) Changed();
}

const TextStyle& Label::Style() const {
  return ownStyle_ ? *ownStyle_ : *GetEngine().System<StyleBook>().Find(style_, &Object());
}
float Label::Size() const {
  if (size_ > 0) return size_;
  const float size = Style().Size;
  return size > 0 ? size : DefaultSize;
}

glm::vec4 Label::Box() const {
  if (const UiRect* rect = Rectangle()) return rect->Box();
  return {-box_ / 2.0f, box_ / 2.0f};
}

// Only for a shaped text, whose style is known.
LayoutRules Label::Rules(const glm::vec2& box) const {
  const float styleSize = shaped_.Looks.front().Style->Size;
  return {.Box = glm::max(box, glm::vec2(0)),
          .Size = size_ > 0       ? size_
                  : styleSize > 0 ? styleSize
                                  : DefaultSize,
          .SmallestSize = smallestSize_,
          .LineSpacing = lineSpacing_,
          .Align = align_,
          .Wraps = wraps_,
          .Overflow = overflow_};
}

const ShapedText& Label::Shaped() const {
  if (!fonts_) fonts_ = &GetEngine().System<FontBook>();
  // Ellipsis is the only overflow that affects shaping; a change between the others costs a new
  // layout alone.
  const bool mayBeCut = overflow_ == TextOverflow::Ellipsis;
  const bool isOld = !shapeKey_ || shapeKey_->Text != text_ || shapeKey_->Style != style_ ||
                     shapeKey_->Font != font_ || shapeKey_->HasTags != hasTags_ ||
                     shapeKey_->MayBeCut != mayBeCut || shapeKey_->Fonts != fonts_->Version();
  if (isOld) {
    shapeKey_ = {text_, style_, font_, hasTags_, mayBeCut, fonts_->Version()};
    StyleBook& styles = GetEngine().System<StyleBook>();
    shaped_ = ShapeText(*fonts_, styles, text_,
                        {ownStyle_ ? ownStyle_ : styles.Find(style_, &Object()), font_, hasTags_, mayBeCut});
    // Neither LayoutRules nor the entries of preferred_ know the text, so results for the old
    // glyphs must go even if the rules are equal.
    layoutKey_.reset();
    preferred_.clear();
  }
  return shaped_;
}

const TextLayout& Label::Layout() const {
  const ShapedText& shaped = Shaped();
  const glm::vec4 box = Box();
  const LayoutRules rules = Rules({box.z - box.x, box.w - box.y});
  if (layoutKey_ != rules) {
    layout_ = LayOut(shaped, rules);
    layoutKey_ = rules;
    ++layoutVersion_;
  }
  return layout_;
}

// The free height is negative when the text is higher than the box, and the text then sticks out.
// With a box from -50 to 50 and a text 40 high, Middle has 60 free and the top lies at 50 - 30 =
// 20.
glm::vec2 Label::TopLeft(const TextLayout& layout) const {
  const glm::vec4 box = Box();
  const float free = box.w - box.y - layout.Extent.y;
  const float share = verticalAlign_ == VerticalAlign::Top      ? 0
                      : verticalAlign_ == VerticalAlign::Middle ? 0.5f
                                                                : 1;
  return {box.x, box.w - free * share};
}

glm::vec2 Label::PreferredSize(float width) const {
  const ShapedText& shaped = Shaped();
  LayoutRules rules = Rules({width, 0});
  // The wish is for the full size; shrinking is left to Layout(), which knows the real box.
  rules.SmallestSize = 0;
  for (const auto& [known, size] : preferred_) {
    if (known == rules) return size;
  }
  // Keeps the last four answers, as width and height are asked for with different rules; the
  // oldest goes first.
  if (preferred_.size() >= 4) preferred_.erase(preferred_.begin());
  preferred_.emplace_back(rules, LayOut(shaped, rules).Extent);
  return preferred_.back().second;
}

LayoutWish Label::WidthWish() const { return {.Preferred = PreferredSize().x}; }
LayoutWish Label::HeightWish(float width) const {
  // A hair more, so that a text that got just its own width isn't broken by rounding.
  return {.Preferred = PreferredSize(width + 0.05f).y};
}

std::array<glm::vec3, 2> Label::LastCharacterCorners() const {
  const TextLayout& layout = Layout();
  if (layout.Pieces.empty()) return {Object().Position(), Object().Position()};
  const PlacedPiece& last = layout.Pieces.back();
  const ShapedText::Piece& piece = shaped_.At(last.Piece);
  const float height = shaped_.Looks[piece.Look].Font->Face().CapHeight() * last.Size;
  const glm::vec2 foot = TopLeft(layout) + last.Origin;
  const auto world = [this](const glm::vec2& point) {
    return Object().TransformPoint(glm::vec3(point * UnitScale(), 0));
  };
  return {world(foot), world(foot + glm::vec2(piece.Advance * last.Size, height))};
}

std::array<glm::vec2, 2> Label::CaretAt(std::size_t byte) const {
  const TextLayout& layout = Layout();
  const float size = layout.Size > 0 ? layout.Size : Size();
  const glm::vec4 box = Box();
  constexpr float hanging = 0.2f;  // room for letters that hang down, in em
  // An empty text has no height: the first letter will make room for itself.
  const float lift = verticalAlign_ == VerticalAlign::Top      ? 0
                     : verticalAlign_ == VerticalAlign::Middle ? 0.5f
                                                               : 1;
  // This place stands when the layout has no lines. With Middle, size 40 and TopLeft at 0, foot.y
  // is (0.5 + 0.2 - 1) * 40 = -12, and the caret reaches from -20 to 20, centred on the box.
  glm::vec2 foot(align_ == TextAlign::Left    ? box.x
                 : align_ == TextAlign::Right ? box.z
                                              : (box.x + box.z) / 2,
                 TopLeft(layout).y + (lift + hanging - 1) * size);
  for (const TextLine& line : layout.Lines) {
    // The last line that begins at or before the byte wins, and the first is taken in any case. A
    // line that begins behind the last piece counts as beginning at the end of the text.
    const bool isEmpty = line.First >= shaped_.Pieces.size();
    if (&line != &layout.Lines.front() &&
        (isEmpty ? shaped_.Plain.size() : shaped_.Pieces[line.First].Place) > byte)
      break;
    foot = TopLeft(layout) + glm::vec2(CaretIn(shaped_, line, size, byte), line.Baseline);
  }
  const float below = hanging * size;
  return {(foot - glm::vec2(0, below)) * UnitScale(), (foot + glm::vec2(0, size - below)) * UnitScale()};
}

bool Label::IsFromRight(std::size_t byte) const {
  bool isFromRight = false;
  for (const ShapedText::Piece& piece : Shaped().Pieces) {
    if (piece.Place > byte) break;
    isFromRight = piece.LineLevel != 0;
  }
  return isFromRight;
}

// When a clip or a template wrote a field, the layout around learns of it here.
const TextLayout& Label::LayoutToDraw() {
  const std::uint32_t before = layoutVersion_;
  const TextLayout& layout = Layout();
  // Version 0 means that nothing was laid out before, so the first layout isn't reported as a
  // change.
  if (before != 0 && before != layoutVersion_ && Rectangle()) LayoutChanged(Object());
  return layout;
}

std::optional<glm::vec4> Label::DrawBox() {
  const TextLayout& layout = LayoutToDraw();
  const glm::vec2 topLeft = TopLeft(layout);
  return (layout.Reach + glm::vec4(topLeft, topLeft)) * UnitScale();
}

void Label::Draw(DrawList& list) {
  const Color whole = WholeTint();
  if (whole.A <= 0 || text_.empty()) return;
  const TextLayout& layout = LayoutToDraw();
  // Alpha and the state's tint stay out of the key and are pushed as a tint below, so a fading
  // label reuses its mesh.
  const MeshKey key{Tint().WithAlpha(1), top_, foot_, layoutVersion_};
  // An incomplete mesh is built anew at each draw until it is complete.
  if (meshKey_ != key || !mesh_.IsComplete) {
    mesh_ = BuildMesh(*fonts_, shaped_, layout, {key.Tint, top_, foot_});
    meshKey_ = key;
  }

  const float scale = UnitScale();
  const glm::mat4& world = Object().WorldMatrix();
  const glm::vec3 right = glm::vec3(world[0]) * scale, up = glm::vec3(world[1]) * scale;
  const glm::vec2 topLeft = TopLeft(layout);
  const glm::vec3 origin = glm::vec3(world[3]) + right * topLeft.x + up * topLeft.y;
  const bool isTinted = whole.A < 1 || StateTint() != Color();
  if (isTinted) list.PushTint(StateTint().WithAlpha(whole.A));
  static std::vector<DrawVertex> corners;
  for (const TextMesh::Batch& batch : mesh_.Batches) {
    corners.resize(batch.End - batch.First);
    for (std::size_t i = 0; i < corners.size(); ++i) {
      // Corners are kept relative to the text's top left in UI units, so an object that moves
      // needs no new mesh.
      const DrawVertex& corner = mesh_.Corners[batch.First + i];
      corners[i] = {origin + right * corner.Position.x + up * corner.Position.y, corner.Uv, corner.Color,
                    corner.Effect};
    }
    if (batch.Fill) {
      // The picture lies over the whole text.
      const glm::vec2 half = glm::max(layout.Extent / 2.0f, glm::vec2(1));
      const glm::vec4 box = Box();
      const float middle = align_ == TextAlign::Left    ? box.x + half.x
                           : align_ == TextAlign::Right ? box.z - half.x
                                                        : (box.x + box.z) / 2;
      // Maps the square from -1 to 1 onto the text: an extent of 200 by 40 gives half sides of 100
      // and 20. The fill takes the inverse, and the cross product supplies the third axis, without
      // which there would be none.
      glm::mat4 toWorld(1);
      toWorld[0] = glm::vec4(right * half.x, 0);
      toWorld[1] = glm::vec4(up * half.y, 0);
      toWorld[2] = glm::vec4(glm::cross(glm::vec3(toWorld[0]), glm::vec3(toWorld[1])), 0);
      toWorld[3] = glm::vec4(glm::vec3(world[3]) + right * middle + up * (topLeft.y - half.y), 1);
      // Leaves before PushFill, so that pushes and pops stay paired.
      if (glm::determinant(toWorld) == 0) continue;  // too flat to be seen
      list.PushFill({batch.Fill->Source, batch.Fill->Uv, glm::inverse(toWorld)});
    }
    list.Mesh(batch.Sheet, corners, QuadTriangles(corners.size() / 4));
    if (batch.Fill) list.PopFill();
  }
  if (isTinted) list.PopTint();
}

}  // namespace Quorvel
