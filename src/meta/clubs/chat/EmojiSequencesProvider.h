#pragma once

#include "engine/template/Template.h"

namespace Quorvel {

// Emoji that are written as several characters, and the single character that stands for each: the fonts draw
// one character at a time.
class EmojiSequencesProvider : public DataAsset {
  COMPONENT_BODY(EmojiSequencesProvider)
 public:
  struct EmojiPair {
    std::string originalName, originalUnicode;
    std::string privateAreaCode;
  };
  // In the order of the table: longer sequences stand before those that they contain.
  std::string ParseEmojiSequences(std::string text) const;

 private:
  std::vector<EmojiPair> lookup_;
};

}  // namespace Quorvel
