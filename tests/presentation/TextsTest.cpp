#include <gtest/gtest.h>

#include <regex>

#include "app/Program.h"
#include "engine/platform/Device.h"
#include "engine/text/FontBook.h"
#include "presentation/texts/LocalizationInitializer.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/TemplateFolder.h"

using namespace Quorvel;

namespace {

struct TextsTest : testing::Test {
  TextsTest() {
    Files.Write("data/Languages",
                R"({ "class": "LanguageSourceAsset", "set": { "folder": "texts", "languages": [
      { "name": "English", "code": "en" }, { "name": "German", "code": "de-AT" },
      { "name": "French", "code": "fr", "enabled": false } ] } })");
    Files.Write("data/Materials", R"({ "class": "StreamingAssetMaterialsHolder", "set": {} })");
    Files.Write("texts/a", R"({ "yes": { "English": "Yes", "German": "Ja" }, "only": { "English": "Only" },
      "stars": { "English": { "one": "a star", "other": "{0} stars" }, "German": "{0} Sterne" } })");
    Files.Write("templates/Services", R"({ "class": "SolitaireAddressableManager",
      "set": { "streamingAssetMaterialsHolder": "Materials", "addressableManager": "." },
      "with": { "LocalizationInitializer": {} } })");
  }
  // What a start of the program chooses.
  std::string Choose(const std::string& system, const std::string& stored = {}) {
    Device& device = Files.World.System<Device>();
    device.SetFacts({.Language = system});
    if (!stored.empty()) device.Prefs().Set("applicationLanguage", stored);
    Initializer = Instantiate("Services")->Get<LocalizationInitializer>();
    Initializer->StartRoutine(Initializer->Start());
    EXPECT_TRUE(Initializer->Initialized());
    EXPECT_EQ(Texts().FindLanguage(Initializer->CurrentLanguage()), Texts().CurrentLanguage());
    return Texts().CurrentLanguage();
  }
  LocalizationManager& Texts() { return Files.World.System<LocalizationManager>(); }

  TemplateFolder Files;
  Handle<LocalizationInitializer> Initializer;
  Complaints Heard;
};

}  // namespace

TEST_F(TextsTest, TheStoredLanguageWinsOverTheSystems) {
  EXPECT_EQ(Choose("English", "German"), "German");
  EXPECT_EQ(Initializer->CurrentLanguageCode(), "de_AT");
  EXPECT_EQ(Translate("yes"), "Ja");
}
TEST_F(TextsTest, TheSystemsLanguageCountsUntilOneIsStored) {
  EXPECT_EQ(Choose("German (Austria)"), "German");
}
TEST_F(TextsTest, AnUnknownOrDisabledLanguageBecomesEnglish) {
  EXPECT_EQ(Choose("Finnish", "French"), "English");
}

TEST_F(TextsTest, MissingTextsShowEnglishOrTheTermAndAreReportedOnce) {
  Choose("German");
  EXPECT_EQ(Translate("only"), "Only");
  EXPECT_EQ(Heard.Take(), "the text \"only\" is missing in German");
  EXPECT_EQ(Translate("only"), "Only");
  EXPECT_EQ(Texts().GetTranslation("only"), "");
  EXPECT_EQ(Translate("nothing"), "nothing");
  EXPECT_EQ(Heard.Take(), "the text \"nothing\" is missing in German");
}

TEST_F(TextsTest, NumbersChooseTheirForm) {
  Choose("English");
  EXPECT_EQ(TranslatePlural("stars", 1), "a star");
  EXPECT_EQ(TranslatePlural("stars", 3), "3 stars");
  EXPECT_EQ(Texts().GetTranslation("stars", "German"), "{0} Sterne");
}

TEST_F(TextsTest, NewerTextsCoverTheOldOnesAndScreensHearOfIt) {
  Choose("English");
  int changes = 0;
  const Subscription heard = Texts().TextsChanged.Subscribe([&] { ++changes; });
  Texts().AddSource(LanguageSourceAsset({}, *Json::Parse(R"({ "yes": { "English": "Sure" } })")));
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(Translate("yes"), "Sure");
  EXPECT_EQ(Texts().GetTranslation("yes", "German"), "Ja");
}

// The game's own texts.
namespace {

struct GameTexts {
  GameTexts() {
    Texts().AddSource(*World.System<TemplateSystem>().LoadData<LanguageSourceAsset>("Languages"));
  }
  LocalizationManager& Texts() { return World.System<LocalizationManager>(); }
  Engine World{AssetFolders()};
};

// {0}, {1} and <...> in their order.
std::multiset<std::string> PlaceholdersOf(const std::string& text) {
  static const std::regex placeholder("\\{[0-9]+[^}]*\\}|<[^>]+>");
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
  const std::regex inCode(
      R"re((?:Translate|TranslatePlural|GetTranslation|Translated|Plural)\(\s*"([^"]+)"|(?:LocTag|Term) = "([^"]+)")re");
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

// Japanese finds its own letters first; a system with fonts of three kinds gives one of each.
TEST(Fonts, FollowTheLanguage) {
  const Complaints heard;
  Engine world(AssetFolders());
  auto* fonts = Instantiate("services/Presentation")->GetBelow<FontsFallbackManager>();
  ASSERT_TRUE(fonts);
  const auto names = [&](std::string_view language) {
    return fmt::format("{}", fmt::join(fonts->GameFonts(language), ", "));
  };
  EXPECT_EQ(names("Japanese"),
            "Japanese, Rounded Korean, Korean, Chinese Traditional, Chinese Simplified, Rounded");
  EXPECT_EQ(names("German"),
            "Rounded, Rounded Korean, Korean, Japanese, Chinese Traditional, Chinese Simplified");
  EXPECT_EQ(fonts->GetFallbackOsFont({"/f/Arial.ttf", "/f/Roboto-Medium.ttf", "/f/Roboto-Regular.ttf",
                                      "/f/NotoSans.ttf", "/f/Curlz.ttf"}),
            (std::vector<std::string>{"/f/Roboto-Regular.ttf", "/f/NotoSans.ttf", "/f/Arial.ttf", "Wide"}));
  fonts->UpdateFallbackFonts("Japanese");
  EXPECT_EQ(world.System<FontBook>().Fallbacks().front(), "Japanese");
}
