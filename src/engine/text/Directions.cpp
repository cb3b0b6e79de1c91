/*
 * Cuts text into stretches that run in one direction, with the levels that FriBidi works out.
 * FindStretches decodes the UTF-8 and hands the characters to a Line, which is finished at every
 * line break, since each line has a direction of its own. The ends are byte offsets in the whole
 * text, not in the line.
 */
#include "engine/text/Directions.h"

#include <fribidi.h>

#include "base/Utf8.h"

namespace Quorvel {
namespace {

constexpr int MostIsolates = 200;  // of a line: each costs a look at all that follows

// Also marks that turn what stands beside them.
bool IsTurnedLetter(char32_t c) {
  return (c >= 0x590 && c <= 0x8ff) || c == 0x200f || (c >= 0x2066 && c <= 0x2069) ||
         (c >= 0xfb1d && c <= 0xfdff) || (c >= 0xfe70 && c <= 0xfefe) || (c >= 0x10800 && c <= 0x10fff) ||
         (c >= 0x1e800 && c <= 0x1efff);
}

class Line {
 public:
  void Add(char32_t character, std::size_t end) {
    characters_.push_back(character);
    ends_.push_back(end);
  }

  void Finish(std::vector<Stretch>& stretches) {
    const auto count = static_cast<FriBidiStrIndex>(characters_.size());
    types_.resize(characters_.size());
    brackets_.resize(characters_.size());
    levels_.assign(characters_.size(), 0);
    fribidi_get_bidi_types(characters_.data(), count, types_.data());
    fribidi_get_bracket_types(characters_.data(), count, types_.data(), brackets_.data());
    int isolates = 0;
    for (FriBidiCharType& type : types_) {
      // Explicit embeddings, and isolates beyond the 200th of the line, become boundary neutrals,
      // which have no effect on the levels.
      const bool isTooMuch = FRIBIDI_IS_ISOLATE(type) && ++isolates > MostIsolates;
      if (isTooMuch || FRIBIDI_IS_EXPLICIT(type)) type = FRIBIDI_TYPE_BN;
    }
    // Neutral leaves the choice to FriBidi, which writes the direction it finds back into this
    // variable.
    FriBidiParType direction = FRIBIDI_PAR_ON;
    if (fribidi_get_par_embedding_levels_ex(types_.data(), brackets_.data(), count, &direction,
                                            levels_.data()) == 0) {
      std::ranges::fill(levels_, 0);  // no memory
    }
    const auto lineLevel = static_cast<std::uint8_t>(FRIBIDI_IS_RTL(direction) ? 1 : 0);
    FriBidiCharType letter = 0;  // Hebrew and Arabic letters have types of their own
    for (std::size_t i = 0; i < characters_.size(); ++i) {
      const auto level = static_cast<std::uint8_t>(levels_[i]);
      const bool isOther = FRIBIDI_IS_LETTER(types_[i]) && letter != 0 && types_[i] != letter;
      // The test for i comes first: stretches may still be empty, and a new line must not lengthen
      // the last stretch of the line before.
      if (i == 0 || isOther || level != stretches.back().Level) {
        stretches.push_back({.Level = level, .LineLevel = lineLevel});
        // The new stretch takes its kind from its first letter. Spaces and digits do not set one,
        // so they stay with what stands before them if the level is the same.
        letter = 0;
      }
      if (FRIBIDI_IS_LETTER(types_[i])) letter = types_[i];
      stretches.back().End = ends_[i];
    }
    characters_.clear();
    ends_.clear();
  }

 private:
  std::vector<FriBidiChar> characters_;
  std::vector<std::size_t> ends_;
  std::vector<FriBidiCharType> types_;
  std::vector<FriBidiBracketType> brackets_;
  std::vector<FriBidiLevel> levels_;
};

}  // namespace

bool HasTurnedLetters(std::string_view text) {
  for (std::size_t at = 0; at < text.size();) {
    // U+0590 is written as D6 90 in UTF-8. Continuation bytes are below 0xd6 too, so single steps
    // pass over shorter characters without decoding them.
    if (static_cast<unsigned char>(text[at]) < 0xd6) {  // they begin with this byte or a higher one
      ++at;
    } else if (IsTurnedLetter(Utf8::Next(text, at))) {
      return true;
    }
  }
  return false;
}

bool IsDirectionMark(char32_t c) {
  return c == 0x61c || c == 0x200e || c == 0x200f || (c >= 0x202a && c <= 0x202e) ||
         (c >= 0x2066 && c <= 0x2069);
}

bool IsMark(char32_t c) { return fribidi_get_bidi_type(c) == FRIBIDI_TYPE_NSM; }

std::vector<Stretch> FindStretches(std::string_view text) {
  std::vector<Stretch> stretches;
  Line line;
  for (std::size_t at = 0; at < text.size();) {
    const char32_t character = Utf8::Next(text, at);
    line.Add(character, at);
    // One test for both cases, so a line break at the very end finishes its line just once. Empty
    // text gives no stretches.
    if (character == '\n' || at == text.size()) line.Finish(stretches);
  }
  return stretches;
}

}  // namespace Quorvel
