#pragma once

#include "core/services/Localization.h"
#include "presentation/texts/LanguageSourceAsset.h"

namespace Quorvel {

// All texts that players read, by term. Sources are searched in order, the one added last first.
class LocalizationManager final : public EngineSystem, public ILocalization {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  static constexpr const char* LocalizationPrefsKey = "applicationLanguage";
  explicit LocalizationManager(Engine& engine) : engine_(engine) {}

  // In front of the others, so that its texts win.
  void AddSource(const LanguageSourceAsset& source);
  // In front of all, in place of the last corrections. None takes them back. Sentences with more places to
  // fill in than those that they correct are left out.
  void SetCorrections(const LanguageSourceAsset* source);

  // "German (Austria)" also finds "German". Empty when no source offers it.
  std::string FindLanguage(std::string_view language) const;
  bool HasLanguage(std::string_view language) const { return !FindLanguage(language).empty(); }
  std::vector<std::string> EnabledLanguages() const;  // in the order of the sources, each once

  // English until one is chosen; where it isn't on offer, the first that is.
  const std::string& CurrentLanguage() const { return language_; }
  void SetCurrentLanguage(std::string_view language);  // refused when no source offers it
  std::string CurrentLanguageCode() const;
  // What the next start chooses: the player's choice, else the system's language.
  std::string StoredLanguage() const;
  void StoreLanguage(const std::string& language);

  // Empty when the term or its translation is missing. Without a language in the current one.
  std::string GetTranslation(std::string_view term, std::string_view language = {}) const;
  std::vector<std::string> Terms() const;

  // What screens use: a missing translation falls back to English, a missing term shows itself. Both are
  // reported once.
  std::string Translate(std::string_view term) const override;
  std::string TranslatePlural(std::string_view term, int n) const override;

 private:
  struct Source {
    std::vector<SourceLanguage> Languages;
    std::map<std::string, Json, std::less<>> Terms;
    bool IsCorrection = false;
  };
  const Json* Find(std::string_view term, std::string_view language) const;
  const Json* FindToShow(std::string_view term) const;

  Engine& engine_;
  std::vector<Source> sources_;
  std::string language_ = "English";
  mutable std::set<std::string, std::less<>> reported_;
  Service<ILocalization> service_{*this};
};

}  // namespace Quorvel
