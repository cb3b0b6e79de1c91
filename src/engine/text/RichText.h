#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Color.h"

namespace Quorvel {

enum class TextAlign { Left, Center, Right };

// A length in a tag: a multiple of the font size, or units when the factor is 0.
struct TextLength {
  float Factor = 0, Units = 0;
  float At(float size) const { return Factor * size + Units; }
  friend bool operator==(const TextLength&, const TextLength&) = default;
};

// What tags say about a run of characters. Empty means: as the label has it.
struct TextLook {
  TextLength Size{1, 0};  // of the label's size, whatever tags stand around
  std::optional<Color> Fill;
  std::string Style, Font;  // names
  bool Bold = false, Italic = false, Underlined = false;
  TextLength Rise;  // above the line, of the run's own size
  std::optional<TextAlign> Align;
  friend bool operator==(const TextLook&, const TextLook&) = default;
};

struct TextRun {
  TextLook Look;
  std::string Text;    // UTF-8; "\n" ends a line
  std::string Sprite;  // an inline picture instead of a text
  int SpriteIndex = 0;
  friend bool operator==(const TextRun&, const TextRun&) = default;
};

// Takes the tags out of a text. Names are read in any case, values may stand in quotes, and what isn't closed
// lasts to the end.
//   <size=80%> <size=40> <size=+6>  <color=#f1e571> <color=gold> <alpha=#80>  <b> <i> <u>  <br>
//   <material="name">, also <style=...>: a text style  <font=name>  <sprite="GoldCoin" index=0>
//   <voffset=-0.1em>  <align=center>
// Everything else in pointed brackets is text, and so is a tag with a value that makes no sense.
std::vector<TextRun> ParseTags(std::string_view text);

// The text with its "<" made harmless, for what players wrote: names and messages. One that is read from
// right to left comes between marks that nobody sees, so that it doesn't turn the words and numbers around
// it: only for labels, never to be kept, sent or counted.
std::string WithoutTags(std::string_view text);
// The same for a part of a sentence of theirs, which goes on behind it.
std::string PartWithoutTags(std::string_view text);

}  // namespace Quorvel
