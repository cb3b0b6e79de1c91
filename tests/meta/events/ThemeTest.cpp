#include <thread>

#include "base/Files.h"
#include "core/services/PreferenceStore.h"
#include "engine/assets/AddressSystem.h"
#include "meta/events/theme/ThemeDecoration.h"
#include "meta/events/theme/ThemeManager.h"
#include "meta/events/theme/ThemeSetting.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "tests/kit/MenuScene.h"
#include "tests/meta/events/EventDays.h"
#include "ui/map/PlayContainer.h"
#include "ui/Menu.h"
#include "view/AssetProvider.h"

using namespace Quorvel;

namespace {

struct ThemeTest : EventDays {
  ThemeSetting& Season() { return *Lookups::Progress().Theme; }
  ThemeManager& Themes() { return DataFramework::Instance()->ThemeManager(); }
};

// Another thread saves them, the logo last.
SpriteRef WaitForSavedLogo() {
  SpriteRef logo;
  for (int i = 0; i < 30'000 && !logo; ++i) {
    logo = ThemeManager::LoadDecoration("Winter", ThemeDecorationType::TitleScreenLogo);
    if (!logo) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return logo;
}

}  // namespace

TEST_F(ThemeTest, KeepsTheTitlesPicturesOnTheDeviceForAsLongAsItRuns) {
  Offer(
      R"([ { "type": 0, "id": "winter", "addressableName": "Winter", "end": { "durationInMs": 3600000 } } ])");
  Pass();
  Game.Wait(1);
  ASSERT_TRUE(ThemeManager::Current());
  EXPECT_EQ(Service<IPreferenceStore>::Get()->GetString("Theme"), "Winter");
  const SpriteRef logo = WaitForSavedLogo();
  ASSERT_TRUE(logo);
  EXPECT_GT(logo->Size.x, logo->Size.y);

  // The program was killed before they were kept: the next start makes up for it.
  std::filesystem::remove_all(ThemeAddressable::SavedPictures());
  Service<IPreferenceStore>::Get()->DeleteKey("Theme");
  Themes().GetEngine().CreateObject("the next start").Add<ThemeManager>();
  Game.Wait(1);
  EXPECT_EQ(Service<IPreferenceStore>::Get()->GetString("Theme"), "Winter");
  EXPECT_TRUE(WaitForSavedLogo());

  // An update brings a better picture while it runs.
  const auto path = *ThemeAddressable("Winter").SavedPicture(ThemeDecorationType::TitleScreenLogo);
  const auto newest = Files::Read(path);
  const Picture old(static_cast<int>(logo->Size.x), static_cast<int>(logo->Size.y));
  ASSERT_TRUE(old.WritePng(path));
  Themes().GetEngine().CreateObject("the start after it").Add<ThemeManager>();
  Game.Wait(1);
  for (int i = 0; i < 30'000 && Files::Read(path) != newest; ++i)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  EXPECT_TRUE(Files::Read(path) == newest);

  DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Game");
  std::vector<ThemeDecorationType> cleared;
  const auto ear =
      Themes().ClearDecoType.Subscribe([&](ThemeDecorationType type) { cleared.push_back(type); });
  EXPECT_EQ(Themes().GetDynamicAddressesToStay(), std::set<std::string>{"themes/winter/ThemeCardBack.png"});
  EXPECT_EQ(cleared.size(), 14u);

  Now += 2 * Hour;
  Offer("[]");
  Pass();
  EXPECT_FALSE(std::filesystem::exists(ThemeAddressable::SavedPictures()));
  EXPECT_FALSE(Service<IPreferenceStore>::Get()->GetString("Theme"));
  EXPECT_TRUE(Themes().GetDynamicAddressesToStay().empty());
}

TEST_F(ThemeTest, TheTitleKnowsWhenItIsOverAlsoAfterACorrection) {
  const auto offer = [&](int days) {
    Offer(fmt::format(R"([ {{ "type": 0, "id": "winter", "addressableName": "Winter",
                              "end": {{ "durationInMs": {} }} }} ])",
                      days * Day)
              .c_str());
  };
  offer(2);
  Pass();
  EXPECT_EQ(ThemeSetting::OnTitle(), "Winter");
  Now += 3 * Day;
  EXPECT_FALSE(ThemeSetting::OnTitle());
  offer(4);
  Lookups::Config().ConfigLoader().ServerConfigurationsLoaded.Raise();
  EXPECT_EQ(ThemeSetting::OnTitle(), "Winter");
}

