/*
 * Shapes a text into pieces measured in em, then arranges these in lines without shaping again for
 * another size or box. ShapeText splits tags into looks and plain bytes, lets Shaper turn them
 * into glyphs, and marks directions and places for line breaks. LayOut tries sizes with one
 * Arranger for each pass, evens out centred lines and then places what can be seen. Lines and
 * placed pieces refer to the ShapedText by index, so it must stay unchanged while its layouts are
 * in use. In turned text, FromLeftToRight gives the order that placing and carets share.
 */
#include "engine/text/TextLayout.h"

#include "base/Utf8.h"
#include "engine/text/Directions.h"
#include "engine/text/LineBreaks.h"

namespace Quorvel {
namespace {

constexpr std::size_t MaxBytes = 60000;  // a longer text is cut
constexpr float LineHeight = 1.2f;       // in em
constexpr float PictureHeight = 1.25f;   // of inline pictures, in em
constexpr float LargestSize = 4000;      // tags may ask for more
constexpr std::string_view ObjectCharacter = "\xef\xbf\xbc";

bool IsSkinTone(char32_t character) { return character >= 0x1F3FB && character <= 0x1F3FF; }
// What joins emoji or chooses their look: rather nothing than a box.
bool IsPartOfEmoji(char32_t character) {
  return character == 0x200D || (character >= 0xFE00 && character <= 0xFE0F) || IsSkinTone(character) ||
         (character >= 0xE0000 && character < 0xE0200);
}

// Steps back over continuation bytes, so that the cut doesn't split a character: if one of three
// bytes begins at 59999, the text ends at 59999 and not at 60000.
std::string_view Cut(std::string_view text) {
  if (text.size() <= MaxBytes) return text;
  std::size_t end = MaxBytes;
  while (end > 0 && (text[end] & 0xc0) == 0x80) --end;
  return text.substr(0, end);
}

// Appends to Pieces of the text it was given. Plain and the look must be there before Shape is
// called, since both are read through the reference.
class Shaper {
 public:
  Shaper(FontBook& fonts, ShapedText& text) : fonts_(fonts), text_(text) {}

  // Adds glyphs for the bytes from begin to end of Plain, each with the first font that has it.
  void Shape(std::size_t begin, std::size_t end, std::uint32_t look, bool isFromRight = false) {
    isFromRight_ = isFromRight;
    const Font& wanted = *text_.Looks[look].Font;
    const Font* font = &wanted;
    std::size_t from = begin;
    // The bytes from "from" up to the current character wait for one font. They are flushed when a
    // character needs another font or has none, so that the font sees whole stretches and not
    // single letters. If the first character already needs another font, the flush finds an empty
    // stretch and does nothing.
    for (std::size_t at = begin; at < end;) {
      const std::size_t place = at;
      const char32_t character = Utf8::Next(text_.Plain, at);
      // Marks and the like stay in the stretch that is open, whichever font that has, because a
      // change of font would part them from their letter.
      if (character != '\n' && StaysWithNeighbour(character) && font) continue;
      // A font may have a square for a tone of skin, which would stand behind the hand.
      const bool hasNone = character == '\n' || (IsSkinTone(character) && place > begin);
      const Font* next = hasNone ? nullptr : fonts_.FontFor(character, wanted);
      if (next == font && font) continue;
      Flush(font, from, place, look);
      font = next;
      from = place;
      if (!font) {
        AddAlone(character, place, look);
        from = at;
        // Goes on with the wanted font after a character without one. At the end nothing is left
        // to flush.
        font = at < end ? &wanted : nullptr;
      }
    }
    Flush(font, from, end, look);
  }

