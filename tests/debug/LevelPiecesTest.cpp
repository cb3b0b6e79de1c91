/*
 * Checks the small parts that the level tools are built from. The first tests need no scene: they
 * feed card positions and board definitions in and compare the shapes and the summary text that
 * come out. The last one puts a column of widgets on screen and uses them by pointer and by value,
 * listening to their static delegates.
 */
#include <gtest/gtest.h>

#include "base/Files.h"
#include "debug/browser/BrowserControls.h"
#include "debug/editor/CardSizeDetails.h"
#include "debug/editor/StencilPreview.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/PopupScene.h"

using namespace Quorvel;
using namespace Quorvel::Solitaire::LevelManager;

TEST(CardSizeDetails, SaysWhetherCardsLieTooClose) {
  const auto overlap = [](CardDefinition::ViewData a, CardDefinition::ViewData b) {
    return CardSizeDetails::ArePolygonsIntersecting(CardSizeDetails(a).outerPoints,
                                                    CardSizeDetails(b).outerPoints);
  };
  EXPECT_TRUE(overlap({1, 1}, {1, 1}));
  EXPECT_FALSE(overlap({0, 0}, {0.35, 0}));
  // Two upright cards side by side part between 0.34 and 0.35, so these two lines pin the limit
  // from both sides.
  EXPECT_TRUE(overlap({0, 0}, {0.34, 0}));
  EXPECT_TRUE(overlap({0, 0, 0, 90}, {0.4, 0}));  // it lies
  EXPECT_FALSE(overlap({0, 0, 0, 90}, {0, 0.45}));
  EXPECT_FALSE(overlap({0, 0, 0, 45}, {0.37, 0.45}));  // their boxes do
}

TEST(LevelDetails, CountsItsCardsByKind) {
  GameDefinition level;
  level.Board = std::make_shared<BoardDefinition>();
  EXPECT_FALSE(LevelDetails("levels/a.json", level, 0, "", "", {}).levelContent);
  auto& cards = level.Board->Cards;
  // The three cards all count as Normal. The one with ice 1 also has the curtain, which gives
  // CurtainSuit and Ice; the one with ice 2 gives Ice2.
  for (const int ice : {0, 1, 2}) {
    auto card = std::make_shared<UnassignedCardDefinition>();
    if (ice) card->IceStrength = ice;
    card->Curtain = ice == 1 ? CardDefinition::CurtainType::SuitHearts : CardDefinition::CurtainType::None;
    cards.push_back(card);
  }
  auto swap = std::make_shared<SwappingValueCardDefinition>();
  swap->Chain = ValueCardDefinition::ChainType::DoubleSameValue;
  cards.push_back(swap);
  cards.push_back(std::make_shared<WildCardDefinition>());
  cards.back()->View = {2, 3, 0, 45};
  // Two chains of two cards make "Connected, 2", and the chain of four makes "Connected2, 1".
  level.Board->ConnectedCardsChain = {{{1, 2}, {}}, {{1, 2}, {}}, {{1, 2, 3, 4}, {}}};
  const LevelDetails details("levels/a.json", level, 4, "", "", {});
  EXPECT_EQ(details.levelContent,
            "[Normal, 3][Swap, 1][CurtainSuit, 1][Ice, 1][Ice2, 1][Rope2, 1][Wild, 1][Connected, 2]"
            "[Connected2, 1]");
  // Joined without a separator, the parts show that neither the folder nor the name keeps the
  // slash.
  EXPECT_EQ(details.levelSource + details.levelName, "levelsa.json");
  // Index 4 is the wild card, after three plain ones and the swapping one, and its view was turned
  // by 45.
  EXPECT_EQ(details.cardData->Rotation, 45);
  EXPECT_EQ(details.cardTypeDetails.size(), 23u);
}

TEST(LevelPieces, FollowEachOtherAndReportToAllListeners) {
  PopupScene scene;
  SceneObject& samples = *Instantiate("frames/backdrop");
  const SceneObject& column = *Instantiate("debug/pieces/Column", &samples);
  scene.Wait(0.1);
  std::string said;
  // Declared after the text it writes to, so the subscriptions end first and no handler outlives
  // the string.
  std::vector<Subscription> listeners;
  listeners.push_back(Header::PointerClick.Subscribe(
      [&](const std::string& name, bool up) { said += name + (up ? " up " : " down "); }));
  listeners.push_back(ToggleButton::ToggleSelectDelegate.Subscribe(
      [&](LevelDetails::CardType type, bool isOn) { said += fmt::format("{} {} ", NameOf(type), isOn); }));

  auto& header = *column.Find("headers/name")->Get<Header>();
  header.Setup("Name", 300);
  scene.Wait(0.1);
  for (int i = 0; i < 3; ++i) Tap(header.Object());
  Tap(*column.Find("filters/bomb"));
  EXPECT_EQ(said, "Name up Name down Name up Bomb true ");
  const glm::vec2 grip = PixelOf(*header.Object().Find("dragHandler"));
  Drag(scene.World, grip, grip + glm::vec2(100, 0));
  EXPECT_NEAR(header.Width(), 380, 2);
  // Dragging to the left edge asks for less than the header allows, and the width stops at
  // MinWidth.
  Drag(scene.World, PixelOf(*header.Object().Find("dragHandler")), {0, grip.y});
  EXPECT_EQ(header.Width(), Header::MinWidth);

  auto& slider = *column.Find("groups/slider/slider")->Get<UiSlider>();
  auto& field = *column.Find("groups/field/inputField")->Get<UiInputField>();
  slider.SetValue(42.7f);
  // The fraction is cut off, not rounded: 42.7 shows as 42.
  EXPECT_EQ(field.Text(), "42");
  field.SetText("30");
  EXPECT_EQ(slider.Value(), 30);
  field.SetText("150");
  // A number beyond the range is ignored rather than clamped, so the slider stays at 30.
  EXPECT_EQ(slider.Value(), 30);

  auto& stencil = *column.Find("stencil")->Get<StencilPreview>();
  stencil.SetStendilData(3, "no/such/leaf.png");
  EXPECT_EQ(stencil.Object().Find("fileName")->Get<Label>()->Text(), "leaf.png");
  EXPECT_FALSE(stencil.Object().Find("previewImage")->ActiveSelf());
  scene.Picture("level-pieces");
  samples.Destroy();
  scene.Wait(0.1);
  SliderInputTextField::TextChangeDelegate.Raise(5);  // nobody is left to hear it
  GroupLevelsSlider::SliderChangeDelegate.Raise(5);
}
