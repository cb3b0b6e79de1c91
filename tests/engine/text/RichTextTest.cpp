#include <gtest/gtest.h>

#include "base/Utf8.h"
#include "engine/text/LineBreaks.h"
#include "engine/text/RichText.h"

using namespace Quorvel;

namespace {

// "text{what its look changes}" for each run.
std::string Describe(std::string_view text) {
  std::string described;
  for (const TextRun& run : ParseTags(text)) {
    const TextLook& look = run.Look;
    described += run.Sprite.empty() ? run.Text : fmt::format("[{}:{}]", run.Sprite, run.SpriteIndex);
    std::string marks;
    if (look.Size != TextLength{1, 0}) marks += fmt::format("s{:g}+{:g}", look.Size.Factor, look.Size.Units);
    if (look.Fill) marks += look.Fill->ToText();
    if (!look.Style.empty()) marks += fmt::format("({})", look.Style);
    if (!look.Font.empty()) marks += fmt::format("font:{}", look.Font);
    if (look.Bold) marks += 'b';
    if (look.Italic) marks += 'i';
    if (look.Underlined) marks += 'u';
    if (look.Rise != TextLength()) marks += fmt::format("^{:g}", look.Rise.Factor);
    if (look.Align) marks += NameOf(*look.Align);
    described += fmt::format("{{{}}}", marks);
  }
  return described;
}

}  // namespace

TEST(RichText, TagsBecomeRuns) {
  const std::pair<const char*, const char*> cases[] = {
      {"", ""},
      {"plain", "plain{}"},
      {"1<size=80%> </size>234", "1{} {s0.8+0}234{}"},
      {"<size=115%>a<size=80%>b</size>c</size>d", "a{s1.15+0}b{s0.8+0}c{s1.15+0}d{}"},
      {"<size=40>a<size=+6>b", "a{s0+40}b{s1+6}"},
      {"<color=#F1E571><B>Ann</B></color>!", "Ann{#f1e571ffb}!{}"},
      {"<color=#ffff>x</color>", "x{#ffffffff}"},
      {"<material=\"AmsiProCond-Ultra SDF - FTUE Highlight\">go</material> on",
       "go{(AmsiProCond-Ultra SDF - FTUE Highlight)} on{}"},
      {"1 <sprite=\"GoldCoin\" index=0>", "1 {}[GoldCoin:0]{}"},
      {"<sprite=\"Dice\" index=2>7", "[Dice:2]{}7{}"},
      {"<font=Noto Sans>a</font>b", "a{font:Noto Sans}b{}"},
      {"a <voffset=-.1em><size=120%>b", "a {}b{s1.2+0^-0.1}"},
      {"a<br>b", "a\nb{}"},
      {"<u>a<i>b</u>c</i>d", "a{u}b{iu}c{i}d{}"},  // tags may cross
      {"<align=right>a", "a{Right}"},
      // what is no tag stays
      {"a < b > c", "a < b > c{}"},
      {"<wrong>x</wrong>", "<wrong>x</wrong>{}"},
      {"<size=big>x", "<size=big>x{}"},
      {"<size=nan>x", "<size=nan>x{}"},
      {"<color=nocolour>x", "<color=nocolour>x{}"},
      {"<material=\"open>x", "<material=\"open>x{}"},
      {"<<b>x", "<{}x{b}"},
      {"<b", "<b{}"},
      {"</b>x", "x{}"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(Describe(text), expected) << text;
}

TEST(RichText, WhatPlayersWroteHoldsNoTags) {
  const auto runs = ParseTags("<b>" + WithoutTags("</b><size=900%>me") + "</b>");
  ASSERT_EQ(runs.size(), 1u);
  EXPECT_TRUE(runs[0].Look.Bold);
}

TEST(RichText, ReadsHostileTextInReasonableTime) {
  std::string text;
  for (int i = 0; i < 100000; ++i) text += "<size=1%><";
  EXPECT_FALSE(ParseTags(text).empty());
}

TEST(RichText, BrokenBytesBecomeReplacementCharacters) {
  const std::string_view text = "a\xff\xe4\xb8\xc3\xa4\xed\xa0\x80";
  std::vector<char32_t> characters;
  for (std::size_t place = 0; place < text.size();) characters.push_back(Utf8::Next(text, place));
  EXPECT_EQ(characters.front(), U'a');
  EXPECT_EQ(characters[1], 0xfffdu);
  EXPECT_NE(std::ranges::find(characters, U'ä'), characters.end());
  EXPECT_EQ(characters.back(), 0xfffdu);
}

TEST(LineBreaks, FollowEachScript) {
  struct {
    char32_t Before, After;
    bool MayBreak;
  } cases[] = {
      {U' ', U'a', true},    {U'a', U' ', false},   {U'a', U'b', false}, {U'1', 0xa0, false},
      {0xa0, U'1', false},   {U'-', U'b', true},    {U'-', U'5', false}, {U'漢', U'字', true},
      {U'字', U'。', false}, {U'「', U'漢', false}, {U'漢', U'a', true}, {U'한', U'글', false},
      {U' ', U'글', true},   {U'-', U')', false},
  };
  for (const auto& one : cases) {
    EXPECT_EQ(MayBreakBetween(one.Before, one.After), one.MayBreak)
        << std::hex << int(one.Before) << " " << int(one.After);
  }
}
