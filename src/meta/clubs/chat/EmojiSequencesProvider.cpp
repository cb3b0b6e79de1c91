#include "meta/clubs/chat/EmojiSequencesProvider.h"

#include "base/Utf8.h"
#include "core/extension/StringExtensions.h"

namespace Quorvel {

RECORD(EmojiSequencesProvider::EmojiPair, originalName, originalUnicode, privateAreaCode)
DATA_ASSET(EmojiSequencesProvider, FIELDS(lookup_))

namespace {

// Joiner, picture selector, skin tones, letters of flags, and the black flag.
bool IsModifier(char32_t character) {
  return character == 0x200D || character == 0xFE0F || (character >= 0x1F3FB && character <= 0x1F3FF) ||
         (character >= 0x1F1E6 && character <= 0x1F1FF) || character == 0x1F3F4;
}
bool HasModifier(std::string_view text) {
  for (std::size_t at = 0; at < text.size();) {
    if (IsModifier(Utf8::Next(text, at))) return true;
  }
  return false;
}

}  // namespace

std::string EmojiSequencesProvider::ParseEmojiSequences(std::string text) const {
  for (const EmojiPair& pair : lookup_) {
    if (!HasModifier(text)) break;
    if (!pair.originalUnicode.empty())
      text = Extension::ReplaceAll(text, pair.originalUnicode, pair.privateAreaCode);
  }
  return text;
}

}  // namespace Quorvel
