#include <gtest/gtest.h>

#include <regex>

#include "app/Program.h"
#include "base/Files.h"
#include "core/Logger.h"
#include "framework/config/BuiltInTexts.h"
#include "presentation/texts/LocalizationManager.h"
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

// {0}, {1} and <...> in their order. Each language writes moments in its own form: {0:%d.%m.%Y}.
std::multiset<std::string> PlaceholdersOf(const std::string& text) {
  static const std::regex placeholder("\\{[0-9]+:%|\\{[0-9]+[^}]*\\}|<[^>]+>");
  std::multiset<std::string> found;
  for (std::sregex_iterator match(text.begin(), text.end(), placeholder), end; match != end; ++match)
    found.insert(match->str());
  return found;
}

}  // namespace

TEST(GameTexts, AreWholeInEveryLanguage) {
  const Complaints heard;
  GameTexts game;
  ASSERT_FALSE(game.Texts().Terms().empty());
  for (const std::string& term : game.Texts().Terms()) {
    const std::string english = game.Texts().GetTranslation(term, "English");
    for (const std::string& language : game.Texts().EnabledLanguages()) {
      const std::string text = game.Texts().GetTranslation(term, language);
      EXPECT_FALSE(text.empty()) << term << " is missing in " << language;
      EXPECT_EQ(PlaceholdersOf(text), PlaceholdersOf(english)) << term << " in " << language;
    }
  }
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
