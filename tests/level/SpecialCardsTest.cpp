#include "tests/kit/Easel.h"
#include "tests/level/LevelOnScreen.h"
#include "tests/level/SpecialScenes.h"
#include "view/children/ValueCardView.h"
#include "view/EffectsRoot.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

namespace {

struct SpecialCards : testing::TestWithParam<SpecialScene>, LevelOnScreen {
  void Open() {
    SpecialBoard board;
    GetParam().Lay(board);
    ASSERT_EQ(FindProblems(*board.Level()), std::vector<std::string>());
    LevelOnScreen::Open(board.Level());
    WaitForQuiet();
  }
  void Play() {
    ASSERT_FALSE(Screen->IsEnding()) << "no card is left: lay more of them in SpecialScenes.cpp";
    const StockView& stock = Stock();
    Tap((GetParam().DrawsCard ? stock.GetCard(stock.CardIds().back()) : Board().GetCard(GetParam().PlayedId))
            ->Object());
  }
  // Every visible card with its place and side.
  std::string Look() const {
    std::string text;
    for (const View::CardView* card : Board().GetAllCards()) {
      const SceneObject& object = card->Object();
      if (!object.IsActive()) continue;
      const glm::vec3 at = object.LocalPosition(), angles = object.LocalEulerAngles();
      const auto hundredths = [](float value) { return std::lround(value * 100); };
      std::ptrdiff_t pictures = 0;  // on the card's face or what lies on it
      for (const View::ChildCardView<>* view : card->ChildCardViews()) {
        pictures += std::ranges::count_if(
            view->Object().AllBelow<SpriteRenderer>(),
            [](const SpriteRenderer* one) { return one->IsOn() && one->Tint().A > 0.01f; });
      }
      text += fmt::format("{}: at {} {}, turned {} {}, scale {}, alpha {}, {} with {} pictures\n",
                          card->CardId(), std::lround(at.x * 10 + 0.2f), std::lround(at.y * 10 + 0.2f),
                          std::lround(angles.y) % 360, std::lround(angles.z) % 360,
                          hundredths(object.LocalScale().x), hundredths(card->AlphaRef().Value()),
                          card->BackRenderer()->Enabled() ? "back" : "front", pictures);
    }
    return text;
  }
};

}  // namespace

TEST_P(SpecialCards, PlayAndAreTakenBackWithNothingLeftBehind) {
  Open();
  const std::string before = Look();
  int objects = 0;
  // Also in the middle of the play, which then ends at once.
  for (const double moment : {10.0, 10.0, 0.1, 0.3, 1.1, 1.9, 2.7, 4.1}) {
    SCOPED_TRACE(moment);
    Play();
    Wait(moment);
    if (moment == 10) {
      WaitForQuiet();
      for (const View::CardView* card : Board().GetAllCards()) {
        EXPECT_EQ(card->Object().IsActive(), Rules().Board().HasCard(card->CardId()));
      }
      EXPECT_EQ(View::EffectsRoot(World).ChildCount(), 0u);
    }
    Screen->OnUndoButtonClicked();
    WaitForQuiet();
    EXPECT_TRUE(View::EffectsRoot(World).AllBelow<View::CardView>().empty());  // none still flies
    Wait(3);
    EXPECT_EQ(Look(), before);
    for (const View::CardView* card : Board().GetAllCards()) {
      EXPECT_FALSE(card->IsUpdating()) << card->CardId();  // a hidden one would go on when it comes again
    }
    EXPECT_EQ(View::EffectsRoot(World).ChildCount(), 0u);
    if (objects > 0) {
      EXPECT_EQ(CountObjects(), objects);
    }
    objects = CountObjects();
  }
}

TEST_P(SpecialCards, LeaveNothingToTheNextLevel) {
  Open();
  View::EffectsRoot(World);
  Open();
  const int first = CountObjects();
  for (const double moment : {0.25, 0.7, 1.2, 1.9, 2.7, 3.5}) {
    Play();
    Wait(moment);
    Open();
    EXPECT_EQ(CountObjects(), first) << moment;
  }
}

