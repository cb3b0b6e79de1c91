#pragma once

#include "engine/template/Template.h"

namespace Quorvel {

// A language as players choose it. Names are English: "German".
struct SourceLanguage {
  std::string Name;
  std::string Code;  // "de", "pt-BR"
  bool Enabled = true;
};

// Texts by term, in several languages:
//
//   { "pu_message_ok": { "English": "OK", "German": "OK" },
//     "time_days":     { "English": { "one": "{0} day", "other": "{0} days" }, ... } }
//
// They stand in the asset itself or in the files of a folder, all of which are read.
class LanguageSourceAsset : public DataAsset {
  COMPONENT_BODY(LanguageSourceAsset)
 public:
  LanguageSourceAsset() = default;
  LanguageSourceAsset(std::vector<SourceLanguage> languages, Json terms)
      : languages_(std::move(languages)), terms_(std::move(terms)) {}

  const std::vector<SourceLanguage>& Languages() const { return languages_; }
  // Reads the folder's files anew at each call; damaged ones are reported and left out.
  Json ReadTerms(const std::filesystem::path& assets) const;

 private:
  std::vector<SourceLanguage> languages_;
  std::string folder_;  // below the assets
  Json terms_;
};

}  // namespace Quorvel
