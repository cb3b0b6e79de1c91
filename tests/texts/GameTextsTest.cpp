#include <fmt/chrono.h>
#include <gtest/gtest.h>

#include <regex>

#include "app/Program.h"
#include "base/Files.h"
#include "core/DateTime.h"
#include "core/extension/StringExtensions.h"
#include "core/Logger.h"
#include "framework/config/BuiltInTexts.h"
#include "presentation/texts/LocalizationManager.h"
#include "presentation/texts/PluralForm.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/PopupScene.h"
#include "ui/widgets/TermText.h"

using namespace Quorvel;

// The game's own texts.
namespace {

struct GameTexts {
  GameTexts() {
    Texts().AddSource(*World.System<TemplateSystem>().LoadData<LanguageSourceAsset>("Languages"));
  }
  LocalizationManager& Texts() { return World.System<LocalizationManager>(); }
  Engine World{AssetFolders()};
};

bool NamesTerms(const TemplateNode& node) {
  return std::ranges::any_of(node.Components,
                             [](const TemplateComponent& component) {
                               return component.Type == &TermText::StaticClass() &&
                                      component.Set["term"].IsText();
                             }) ||
         std::ranges::any_of(node.Children, &NamesTerms);
}

// What a text that counts needs.
std::set<std::string> FormsOf(const SourceLanguage& language) {
  std::set<std::string> forms{"other"};
  for (int n = 0; n <= 100; ++n) forms.emplace(PluralForm(language.Code, n));
  return forms;
}

// {0, {1 and <...> in their order. Each language writes numbers and moments in its own form: {1:02},
// {0:%d.%m.%Y}.
std::multiset<std::string> PlaceholdersOf(const std::string& text) {
  static const std::regex placeholder("\\{[0-9]+(:%)?|<[^>]+>");
  std::multiset<std::string> found;
  for (std::sregex_iterator match(text.begin(), text.end(), placeholder), end; match != end; ++match)
    found.insert(match->str());
  return found;
}

void ExpectToBeFilled(const std::string& text, Complaints& heard) {
  if (text.find_first_of("{}") == std::string::npos) return;
  if (text.contains(":%")) {
    Extension::FormatWith(text, std::chrono::floor<std::chrono::minutes>(UtcNow()));
  } else {
    Extension::FormatWith(text, 0, 1, 2, 3, 4, 5);
  }
  EXPECT_EQ(heard.Take(), "");
}

}  // namespace

TEST(GameTexts, AreWholeInEveryLanguage) {
  Complaints heard;
  GameTexts game;
  const auto source = game.World.System<TemplateSystem>().LoadData<LanguageSourceAsset>("Languages");
  const Json terms = source->ReadTerms(game.World.Options().Assets);
  ASSERT_GT(terms.Size(), 0u);
  std::map<std::string, std::vector<std::string>> missing;  // by language
  for (const auto& [term, translations] : terms.Members()) {
    const auto expected = PlaceholdersOf(game.Texts().GetTranslation(term));
    for (const SourceLanguage& language : source->Languages()) {
      const Json& translation = translations[language.Name];
      if (translation.IsNull()) {
        missing[language.Name].push_back(term);
        continue;
      }
      std::set<std::string> forms;
      const auto check = [&](const std::string& text, const std::string& form) {
        SCOPED_TRACE(fmt::format("{} in {}, {}: {}", term, language.Name, form, text));
        EXPECT_FALSE(text.empty());
        auto found = PlaceholdersOf(text);
        if (form == "one" && PluralForm(language.Code, 21) != "one" && !found.contains("{0"))
          found.insert("{0");
        EXPECT_EQ(found, expected);
        ExpectToBeFilled(text, heard);
      };
      if (!translation.IsObject()) {
        check(translation.Text(), "other");
        continue;
      }
      for (const auto& [form, text] : translation.Members()) {
        forms.insert(form);
        check(text.Text(), form);
      }
      EXPECT_EQ(forms, FormsOf(language)) << term << " in " << language.Name;
    }
  }
  for (const auto& [language, names] : missing)
    ADD_FAILURE() << fmt::format("missing in {} ({}): {}", language, names.size(), fmt::join(names, " "));
}

TEST(GameTexts, HaveEveryTermThatCodeAndTemplatesName) {
  const Complaints heard;
  GameTexts game;
  const std::vector<std::string> terms = game.Texts().Terms();
  // Calls that name a term, and texts that look like one.
  const std::regex inCode(
      R"re((?:Translate|TranslatePlural|GetTranslation|Translated|Plural)\(\s*"([^"]+)"|"(pu_[A-Za-z0-9_]*[A-Za-z0-9]|[a-z][A-Za-z0-9]*_(?:header|text|title|message|button))")re");
  const std::regex inTemplates(R"re("term"\s*:\s*"([^"]+)")re");
  const auto look = [&](const std::filesystem::path& folder, const std::regex& pattern) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
      const std::string ending = file.path().extension().string();
      if (ending != ".cpp" && ending != ".h" && ending != ".json") continue;
      const std::string text = Files::Read(file.path()).value();
      for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match) {
        const std::string term = (*match)[1].matched ? (*match)[1] : (*match)[2];
        EXPECT_TRUE(std::ranges::binary_search(terms, term)) << file.path() << ": " << term;
      }
    }
  };
  look("src", inCode);
  look("assets/templates", inTemplates);
}

// Every screen and popup, in every language: what has a term must fit where it stands.
TEST(GameTexts, FitIntoTheirPlaces) {
  Logger::Start();
  const BuiltInTexts packed(AssetFolders().Packed);
  PopupScene scene;
  auto& texts = scene.World.System<LocalizationManager>();
  SceneObject& page = scene.World.CreateObject("page");
  page.Add<UiRect>();
  page.Add<Canvas>();
  page.Add<CanvasScaler>();
  int count = 0;
  for (const std::string& path : scene.World.System<TemplateSystem>().AllPaths()) {
    const TemplateRef found = scene.World.System<TemplateSystem>().Load(path);
    if (!found || !NamesTerms(found->Root())) continue;
    for (const std::string& language : texts.EnabledLanguages()) {
      texts.SetCurrentLanguage(language);
      SceneObject& shown = found->Instantiate(&page);
      scene.Wait(0.05);
      for (const TermText* term : shown.AllBelow<TermText>()) {
        const Label* label = term->Object().Get<Label>();
        if (!label || label->Text().empty()) continue;
        EXPECT_TRUE(label->Fits()) << path << " in " << language << ": " << label->Text();
        ++count;
      }
      shown.Destroy();
      scene.Wait(0.02);
    }
  }
  EXPECT_GT(count, 0);
}
