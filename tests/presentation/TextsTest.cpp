#include <gtest/gtest.h>

#include "app/Program.h"
#include "engine/platform/Device.h"
#include "engine/text/FontBook.h"
#include "meta/account/PopupLanguages.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/texts/LocalizationInitializer.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/PopupScene.h"
#include "tests/kit/Says.h"
#include "tests/kit/TemplateFolder.h"
#include "ui/widgets/SettingsItem.h"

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
TEST_F(TextsTest, WhereEnglishIsNotOfferedTheFirstOtherLanguageIsChosen) {
  Files.Write("data/Languages", R"({ "class": "LanguageSourceAsset", "set": { "languages": [
      { "name": "German", "code": "de" }, { "name": "French", "code": "fr" } ] } })");
  EXPECT_EQ(Choose("Finnish"), "German");
}

// The catalogue that has them comes after the configuration.
TEST_F(TextsTest, CorrectedTextsAreShownUntilTheyAreWithdrawn) {
  const auto offer = [this](const std::string& table) {
    Files.Write("addresses/texts", fmt::format(R"({{ "assets": [
      {{ "address": "fallbacks/localization/Languages.asset", "kind": "Data", "source": "{}" }} ] }})",
                                               table));
  };
  Files.Write("data/First", R"({ "class": "LanguageSourceAsset", "set": { "terms": {
    "yes": { "German": "Jawohl" }, "stars": { "German": "{0} Sternchen" } } } })");
  Files.Write("data/Second", R"({ "class": "LanguageSourceAsset", "set": { "terms": {
    "yes": { "German": "Gern" } } } })");
  offer("First");
  Choose("German");
  EXPECT_EQ(Translate("yes"), "Ja");
  auto& assets = *Initializer->Object().Get<AddressableManager>();
  const auto run = [&](Routine routine) {
    assets.StartRoutine(std::move(routine));
    for (int frame = 0; frame < 20; ++frame) Files.World.Step(0.01);
  };
  run(assets.Start());
  EXPECT_EQ(Translate("yes"), "Jawohl");
  EXPECT_EQ(Translate("only"), "Only");
  Heard.Take();
  offer("Second");
  run(assets.CheckForCatalogUpdates({}));
  EXPECT_EQ(Translate("yes"), "Gern");
  EXPECT_EQ(TranslatePlural("stars", 2), "2 Sterne");
  Files.Write("addresses/texts", R"({ "assets": [] })");
  run(assets.CheckForCatalogUpdates({}));
  EXPECT_EQ(Translate("yes"), "Ja");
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

TEST_F(TextsTest, EachLanguageHasFormsOfItsOwn) {
  Choose("English");
  Texts().AddSource(LanguageSourceAsset({{"Russian", "ru"}, {"Chinese", "zh-CN"}}, *Json::Parse(R"({ "days": {
      "Russian": { "one": "{0} день", "few": "{0} дня", "many": "{0} дней", "other": "{0} дня" },
      "Chinese": { "one": "", "other": "{0}天" } } })")));
  Texts().SetCurrentLanguage("Russian");
  for (const auto& [form, numbers] : {std::pair("день", std::vector{1, 21, 101}),
                                      {"дня", {2, 4, 22, 104}},
                                      {"дней", {0, 5, 10, 11, 12, 14, 20, 111, 112}}}) {
    for (const int n : numbers) EXPECT_EQ(TranslatePlural("days", n), fmt::format("{} {}", n, form));
  }
  EXPECT_EQ(TranslatePlural("stars", 21), "21 stars");  // those of the language in which it is shown
  Heard.Take();
  Texts().SetCurrentLanguage("Chinese");
  EXPECT_EQ(TranslatePlural("days", 1), "1天");
}

TEST_F(TextsTest, ASentenceFromRightToLeftStaysOneWhoeversNameBeginsIt) {
  Choose("English");
  Texts().AddSource(LanguageSourceAsset({{"Hebrew", "he"}}, *Json::Parse(R"({
      "joined": { "English": "{0} has joined", "Hebrew": "{0} הצטרפה" } })")));
  EXPECT_EQ(Translate("joined"), "{0} has joined");
  Texts().SetCurrentLanguage("Hebrew");
  EXPECT_EQ(Translate("joined"), "\u200f{0} הצטרפה");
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
            "Japanese, Rounded Korean, Korean, Chinese Traditional, Chinese Simplified, Rounded, Emoji");
  EXPECT_EQ(names("German"),
            "Rounded, Rounded Korean, Korean, Japanese, Chinese Traditional, Chinese Simplified, Emoji");
  EXPECT_EQ(fonts->GetFallbackOsFont({"/f/Arial.ttf", "/f/Roboto-Medium.ttf", "/f/Roboto-Regular.ttf",
                                      "/f/NotoSans.ttf", "/f/Curlz.ttf"}),
            (std::vector<std::string>{"/f/Roboto-Regular.ttf", "/f/NotoSans.ttf", "/f/Arial.ttf", "Wide"}));
  fonts->UpdateFallbackFonts("English");
  FontBook& book = world.System<FontBook>();
  for (const char32_t letter :
       std::u32string_view(U"іїєґўјљњћђέάϊ₴")) {  // of Ukrainian, Serbian and Greek names
    if (book.Main().Face().Has(letter)) continue;
    EXPECT_EQ(book.FontFor(letter, book.Main())->Name(), "Wide") << static_cast<int>(letter);
  }
  EXPECT_EQ(book.FontFor(U'\U0001F600', book.Main())->Name(), "Emoji");
  fonts->UpdateFallbackFonts("Japanese");
  EXPECT_EQ(world.System<FontBook>().Fallbacks().front(), "Japanese");
}

TEST(PopupLanguages, AChoiceIsKeptForTheNextStartAndToldInTheNewLanguage) {
  PopupScene scene;
  auto& texts = scene.World.System<LocalizationManager>();
  const std::string before = texts.CurrentLanguage();
  Json names;
  names.Set("pu_languages_english").Set(before, "English");
  names.Set("pu_languages_german").Set(before, "Deutsch");
  texts.AddSource({{{"English", "en"}, {"German", "de"}}, names});  // whichever else there are
  auto* popup = scene.Open<PopupLanguages>();
  ASSERT_TRUE(popup);
  scene.Picture("languages");
  const auto labels = popup->Object().AllBelow<LanguageItem>();
  ASSERT_GE(labels.size(), 2u);
  EXPECT_EQ(labels[1]->ButtonTextField()->Text(), Translate("pu_languages_german"));
  Tap(labels[1]->Object());
  popup->OnLanguageSelected("English");  // too late
  scene.Wait(1);
  EXPECT_EQ(texts.StoredLanguage(), "German");
  EXPECT_EQ(texts.CurrentLanguage(), before);
  auto* notice = dynamic_cast<PopupMessage*>(PopupManager::Instance().GetCurrentPopup());
  ASSERT_TRUE(notice);
  EXPECT_TRUE(Says(*notice, texts.GetTranslation(PopupLanguages::MessageLocTag, "German")));
  scene.Picture("languages-notice");
  scene.Close();
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
}
