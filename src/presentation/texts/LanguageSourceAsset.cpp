/*
 * Registers the asset's fields and gathers its texts into one Json object: the asset's own terms
 * come first, then those from the .json files of its folder. A file that can't be read costs only
 * its own terms.
 */
#include "presentation/texts/LanguageSourceAsset.h"

#include "base/Files.h"
#include "presentation/texts/LocalizationAddressable.h"

namespace Quorvel {

RECORD(SourceLanguage, (Name, As("name")), (Code, As("code")), (Enabled, As("enabled")))
DATA_ASSET(LanguageSourceAsset, FIELDS(languages_, folder_, terms_))
[[maybe_unused]] static const bool isEntered = LocalizationAddressable::Enter<LocalizationAddressable>();

Json LanguageSourceAsset::ReadTerms(const std::filesystem::path& assets) const {
  Json terms = terms_.IsObject() ? terms_ : Json::MakeObject();
  // Without this, an empty folder_ would lead to the assets folder itself, and its .json files
  // would be read as texts.
  if (folder_.empty()) return terms;
  std::vector<std::filesystem::path> files;
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator(assets / folder_, ignored)) {
    if (file.path().extension() == ".json") files.push_back(file.path());
  }
  // Directories are listed in no fixed order. Sorted, the first file by path wins when two have
  // the same term.
  std::ranges::sort(files);
  std::set<std::string, std::less<>> known;
  for (const std::filesystem::path& file : files) {
    auto read = Files::ReadJson(file);
    if (!read) {
      Log::Error("{}", read.error());
      continue;
    }
    for (JsonMember& member : read->Members()) {
      if (!known.insert(member.Key).second) {
        Log::Error("{}: the term \"{}\" stands in two places", file.string(), member.Key);
        continue;
      }
      terms.Members().push_back(std::move(member));
    }
  }
  return terms;
}

}  // namespace Quorvel