 private:
  void Flush(const Font* font, std::size_t begin, std::size_t end, std::uint32_t look) {
    if (!font || begin >= end) return;
    glyphs_.clear();
    font->Face().Shape(text_.Plain, begin, end, glyphs_, isFromRight_);
    // Bolder letters need more room.
    const TextStyle& style = *text_.Looks[look].Style;
    // The weight widens a letter on both sides, so it counts twice: a weight of 0.05 adds 0.1 em.
    // A negative weight doesn't pull letters together.
    const float spacing = style.Spacing + font->Weight() + 2 * std::max(0.0f, style.Weight);
    std::uint32_t before = 0xffffffff;
    for (const ShapedGlyph& glyph : glyphs_) {
      std::size_t place = glyph.Place;
      const char32_t character = Utf8::Next(text_.Plain, place);
      // Glyphs from the same byte form one character, such as a letter and its mark. The first of
      // them gets the spacing, and a line can't be wrapped before the others.
      const bool begins = glyph.Place != before;
      const bool isLacking = !begins && glyph.Glyph == 0;  // a mark that the font of its letter doesn't have
      if (IsDirectionMark(character) || isLacking) continue;
      text_.Pieces.push_back({.Font = font,
                              .Glyph = glyph.Glyph,
                              .Look = look,
                              .Place = glyph.Place,
                              .Advance = glyph.Advance + (begins ? spacing : 0),
                              .Offset = glyph.Offset,
                              .IsBlank = IsBlank(character),
                              .BeginsCharacter = begins});
      before = glyph.Place;
    }
  }
  void AddAlone(char32_t character, std::size_t place, std::uint32_t look) {
    // Control characters and loose parts of emoji get no piece at all, though their bytes stay in
    // Plain. Pieces therefore can't be counted as characters; Place is what leads back to the
    // bytes.
    if ((character < ' ' && character != '\n') || IsPartOfEmoji(character)) return;
    const bool endsLine = character == '\n';
    text_.Pieces.push_back({.Font = endsLine ? nullptr : &fonts_.Main(),
                            .Glyph = MissingGlyph,
                            .Look = look,
                            .Place = static_cast<std::uint32_t>(place),
                            .Advance = endsLine ? 0 : MissingGlyphAdvance,
                            .EndsLine = endsLine});
  }

  FontBook& fonts_;
  ShapedText& text_;
  std::vector<ShapedGlyph> glyphs_;
  bool isFromRight_ = false;
};

// One pass over a text at one size.
class Arranger {
 public:
  // Works out one size for each look, at the same index. A factor of 0.8 at size 40 gives 32; a
  // negative result becomes 0, and one that isn't finite falls back to the label's size.
  Arranger(const ShapedText& text, const LayoutRules& rules, float size) : text_(text), rules_(rules) {
    layout_.Size = size;
    for (const ResolvedLook& look : text.Looks) {
      const float own = look.Tags.Size.At(size);
      sizes_.push_back(std::isfinite(own) ? std::clamp(own, 0.0f, LargestSize) : size);
    }
  }

  // Good for one call, as it moves the layout out. PlacePieces doesn't need it and can run on a
  // new Arranger.
  TextLayout Run() {
    // TakeLine returns an index above the one it got, even when a single letter is wider than the
    // box, and so the loop ends.
    for (std::uint32_t next = 0; next < text_.Pieces.size();) next = TakeLine(next);
    // A line end at the very end opens one more line, an empty one, where a caret can stand. A
    // text without pieces gets no line.
    if (!text_.Pieces.empty() && text_.Pieces.back().EndsLine)
      AddLine(text_.Pieces.size(), text_.Pieces.size());
    if (rules_.Box.x > 0 && layout_.Extent.x > rules_.Box.x + 0.01f) layout_.Fits = false;
    if (rules_.Box.y > 0 && layout_.Extent.y > rules_.Box.y + 0.01f) layout_.Fits = false;
    return std::move(layout_);
  }

