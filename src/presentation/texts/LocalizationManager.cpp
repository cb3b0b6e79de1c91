/*
 * Looks up texts by term and language in a list of sources, front first. AddSource and
 * SetCorrections change that list, replace a current language that is no longer on offer, and
 * raise TextsChanged. Lookups run through Find: GetTranslation uses it directly, while Translate
 * and TranslatePlural go through FindToShow, which adds the report and the English fallback.
 * Storing a language and making it current are separate steps: StoreLanguage writes the preference
 * and leaves language_ alone.
 */
#include "presentation/texts/LocalizationManager.h"

#include "base/Contains.h"
#include "core/Assert.h"
#include "core/extension/StringExtensions.h"
#include "engine/platform/Device.h"
#include "engine/text/Directions.h"
#include "presentation/texts/PluralForm.h"

namespace Quorvel {
namespace {

// A text may have forms for numbers.
const std::string& TextOf(const Json& translation, std::string_view form = "other") {
  if (!translation.IsObject()) return translation.Text();
  const Json& found = translation[form];
  // A form that the translation lacks falls back to "other".
  return found.IsText() ? found.Text() : translation["other"].Text();
}

// A line runs as its first letter does. So a mark (U+200F) keeps a sentence from right to left that begins
// with a name, which may have Latin letters.
std::string ToShow(const Json& translation) {
  const std::string& text = TextOf(translation);
  return text.starts_with('{') && HasTurnedLetters(text) ? "\xe2\x80\x8f" + text : text;
}

// Where its sentences, in any language and for any number, are filled in: "{0" and "{1" for "{0} of {1:02}".
std::set<std::string> PlacesIn(const Json& translations) {
  std::set<std::string> places;
  const std::string text = translations.Write();
  for (std::size_t at = 0; (at = text.find('{', at)) != std::string::npos;) {
    // The opening braces of the Json itself have no digit after them, so they are passed over
    // without an entry.
    const std::size_t end = std::min(text.find_first_not_of("0123456789", at + 1), text.size());
    if (end > at + 1) places.insert(text.substr(at, end - at));
    at = end;
  }
  return places;
}

}  // namespace

void LocalizationManager::AddSource(const LanguageSourceAsset& source) {
  Source added{source.Languages()};
  for (JsonMember& member : source.ReadTerms(engine_.Options().Assets).Members()) {
    added.Terms.insert_or_assign(std::move(member.Key), std::move(member.Value));
  }
  sources_.insert(sources_.begin(), std::move(added));
  // The new source must be in the list before this check, since EnabledLanguages and HasLanguage
  // both read sources_.
  if (const auto offered = EnabledLanguages(); !offered.empty() && !HasLanguage(language_))
    language_ = offered.front();
  // The new source may change which terms are missing, so the reports begin anew.
  reported_.clear();
  TextsChanged.Raise();
}

// The last corrections go first, so that the new ones are measured against the remaining sources.
// For null an empty source still passes through AddSource, which raises TextsChanged and so tells
// listeners that the corrected texts are gone.
void LocalizationManager::SetCorrections(const LanguageSourceAsset* source) {
  std::erase_if(sources_, &Source::IsCorrection);
  const LanguageSourceAsset none;
  if (!source) source = &none;
  Json terms = source->ReadTerms(engine_.Options().Assets);
  // Those for another release may tell more than this one knows.
  std::erase_if(terms.Members(), [this](const JsonMember& corrected) {
    const auto shipped = std::ranges::find_if(
        sources_, [&](const Source& known) { return known.Terms.contains(corrected.Key); });
    // Both sets are sorted, as std::ranges::includes needs. Where "{0} days" ships, "{0} of {1}"
    // adds the place "{1" and is dropped; "Some days" has fewer places and stays, as does a term
    // that no source has.
    return shipped != sources_.end() &&
           !std::ranges::includes(PlacesIn(shipped->Terms.at(corrected.Key)), PlacesIn(corrected.Value));
  });
  // The filtered terms are passed on without a folder, so AddSource doesn't read the unfiltered
  // files again.
  AddSource({source->Languages(), std::move(terms)});
  sources_.front().IsCorrection = true;
}

std::string LocalizationManager::FindLanguage(std::string_view language) const {
  const std::string_view withoutRegion = language.substr(0, language.find(" ("));
  // The full name is tried in all sources before the short one, so "German (Austria)" wins over
  // "German" where both are offered.
  for (const std::string_view wanted : {language, withoutRegion}) {
    for (const Source& source : sources_) {
      for (const SourceLanguage& offered : source.Languages) {
        if (offered.Enabled && offered.Name == wanted) return offered.Name;
      }
    }
  }
  return {};
}

std::vector<std::string> LocalizationManager::EnabledLanguages() const {
  std::vector<std::string> names;
  for (const Source& source : sources_) {
    for (const SourceLanguage& language : source.Languages) {
      if (language.Enabled && !Contains(names, language.Name)) {
        names.push_back(language.Name);
      }
    }
  }
  return names;
}

void LocalizationManager::SetCurrentLanguage(std::string_view language) {
  std::string found = FindLanguage(language);
  if (found.empty() || found == language_) return;
  language_ = std::move(found);
  TextsChanged.Raise();
}

std::string LocalizationManager::CurrentLanguageCode() const {
  for (const Source& source : sources_) {
    const auto found = std::ranges::find(source.Languages, language_, &SourceLanguage::Name);
    if (found != source.Languages.end()) return found->Code;
  }
  return {};
}

std::string LocalizationManager::StoredLanguage() const {
  Device& device = engine_.System<Device>();
  return device.Prefs().Get(LocalizationPrefsKey, device.GetFacts().Language);
}

void LocalizationManager::StoreLanguage(const std::string& language) {
  Assert::IsTrue(HasLanguage(language), language);
  PreferenceFile& store = engine_.System<Device>().Prefs();
  store.Set(LocalizationPrefsKey, language);
  if (const auto written = store.Flush(); !written) Log::Warning("{}", written.error());
}

// The result points into sources_ and must not be kept past a change to them.
const Json* LocalizationManager::Find(std::string_view term, std::string_view language) const {
  for (const Source& source : sources_) {
    const auto found = source.Terms.find(term);
    if (found == source.Terms.end()) continue;
    const Json& translation = found->second[language];
    // An empty text counts as missing, so a correction that has just German leaves the English of
    // a later source visible.
    if (!TextOf(translation).empty()) return &translation;
  }
  return nullptr;
}

const Json* LocalizationManager::FindToShow(std::string_view term) const {
  const Json* found = Find(term, language_);
  if (found) return found;
  // Until a source has arrived each term would be missing, so nothing is reported before that.
  if (!sources_.empty() && reported_.insert(std::string(term)).second) {
    Log::Warning("the text \"{}\" is missing in {}", term, language_);
  }
  return Find(term, "English");
}

std::string LocalizationManager::GetTranslation(std::string_view term, std::string_view language) const {
  const Json* found = Find(term, language.empty() ? std::string_view(language_) : language);
  return found ? ToShow(*found) : std::string();
}

std::vector<std::string> LocalizationManager::Terms() const {
  std::set<std::string> terms;
  for (const Source& source : sources_) {
    for (const auto& [term, translations] : source.Terms) terms.insert(term);
  }
  return {terms.begin(), terms.end()};
}

std::string LocalizationManager::Translate(std::string_view term) const {
  const Json* found = FindToShow(term);
  return found ? ToShow(*found) : std::string(term);
}

std::string LocalizationManager::TranslatePlural(std::string_view term, int n) const {
  const Json* found = FindToShow(term);
  if (!found) return std::string(term);
  // The form must follow the language of the text that was found. For 21 in Russian with only an
  // English text, the Russian rule would pick "one" and show "21 day"; the rule for "en" gives "21
  // days".
  const bool isTranslated = found == Find(term, language_);
  return Extension::FormatWith(TextOf(*found, PluralForm(isTranslated ? CurrentLanguageCode() : "en", n)), n);
}

}  // namespace Quorvel