struct SeasonTest : testing::Test, MenuScene {
  static auto Decorations(const SceneObject& scene) {
    const auto all = scene.AllBelow<ThemeDecoration>();
    return std::ranges::count_if(all, [](const ThemeDecoration* one) { return one->Loaded(); });
  }
  static EventManager& Events() { return DataFramework::Instance()->EventManager(); }
  static std::shared_ptr<Theme> BeginWinter() {
    const auto winter = std::make_shared<Theme>();
    winter->type = EventTypes::Theme;
    winter->id = winter->addressableName = "winter";
    winter->end.emplace().durationInMs = 41 * StoppedClock::Day;
    Events().AddEvent(winter);
    Events().StartRoutine(
        Events().ActivateEvent(*Lookups::Progress().Theme, winter, Placements::DebugMenu, "", true));
    return winter;
  }
};

TEST_F(SeasonTest, DressesTheMapAndTheNextTitle) {
  Open(9);
  const SceneObject& map = MapsPage::Instance()->Object();
  EXPECT_EQ(Decorations(map), 0);
  BeginWinter();
  Wait(1);
  EXPECT_GT(Decorations(map), 11) << "each place, and a little snow on every button";
  Picture("season-map");

  ASSERT_TRUE(WaitForSavedLogo());
  const auto decorationsOnTitle = [] {
    SceneObject& title = *Instantiate("scenes/Title");
    const auto count = Decorations(title);
    title.Destroy();  // before it opens another map
    return count;
  };
  EXPECT_EQ(decorationsOnTitle(), 2);
  const StoppedClock inSummer(Clock::UtcNow() + 180 * StoppedClock::Day);
  EXPECT_EQ(decorationsOnTitle(), 0);
}

TEST_F(SeasonTest, ShowsACorrectedPictureAtOnce) {
  Open(9);
  BeginWinter();
  Wait(1);
  auto& library = World.System<SpriteLibrary>();
  const SpriteRef old = library.Find("events/winter/garland");
  ASSERT_TRUE(old) << "the winter lacks its pictures";
  const auto corrected = std::make_shared<Sprite>(*old);
  const auto count = [](const SpriteRef& sprite) {
    const auto all = MapsPage::Instance()->Object().AllBelow<ThemeDecoration>();
    return std::ranges::count_if(all, [&](const ThemeDecoration* one) {
      const auto* image = one->Object().Get<UiImage>();
      return image && image->GetSprite() == sprite;
    });
  };
  ASSERT_GT(count(old), 0);
  library.Add(corrected);
  Lookups::Assets().ReleaseAssets(
      std::vector{ThemeAddressable("winter").GetSpriteAddress(ThemeDecorationType::TopWide)});
  Lookups::Assets().CatalogUpdated.Raise();
  Wait(0.2);
  EXPECT_EQ(count(old), 0);
  EXPECT_GT(count(corrected), 0);
}

TEST_F(SeasonTest, LosesThePicturesThatNewerContentLacks) {
  Open(9);
  const auto theme = BeginWinter();
  Wait(1);
  const SceneObject& map = MapsPage::Instance()->Object();
  const auto dressed = Decorations(map);
  Lookups::Assets().CatalogUpdated.Raise();
  EXPECT_EQ(Decorations(map), dressed) << "all are still known";

  theme->addressableName = "withdrawn";  // no catalogue knows its pictures
  const auto saved = *ThemeAddressable("withdrawn").SavedPicture(ThemeDecorationType::TitleScreenLogo);
  ASSERT_TRUE(Files::Write(saved, "for the next title"));
  Lookups::Assets().CatalogUpdated.Raise();
  EXPECT_EQ(Decorations(map), 0);
  EXPECT_FALSE(std::filesystem::exists(saved));
  Tap(Container<PlayContainer>().PlayButton().Object());
  Wait(0.5);
  EXPECT_EQ(Menu::ScreenName(), "Game");
  const auto cards = World.System<TemplateSystem>().LoadData<View::AssetProvider>("AssetProvider");
  EXPECT_FALSE(cards->CurrentCardBack());
}

TEST_F(SeasonTest, LeavesNoPicturesBehindThatComeAfterItsEnd) {
  Open(9);
  World.System<AddressSystem>().Delay = 1;
  BeginWinter();
  Wait(0.5);
  ASSERT_TRUE(ThemeManager::Current());
  Events().DisableEvent(Placements::DebugMenu, "", *Lookups::Progress().Theme, ThemeManager::Current().get());
  Wait(2);
  EXPECT_EQ(Decorations(MapsPage::Instance()->Object()), 0);
  EXPECT_FALSE(std::filesystem::exists(ThemeAddressable::SavedPictures()));
}

// The name comes from a server.
TEST_F(ThemeTest, ANameLeadsToNoOtherFolder) {
  for (const char* name : {"../../save", "..", "a/../../.."})
    EXPECT_FALSE(ThemeAddressable(name).SavedPicture(ThemeDecorationType::TitleScreenLogo)) << name;
  EXPECT_TRUE(ThemeAddressable("winter").SavedPicture(ThemeDecorationType::TitleScreenLogo));
}