  // Takes a layout from Run and fills in what depends on the final box: which lines stay, their
  // dots, their left edges and the placed pieces. Lines are dropped before the second loop,
  // because that loop has to know which line is the last one shown.
  void PlacePieces(TextLayout& layout) const {
    const bool cuts = rules_.Overflow == TextOverflow::Ellipsis;
    for (std::size_t i = 0; i < layout.Lines.size(); ++i) {
      TextLine& line = layout.Lines[i];
      const float foot = -line.Baseline + 0.25f * layout.Size;
      // With size 40, capitals of 0.7 em and no extra spacing, the feet of the lines lie at 48, 96
      // and 144. A box 100 high keeps two of them. The first line stays however low the box is.
      if (cuts && i > 0 && rules_.Box.y > 0 && foot > rules_.Box.y + 0.01f) {
        layout.Lines.resize(i);
        break;
      }
    }
    for (std::size_t i = 0; i < layout.Lines.size(); ++i) {
      TextLine& line = layout.Lines[i];
      const bool isLastShown = i + 1 == layout.Lines.size() && line.End < EndOfText();
      line.IsCut = cuts && (isLastShown || (rules_.Box.x > 0 && line.Width > rules_.Box.x + 0.01f));
      // Must come before the alignment, which uses the width that Shorten leaves.
      if (line.IsCut) Shorten(line);
      const TextAlign align = AlignOf(line);
      // In a box of 300, a line of 100 begins at 200 on the right and at 100 in the middle.
      // Without a box the same sums give -100 and -50, so that the text ends at 0 or lies evenly
      // around it.
      line.Left = align == TextAlign::Left ? 0 : rules_.Box.x - line.Width;
      if (align == TextAlign::Center) line.Left /= 2;
      line.Start = line.Left;
      if (text_.IsTurned) PlaceFromRight(layout, line, align);
      float x = line.Start;
      WalkFromLeft(text_, line, [&](std::uint32_t piece) { Put(layout, line, text_.At(piece), piece, x); });
    }
  }

 private:
  float Width(const ShapedText::Piece& piece) const { return piece.Advance * sizes_[piece.Look]; }
  // What is left to show when trailing blanks don't count.
  std::uint32_t EndOfText() const {
    auto end = static_cast<std::uint32_t>(text_.Pieces.size());
    while (end > 0 && (text_.Pieces[end - 1].IsBlank || text_.Pieces[end - 1].EndsLine)) --end;
    return end;
  }

  // Fills a line piece by piece and returns where the next one begins. In a box of 100, a word of
  // 60, a blank of 10 and a word of 50 break inside the second word; the line then goes back to
  // the last place for a break, behind the blank.
  std::uint32_t TakeLine(std::uint32_t first) {
    const auto count = static_cast<std::uint32_t>(text_.Pieces.size());
    float x = 0;
    // 0 means that there is no place for a break yet. A real one is at least first + 1, so the two
    // can't be confused.
    std::uint32_t afterBreak = 0;
    for (std::uint32_t i = first; i < count; ++i) {
      const ShapedText::Piece& piece = text_.Pieces[i];
      if (piece.EndsLine) {
        // The piece that ends the line belongs to neither line.
        AddLine(first, i);
        return i + 1;
      }
      const float width = Width(piece);
      // Blanks may run over the edge without starting a new line, and so may glyphs that belong to
      // the character before them. The first piece stays in any case, or the line would be empty.
      if (rules_.Wraps && rules_.Box.x > 0 && !piece.IsBlank && piece.BeginsCharacter && i > first &&
          x + width > rules_.Box.x + 0.01f) {
        if (afterBreak == 0) {  // one word is wider than the box
          // Tells LayOut to look for a smaller size, even if the broken word leaves all lines
          // within the box.
          layout_.Fits = false;
          afterBreak = i;
        }
        AddLine(first, afterBreak);
        return afterBreak;
      }
      x += width;
      if (piece.MayBreakAfter) afterBreak = i + 1;
    }
    AddLine(first, count);
    return count;
  }

  // Adds a line below those that are there. Its height follows the largest look in it, or the
  // label's size when it is empty, and blanks at its end don't count in its width.
  void AddLine(std::size_t first, std::size_t end) {
    float size = first == end ? layout_.Size : 0;
    float width = 0, visible = 0;
    for (std::size_t i = first; i < end; ++i) {
      const ShapedText::Piece& piece = text_.Pieces[i];
      size = std::max(size, sizes_[piece.Look]);
      width += Width(piece);
      if (!piece.IsBlank) visible = width;
    }
    // Capitals stand in the middle of their line, so that words on buttons do, too.
    const float capitals = text_.Looks.front().Font->Face().CapHeight();
    const float height = LineHeight * size;
    // At size 40 with capitals of 0.7 em the line is 48 high and the first baseline lies at -38.
    // The capitals reach up to -10, which leaves 10 above and 10 below them.
    const float baseline = -layout_.Extent.y - (height + capitals * size) / 2;
    // Extra spacing goes between lines and so not above the first. It is taken from the label's
    // size, whatever sizes the line has: 25 percent at size 40 is 10.
    const float gap = layout_.Lines.empty() ? 0 : rules_.LineSpacing / 100 * layout_.Size;
    layout_.Lines.push_back(
        {static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(end), 0, visible, baseline - gap});
    layout_.Extent.y += height + gap;
    layout_.Extent.x = std::max(layout_.Extent.x, visible);
  }

