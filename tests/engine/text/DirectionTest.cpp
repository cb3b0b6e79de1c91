#include <gtest/gtest.h>

#include "base/Utf8.h"
#include "engine/text/Label.h"
#include "tests/kit/PackedFolder.h"

using namespace Quorvel;

namespace {

struct Writing {
  Engine World{{.Packed = PackedFolder}};

  ShapedText Shape(std::string_view text) {
    StyleBook& styles = World.System<StyleBook>();
    return ShapeText(World.System<FontBook>(), styles, text,
                     {.Style = styles.Find("plain"), .MayBeCut = true});
  }
  // What stands on the lines from left to right, a character for each glyph; "|" between lines.
  std::string Seen(std::string_view text, const LayoutRules& rules = {}) {
    const ShapedText shaped = Shape(text);
    std::string seen;
    const TextLayout layout = LayOut(shaped, rules);
    for (const TextLine& line : layout.Lines) {
      if (&line != &layout.Lines.front()) seen += '|';
      WalkFromLeft(shaped, line, [&](std::uint32_t piece) {
        std::size_t at = shaped.At(piece).Place;
        Utf8::Append(seen, piece < shaped.Pieces.size() ? Utf8::Next(shaped.Plain, at) : U'…');
      });
    }
    return seen;
  }
};

}  // namespace

TEST(Direction, LettersFromRightToLeftStandInTheirOwnOrder) {
  Writing writing;
  const std::pair<std::string, const char*> cases[] = {
      {"שלום עולם", "םלוע םולש"},
      {"שלום 123 (abc)", ")abc( 123 םולש"},  // with the brackets' mirrored glyphs
      {"שלום חברים", "םירבח םולש"},
      {"to שלום עולם, Anna", "to םלוע םולש, Anna"},
      {"<size=50%>של</size>ום <sprite=\"GoldCoin\"> 5", "5 \ufffc םולש"},
      {"one\nשתי שורות\ntwo", "one|תורוש יתש|two"},
      {"\u202eabc שלום", "abc םולש"},  // nobody turns the letters of others
      {"\u200fAnna הצטרפה!", "!הפרטצה Anna"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(writing.Seen(text), expected) << text;

  const float width = LayOut(writing.Shape("Anna מה"), {.Size = 20}).Extent.x + 1;
  const LayoutRules narrow{.Box = {width, 0}, .Size = 20, .Align = TextAlign::Left};
  EXPECT_EQ(writing.Seen("שלום Anna מה שלומכם", narrow), " םולש| המ Anna|םכמולש");
}

TEST(Direction, ANameDoesNotTurnTheSentenceAroundIt) {
  Writing writing;
  const std::string name = WithoutTags("משה 2"), cheat = WithoutTags("דנה\u2069\u2069\u2068 7");
  EXPECT_EQ(WithoutTags("Anna"), "Anna");
  const std::pair<std::string, const char*> cases[] = {
      {name + " has invited you.", "2 השמ has invited you."},
      {WithoutTags("Bo\u2067") + " and " + name + ", 3", "Bo and 2 השמ, 3"},
      {"Hello " + name + ", 3 cards", "Hello 2 השמ, 3 cards"},
      {cheat + ", " + name + " and Anna: 5", "7 הנד, 2 השמ and Anna: 5"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(writing.Seen(text), expected) << text;
}

TEST(Direction, DotsStandWhereTheReaderMissesWhatIsCut) {
  Writing writing;
  const LayoutRules rules{.Box = {100, 0}, .Size = 20, .Wraps = false, .Overflow = TextOverflow::Ellipsis};
  EXPECT_TRUE(writing.Seen("שלום חברים יקרים", rules).starts_with("…"));
  EXPECT_TRUE(writing.Seen(WithoutTags("שלום חברים יקרים"), rules).starts_with("…"));
  EXPECT_TRUE(writing.Seen("one two six four", rules).ends_with("…"));
}

TEST(Direction, ArabicLettersJoin) {
  Writing writing;
  const auto glyphs = [&](std::string_view text) {
    std::vector<std::uint32_t> all;
    for (const ShapedText::Piece& piece : writing.Shape(text).Pieces) all.push_back(piece.Glyph);
    return all;
  };
  const std::vector<std::uint32_t> word = glyphs("ممم"), alone = glyphs("م م م");
  ASSERT_EQ(word.size(), 3u);
  EXPECT_NE(word[0], word[1]);  // the first, middle and last form
  EXPECT_NE(word[1], word[2]);
  EXPECT_EQ(alone.front(), alone.back());
  EXPECT_EQ(glyphs("م<color=red>م</color>م"), word);
  EXPECT_EQ(glyphs("لا").size(), 1u);
  const std::vector<std::uint32_t> mixed = glyphs("של ممم");
  EXPECT_EQ(std::vector(mixed.end() - 3, mixed.end()), word) << "beside Hebrew, too";
}

TEST(Direction, TheCaretStandsWhereTheNextLetterComes) {
  Writing writing;
  Label& label = writing.World.CreateObject("label").Add<Label>();
  label.SetAlign(TextAlign::Left, VerticalAlign::Middle);
  const auto caret = [&](std::size_t byte) { return label.CaretAt(byte)[0].x; };
  label.SetText("שלום ");
  const float width = label.PreferredSize().x / 100;
  EXPECT_NEAR(caret(0), width, 0.001f);
  EXPECT_LT(caret(2), caret(0));
  EXPECT_NEAR(caret(8), 0, 0.001f);
  EXPECT_LT(caret(9), caret(8)) << "behind the blank";
  label.SetText("لا");  // one glyph for two letters
  EXPECT_NEAR(caret(2), caret(0) / 2, 0.001f);
  EXPECT_NEAR(caret(4), 0, 0.001f);
  label.SetText("a של");
  EXPECT_LT(caret(6), caret(4));
}
