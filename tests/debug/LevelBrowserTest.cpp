/*
 * Opens the level browser from the debug menu and checks its list against the controls around it:
 * grouping by likeness, sorting, filtering, going back and starting a level. The fixture's
 * constructor brings up the scene, so each test begins with the window open. List() and Cell()
 * look the rows up afresh on every call, because a tap may change what the list holds.
 */
#include "debug/browser/BrowserControls.h"
#include "debug/DebugMenu.h"
#include "debug/DebugMenuToggler.h"
#include "tests/kit/MenuScene.h"
#include "ui/Menu.h"
#include "ui/widgets/RowList.h"

using namespace Quorvel;

namespace {

struct LevelBrowserTest : testing::Test, MenuScene {
  LevelBrowserTest() {
    Open(6);
    WaitForLevels();
    auto& layer = *Instantiate("debug/DebugLayer")->Get<DebugMenuToggler>();
    layer.ToggleDebugMenu();
    Tools = layer.Object().GetBelow<DebugMenu>(true);
    Tools->BrowseLevels();
    Wait(0.2);
    Window = Tools->Object().Find("levelBrowser");
  }
  RowList& List() const { return *Window->Find("list")->Get<RowList>(); }
  std::string Cell(std::size_t row, const std::string& name) const {
    return std::string(List()[row].Find(name)->Get<Label>()->Text());
  }
  void GroupAt(float alike) { Window->GetBelow<UiSlider>()->SetValue(alike); }

  DebugMenu* Tools = nullptr;
  SceneObject* Window = nullptr;
};

}  // namespace

TEST_F(LevelBrowserTest, ListsAllLevelsAsTheControlsSay) {
  const auto all = static_cast<std::size_t>(WaitForLevels().Count());
  ASSERT_EQ(List().Count(), all);
  EXPECT_EQ(Cell(0, "cells/name"), "first_peaks.lvl");
  Picture("level-browser");

  // Boards that are alike stand together, until they must be the same.
  std::size_t alike = 0;
  // Adding a bool counts the rows that carry a likeness mark.
  for (std::size_t row = 0; row < all; ++row) alike += !Cell(row, "cells/like").empty();
  EXPECT_GT(alike, 0u);
  GroupAt(100);
  for (std::size_t row = 0; row < all; ++row) {
    const std::string like = Cell(row, "cells/like");
    EXPECT_TRUE(like.empty() || like.ends_with(" 100 %")) << like;
    // What is left are the rows that lost their mark at 100: with 10 marked before and 4 now, 6
    // remain. Above zero, the slider really made grouping stricter.
    alike -= !like.empty();
  }
  EXPECT_GT(alike, 0u);

  const auto cards = [&](std::size_t row) { return std::stoi(Cell(row, "cells/cards")); };
  for (const bool isAscending : {true, false}) {
    // Tapping the same header again turns the order round, so the first pass expects rising
    // numbers and the second falling ones.
    Tap(*Window->Find("headers/cards"));
    for (std::size_t row = 1; row < all; ++row)
      ASSERT_TRUE(isAscending ? cards(row - 1) <= cards(row) : cards(row - 1) >= cards(row)) << row;
  }

  // The two filters narrow the list together: a row must hold both kinds to stay.
  for (const char* kind : {"bomb", "ice"}) Tap(*Window->Find(std::string("filters/") + kind));
  ASSERT_GT(List().Count(), 0u);
  EXPECT_LT(List().Count(), all);
  for (std::size_t row = 0; row < List().Count(); ++row) {
    const std::string content = Cell(row, "content");
    EXPECT_TRUE(content.contains("[Bomb, ") && content.contains("[Ice, ")) << content;
  }
  Picture("level-browser-filtered");
  Tap(*Window->Find("filters/all"));
  EXPECT_EQ(List().Count(), all);

  World.System<InputSystem>().PressBack();
  EXPECT_FALSE(Window->IsActive());
  EXPECT_TRUE(Tools->IsActiveAndEnabled());
}

TEST_F(LevelBrowserTest, ATapPlaysTheLevelAlsoFromTheMap) {
  Tap(List()[3]);
  Wait(0.1);
  EXPECT_FALSE(Tools->IsActiveAndEnabled());
  EXPECT_EQ(Menu::ScreenName(), "Game");
}