  // Makes room for the dots.
  void Shorten(TextLine& line) const {
    // Keeps the pieces that leave room for the dots: in a box of 200 with dots of 30, a piece that
    // reaches 175 has to go. The end moves on at visible pieces, so that the dots follow a letter
    // and not a blank. Without a limit in width the whole line stays and the dots are added to it.
    float dots = 0, width = 0;
    for (const ShapedText::Piece& dot : text_.Ellipsis) dots += Width(dot);
    std::uint32_t end = line.First;
    for (std::uint32_t i = line.First; i < line.End; ++i) {
      width += Width(text_.Pieces[i]);
      if (rules_.Box.x > 0 && width + dots > rules_.Box.x) break;
      if (!text_.Pieces[i].IsBlank) {
        end = i + 1;
        line.Width = width + dots;
      }
    }
    // Nothing visible was kept, and the line consists of the dots alone.
    if (end == line.First) line.Width = dots;
    line.End = end;
  }

  // Lines from right to left begin below one another, also where the text stands on the left. What is too
  // long for its box reaches over the left edge, so that its beginning is seen.
  void PlaceFromRight(const TextLayout& layout, TextLine& line, TextAlign align) const {
    if (line.First >= line.End || text_.Pieces[line.First].LineLevel == 0) return;
    if (align == TextAlign::Left) {
      // The widest line sets the common right edge, unless the box is narrower.
      const float room = rules_.Box.x > 0 ? std::min(layout.Extent.x, rules_.Box.x) : layout.Extent.x;
      line.Left = room - line.Width;
    }
    line.Start = line.Left;
    // Blanks at the end of such a line stand at its left, outside Width. The walk from the left
    // meets them first, so it has to start further out for the letters to begin at Left.
    for (std::uint32_t i = line.End; i > line.First && text_.Pieces[i - 1].IsBlank; --i) {
      line.Start -= Width(text_.Pieces[i - 1]);
    }
  }

  TextAlign AlignOf(const TextLine& line) const {
    // The first piece decides for the whole line. An empty line has none to ask.
    if (line.First >= line.End) return rules_.Align;
    return text_.Looks[text_.Pieces[line.First].Look].Tags.Align.value_or(rules_.Align);
  }

  void Put(TextLayout& layout, const TextLine& line, const ShapedText::Piece& piece, std::uint32_t index,
           float& x) const {
    const float size = sizes_[piece.Look];
    if (!piece.IsBlank) {
      const float rise = text_.Looks[piece.Look].Tags.Rise.At(size);
      const glm::vec2 origin = glm::vec2(x, line.Baseline + rise) + piece.Offset * size;
      // Leaves a margin around the glyph for outlines and shadows: one em to the left, to the
      // right and below, and two above the origin.
      const glm::vec2 low = origin - size, high = origin + glm::vec2(piece.Advance + 1, 2) * size;
      // The first piece sets Reach instead of widening it, since the zeros it starts with would
      // draw the origin into it.
      const bool isFirst = layout.Pieces.empty();
      layout.Reach = {isFirst ? low : glm::min(glm::vec2(layout.Reach), low),
                      isFirst ? high : glm::max(glm::vec2(layout.Reach.z, layout.Reach.w), high)};
      layout.Pieces.push_back({index, origin, size});
    }
    // Blanks get no placed piece but still move x on.
    x += piece.Advance * size;
  }

