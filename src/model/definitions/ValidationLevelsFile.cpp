/*
 * Unpacks a list of levels layer by layer: Base64, gzip, then JSON. The first step that fails ends
 * the work with its own message, so a caller gets the whole list or none. GetLevel parses one
 * stored text at a time through ReadLevel.
 */
#include "model/definitions/ValidationLevelsFile.h"

#include "base/Base64.h"
#include "base/Gzip.h"
#include "base/Json.h"

namespace Quorvel {

std::expected<ValidationLevelsFile, std::string> ValidationLevelsFile::Open(std::string_view content) {
  const auto packed = Base64::Decode(content);
  if (!packed) return std::unexpected("The levels file is no Base64 text.");
  const auto text = Gzip::Decompress(*packed, 64 << 20);  // ten thousand levels
  if (!text) return std::unexpected("The levels file is damaged or cut.");
  const auto json = Json::Parse(*text);
  if (!json) return std::unexpected(fmt::format("The levels file holds no JSON: {}", json.error().ToText()));
  if (!json->IsList()) return std::unexpected("The levels file holds no list.");
  ValidationLevelsFile file;
  for (const Json& document : json->Items()) {
    // Count() is the number of texts stored so far and so this item's index: with two stored, the
    // message names level 2.
    if (!document.IsText())
      return std::unexpected(fmt::format("Level {} of the levels file is no text.", file.Count()));
    file.documents_.push_back(document.Text());
  }
  if (file.documents_.empty()) return std::unexpected("The levels file holds no levels.");
  return file;
}

std::expected<std::shared_ptr<GameDefinition>, std::string> ValidationLevelsFile::GetLevel(
    int position) const {
  // Checked before the cast, which would turn -1 into a huge index.
  if (position < 0 || position >= Count())
    return std::unexpected(fmt::format("There is no level at position {} of {}.", position, Count()));
  return ReadLevel(documents_[static_cast<std::size_t>(position)]);
}

}  // namespace Quorvel