// For eyes: KEEP_PICTURES=folder films each special card, and how it is taken back.
TEST_P(SpecialCards, Pictures) {
  if (!Easel::IsLookedAt()) GTEST_SKIP() << "set KEEP_PICTURES to a folder";
  Easel easel(World, {373, 663});
  constexpr int columns = 6, width = 373, top = 40, height = 560;
  const auto film = [&](const std::string& name, double length, int count) {
    Picture sheet(width * columns, height * ((count + columns - 1) / columns));
    for (int i = 0; i < count; ++i) {
      if (i > 0) Wait(length / (count - 1));
      const Picture picture = easel.Take();
      for (int y = 0; y < height; ++y) {
        std::copy_n(picture.At(0, y + top), width * 4,
                    sheet.At(i % columns * width, i / columns * height + y));
      }
    }
    Easel::Keep(sheet, name);
  };
  Open();
  Play();
  film(GetParam().Name, GetParam().Length, 24);
  WaitForQuiet();
  Wait(1);
  Screen->OnUndoButtonClicked();
  film(GetParam().Name + "-undone", 1.2, 6);
}

INSTANTIATE_TEST_SUITE_P(All, SpecialCards, testing::ValuesIn(SpecialScenes()),
                         [](const auto& scene) { return scene.param.Name; });

TEST(LeapingCards, ShowTheirNewValueInTheColoursOfTheirCard) {
  for (const auto& [restriction, colour] :
       {std::pair(MatchingRestriction::None, "red"), {MatchingRestriction::RedColor, "white"}}) {
    LevelOnScreen level;
    SpecialBoard board;
    board.Card(Number::N9, Suit::Heart, 0, -1);
    auto& leaping = board.At(board.Value<SteppingValueCardDefinition>(Number::N9), -1, 0);
    leaping.StepDefinitions = {{SteppingType::Number, 1}};
    leaping.MatchingRestrictions = restriction;
    board.Card(Number::K, Suit::Spade, 1, 0);
    level.Open(board.Level());
    level.WaitForQuiet();
    const auto picture = [&](const std::string& part) {
      const SceneObject& face = level.Board().GetCard(1)->GetChildView<View::ValueCardView>()->Object();
      return face.Find("face/" + part)->Get<SpriteRenderer>()->GetSprite()->Name;
    };
    const std::string front = picture("frontRenderer");
    Tap(level.Board().GetCard(0)->Object());
    level.WaitForQuiet();
    EXPECT_EQ(picture("bigNumberText"), fmt::format("cards/rank-10-{}", colour));
    EXPECT_EQ(picture("frontRenderer"), front);
    level.Screen->OnUndoButtonClicked();
    level.WaitForQuiet();
    EXPECT_EQ(picture("bigNumberText"), fmt::format("cards/rank-9-{}", colour));
  }
}

namespace {

// A gate that wants more cards than there are has emptied stock and waste. The first of the bought cards
// takes the place on the waste.
struct BoughtCards : testing::Test, LevelOnScreen {
  void Buy() {
    SpecialBoard board;
    board.At(board.Add<ConstraintCardDefinition>(), 0, 0).Filters.resize(60);
    board.Card(Number::K, Suit::Spade, 2, 0);
    Open(board.Level());
    WaitForQuiet();
    while (Rules().Waste().Top()) {
      Screen->OnCardClicked(0);
      WaitForQuiet();
    }
    Wait(1);
    Screen->OnDrawNewCardsButtonClicked();
  }
  void CheckWaste(double moment) {
    WaitForQuiet();
    ASSERT_TRUE(Rules().Waste().Top());
    const View::CardView* card = Waste().GetCard(Rules().Waste().Top()->Id);
    EXPECT_TRUE(card->Object().IsActive() && !card->ShowsBack()) << moment;
  }
};

}  // namespace

TEST_F(BoughtCards, LieOpenOnTheWasteAfterAnUndo) {
  for (const double moment : {0.0, 0.3, 0.9, 1.2, 5.0}) {
    Buy();
    Wait(moment);
    Screen->OnCardClicked(Rules().Stock().Cards().back()->Id);
    Screen->OnUndoButtonClicked();  // which ends at once what still runs
    CheckWaste(moment);
  }
}

TEST_F(BoughtCards, GoIntoAGateBeforeTheyHaveLanded) {
  for (const double moment : {0.0, 0.3, 0.9, 1.2, 1.3, 1.4, 1.5, 1.6, 1.7, 5.0}) {
    Buy();
    Wait(moment);
    Screen->OnCardClicked(0);
    CheckWaste(moment);
  }
}