  const ShapedText& text_;
  const LayoutRules& rules_;
  std::vector<float> sizes_;
  TextLayout layout_;
};

}  // namespace

namespace {

bool IsDigit(const ShapedText& text, const ShapedText::Piece& piece) {
  const char c = text.Plain[piece.Place];
  return !piece.Sprite && c >= '0' && c <= '9';
}

// Gives every digit the width of the widest one of its font, and puts it in the middle of that.
void MakeDigitsEven(FontBook& fonts, ShapedText& shaped) {
  // Shapes the ten digits in each look that asks for it, to measure them with the same spacing as
  // in the text. With a widest digit of 0.6 em, a "1" of 0.4 moves right by 0.1 and then takes
  // 0.6. This changes advances, so it has to happen before lines are made.
  for (std::uint32_t look = 0; look < shaped.Looks.size(); ++look) {
    if (!shaped.Looks[look].Style->EvenDigits) continue;
    ShapedText digits;
    digits.Plain = "0123456789";
    digits.Looks = {shaped.Looks[look]};
    Shaper(fonts, digits).Shape(0, digits.Plain.size(), 0);
    float widest = 0;
    for (const ShapedText::Piece& digit : digits.Pieces) widest = std::max(widest, digit.Advance);
    for (ShapedText::Piece& piece : shaped.Pieces) {
      if (piece.Look != look || !IsDigit(shaped, piece)) continue;
      piece.Offset.x += (widest - piece.Advance) / 2;
      piece.Advance = widest;
    }
  }
}

}  // namespace

ShapedText ShapeText(FontBook& fonts, StyleBook& styles, std::string_view text, const ShapeRules& rules) {
  text = Cut(text);
  std::vector<TextRun> runs;
  if (rules.HasTags) {
    runs = ParseTags(text);
  } else {
    runs.push_back({.Text = std::string(text)});
  }
  ShapedText shaped;
  const auto resolve = [&](const TextLook& tags) {
    // A style in a tag goes before the label's. For the font, the tag comes first, then the rules,
    // then the style that was just chosen.
    ResolvedLook look{tags, tags.Style.empty() ? rules.Style : styles.Find(tags.Style)};
    const std::string* name = &tags.Font;
    if (name->empty()) name = &rules.Font;
    if (name->empty()) name = &look.Style->Font;
    look.Font = &fonts.Find(*name);
    shaped.Looks.push_back(std::move(look));
  };
  // The label's own look is at index 0, even for an empty text. AddLine takes its capitals from
  // there, and the dots rely on it too.
  resolve({});
  struct Part {
    std::size_t End;
    std::uint32_t Look;
    const TextRun* Run;
  };
  std::vector<Part> parts;
  for (const TextRun& run : runs) {
    // Neighbouring runs with equal tags share a look. The index of the last look is therefore the
    // right one for the part below.
    if (!(shaped.Looks.back().Tags == run.Look)) resolve(run.Look);
    if (run.Sprite.empty()) {
      for (const char c : run.Text) {
        // Without "\r", a line end written as "\r\n" counts once.
        if (c != '\r') shaped.Plain += c == '\t' ? ' ' : c;
      }
    } else {
      // Gives the picture a place in Plain, so that line breaks, directions and carets treat it
      // like a character.
      shaped.Plain += ObjectCharacter;
    }
    parts.push_back({shaped.Plain.size(), static_cast<std::uint32_t>(shaped.Looks.size()) - 1, &run});
  }

  Shaper shaper(fonts, shaped);
  shaped.Pieces.reserve(shaped.Plain.size());
  shaped.IsTurned = HasTurnedLetters(shaped.Plain);
  const std::vector<Stretch> stretches =
      shaped.IsTurned ? FindStretches(shaped.Plain) : std::vector<Stretch>();
  auto stretch = stretches.begin();
  std::size_t begin = 0;
  // Walks through parts and stretches together, so that each call of Shape has one look and one
  // direction. If a part ends at 10 and stretches end at 4 and 12, it shapes 0 to 4 and 4 to 10,
  // and the next part goes on in the second stretch.
  for (const Part& part : parts) {
    if (part.Run->Sprite.empty()) {
      for (; stretch != stretches.end() && stretch->End < part.End; ++stretch) {
        // This stretch ended together with an earlier part and is already done.
        if (begin >= stretch->End) continue;
        shaper.Shape(begin, stretch->End, part.Look, stretch->Level % 2 != 0);
        begin = stretch->End;
      }
      shaper.Shape(begin, part.End, part.Look, stretch != stretches.end() && stretch->Level % 2 != 0);
    } else {
      SpriteRef sprite = styles.Picture(part.Run->Sprite, part.Run->SpriteIndex);
      // The height is fixed and the width follows the picture's shape: 64 by 32 gives 2.5 em.
      const float width = PictureHeight * sprite->Size.x / std::max(1.0f, sprite->Size.y);
      shaped.Pieces.push_back({.Look = part.Look,
                               .Place = static_cast<std::uint32_t>(begin),
                               .Advance = width,
                               .Sprite = std::move(sprite)});
    }
    begin = part.End;
  }
  MakeDigitsEven(fonts, shaped);
  stretch = stretches.begin();
  // The stretch moves forward alone, which works because Pieces are in the order of reading.
  for (std::size_t i = 0; shaped.IsTurned && i < shaped.Pieces.size(); ++i) {
    while (stretch->End <= shaped.Pieces[i].Place) ++stretch;
    shaped.Pieces[i].Level = stretch->Level;
    shaped.Pieces[i].LineLevel = stretch->LineLevel;
  }
  for (std::size_t i = 0; i + 1 < shaped.Pieces.size(); ++i) {
    ShapedText::Piece& piece = shaped.Pieces[i];
    const ShapedText::Piece& next = shaped.Pieces[i + 1];
    // A break is noted at the last glyph of a character, not between a letter and its marks. Line
    // ends break by themselves.
    if (!next.BeginsCharacter || piece.EndsLine || next.EndsLine) continue;
    std::size_t a = piece.Place, b = next.Place;
    const char32_t before = Utf8::Next(shaped.Plain, a);
    piece.MayBreakAfter = MayBreakBetween(before, Utf8::Next(shaped.Plain, b));
  }

  if (!rules.MayBeCut) return shaped;
  ShapedText dots;  // in the label's own look
  dots.Plain = "…";
  // The dots get look 0 here, and index 0 means the same look in the shaped text, so their pieces
  // can be moved over unchanged.
  dots.Looks = {shaped.Looks.front()};
  Shaper(fonts, dots).Shape(0, dots.Plain.size(), 0);
  shaped.Ellipsis = std::move(dots.Pieces);
  return shaped;
}

// Centred lines of about one length read better than long ones above a single word: the narrowest column that
// needs no more of them.
static TextLayout Balance(const ShapedText& text, LayoutRules rules, TextLayout layout) {
  // Works on a copy of the rules: the narrower box serves to find the breaks, and LayOut still
  // places the lines in the real one.
  if (rules.Align != TextAlign::Center || !rules.Wraps || rules.Box.x <= 0 || !layout.Fits) return layout;
  float tooNarrow = layout.Extent.x / 2;
  // Halves the range between a width that works and one taken as too narrow. From 400 it tries
  // 300; if that leaves lines of at most 290, it tries 245 next. It stops within a quarter of the
  // size.
  while (layout.Lines.size() > 1 && layout.Extent.x - tooNarrow > layout.Size / 4) {
    rules.Box.x = (layout.Extent.x + tooNarrow) / 2;
    TextLayout narrower = Arranger(text, rules, layout.Size).Run();
    if (narrower.Fits && narrower.Lines.size() == layout.Lines.size()) {
      layout = std::move(narrower);
    } else {
      tooNarrow = rules.Box.x;
    }
  }
  return layout;
}

TextLayout LayOut(const ShapedText& text, const LayoutRules& rules) {
  float size = std::clamp(rules.Size, 0.0f, LargestSize);
  const float smallest = std::clamp(rules.SmallestSize, 0.0f, size);
  TextLayout layout = Arranger(text, rules, size).Run();
  if (smallest > 0 && !layout.Fits) {
    // The smallest size is taken as fitting without a test, so it is also the result when nothing
    // fits; Fits then stays false. Between 20 and 40 the first try is 30, and six tries bring the
    // range below half a unit.
    float fits = smallest, tooLarge = size;
    while (tooLarge - fits > 0.5f) {
      const float middle = (fits + tooLarge) / 2;
      (Arranger(text, rules, middle).Run().Fits ? fits : tooLarge) = middle;
    }
    size = fits;
    layout = Arranger(text, rules, size).Run();
  }
  layout = Balance(text, rules, std::move(layout));
  // Comes last, since it drops and shortens lines, which would upset the comparisons of Fits and
  // of line counts before it.
  Arranger(text, rules, size).PlacePieces(layout);
  return layout;
}

std::vector<std::uint32_t> FromLeftToRight(const ShapedText& text, const TextLine& line) {
  std::vector<std::uint32_t> order;
  std::vector<std::uint8_t> levels;  // of the pieces in the order of reading
  const auto add = [&](std::uint32_t piece, std::uint8_t level) {
    order.push_back(piece);
    levels.push_back(level);
  };
  for (std::uint32_t i = line.First; i < line.End; ++i) add(i, text.Pieces[i].Level);
  // Blanks at the end of a line lie behind all of it.
  for (std::size_t i = order.size(); i > 0 && text.Pieces[order[i - 1]].IsBlank; --i) {
    levels[i - 1] = text.Pieces[order[i - 1]].LineLevel;
  }
  if (line.IsCut) {  // where the reader misses what is cut
    std::uint8_t level = levels.empty() ? 0 : levels.back();
    // Dots take the lower level of what is shown and what is cut. Inside a word from right to left
    // they stand at its left; between such a word and text of level 0 they stand at its right.
    if (line.End < text.Pieces.size()) level = std::min(level, text.Pieces[line.End].Level);
    for (std::size_t dot = 0; dot < text.Ellipsis.size(); ++dot) {
      add(static_cast<std::uint32_t>(text.Pieces.size() + dot), level);
    }
  }
  // What lies inside is turned first, and again with all that is around it.
  for (int level = levels.empty() ? 0 : std::ranges::max(levels); level > 0; --level) {
    // With levels 0 0 1 1 2 2 1, the first round swaps pieces 4 and 5, and the second turns the
    // last five places around: 0 1 6 4 5 3 2. Levels stay where they are, because each later round
    // covers whole stretches of the earlier ones.
    for (std::size_t from = 0; from < order.size(); ++from) {
      std::size_t to = from;
      while (to < order.size() && levels[to] >= level) ++to;
      std::reverse(order.begin() + from, order.begin() + to);
      from = to;
    }
  }
  return order;
}

// How much of a glyph belongs to what stands before a byte: some letters are drawn as one.
static float ShareBefore(const ShapedText& text, std::uint32_t piece, std::size_t byte) {
  // Counts the letters from this piece to the next character that has one; marks don't count. With
  // a byte behind the first of two joined letters the result is 0.5.
  std::uint32_t next = piece + 1;
  while (next < text.Pieces.size() && !text.Pieces[next].BeginsCharacter) ++next;
  const std::size_t end = next < text.Pieces.size() ? text.Pieces[next].Place : text.Plain.size();
  float letters = 0, before = 0;
  for (std::size_t at = text.Pieces[piece].Place; at < end;) {
    const bool isBefore = at < byte;
    const char32_t character = Utf8::Next(text.Plain, at);
    if (IsMark(character) || IsDirectionMark(character)) continue;
    ++letters;
    if (isBefore) ++before;
  }
  return letters > 0 ? before / letters : 1;
}

// Without turned letters the advances before the byte are enough. Otherwise it finds the piece in
// reading order, adds up what stands to its left, and goes into the piece by its share.
float CaretIn(const ShapedText& text, const TextLine& line, float size, std::size_t byte) {
  std::uint32_t last = line.First;  // the one that the caret stands behind, or the line's first
  float x = line.Start;
  for (std::uint32_t i = line.First; i < line.End && text.Pieces[i].Place < byte; ++i) {
    x += text.Pieces[i].Advance * size;
    if (text.Pieces[i].BeginsCharacter) last = i;
  }
  if (!text.IsTurned || line.First >= line.End) return x;
  x = line.Start;
  for (const std::uint32_t piece : FromLeftToRight(text, line)) {
    if (piece == last) break;
    x += text.At(piece).Advance * size;
  }
  const float share = ShareBefore(text, last, byte);
  // From right to left the share counts from the right edge: behind the whole letter the caret is
  // at its left, before it at its right.
  return x + text.Pieces[last].Advance * size * (text.Pieces[last].Level % 2 != 0 ? 1 - share : share);
}

ENUM(TextOverflow, Show, Ellipsis)

}  // namespace Quorvel
