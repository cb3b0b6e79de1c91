/*
 * Films the card animations as strips of pictures for a person to look at, and compares nothing by
 * itself. Without a picture folder each test is skipped in `SetUp`. Otherwise the fixture builds a
 * level, a camera and an easel, a test starts an animation, and `Film` alternates between letting
 * time pass and taking a picture. Since the clock moves on only in `Wait` and `Film`, consecutive
 * films in one test continue from where the previous one stopped.
 */
#include <gtest/gtest.h>

#include "engine/render/Camera.h"
#include "tests/kit/Easel.h"
#include "tests/view/LevelScene.h"

using namespace Quorvel;
using namespace Quorvel::View;

// For eyes: KEEP_PICTURES=folder writes each animation as a row of moments.
namespace {

struct CardPictures : testing::Test {
  void SetUp() override {
    // Skipping here also keeps the test body from running, which matters because `Level` and
    // `Paper` are still empty.
    if (!Easel::IsLookedAt()) GTEST_SKIP() << "set KEEP_PICTURES to a folder";
    Level = std::make_unique<LevelScene>();
    Engine& engine = Level->World;
    SceneObject& eye = engine.CreateObject("camera");
    eye.SetLocalPosition({0, 0, -20});
    eye.Add<Camera>().SetBackground(Color{0.086f, 0.267f, 0.314f, 1});
    // The size is provisional, since `Film` resizes the paper to suit its box.
    Paper.emplace(engine, glm::ivec2(1600, 400));
  }
  // What lies in a box of the world, every `gap` seconds, side by side.
  void Film(const std::string& name, int count, double gap, const glm::vec2& middle, const glm::vec2& size,
            int pixelsPerUnit) {
    Engine& engine = Level->World;
    auto& camera = *engine.FindFirst<Camera>();
    camera.Object().SetLocalPosition({middle, -20});
    // The camera takes half the height it shows: a box 3 units high needs 1.5.
    camera.SetSize(size.y / 2);
    // A box of 2.2 by 3 at 70 pixels per unit gives 154 by 210, so ten moments make a strip 1540
    // wide.
    const glm::ivec2 pixels(size * static_cast<float>(pixelsPerUnit));
    Paper->Resize(pixels);
    Picture film(pixels.x * count, pixels.y);
    for (int i = 0; i < count; ++i) {
      // The first picture shows the moment of the call, so a film spans one gap less than its
      // count: ten pictures at 0.04 cover 0.36 seconds.
      if (i > 0) Level->Wait(gap);
      // A step of a microsecond runs a frame, so changes made just before show up while the
      // animations hardly move.
      engine.Step(1e-6);
      const Picture picture = Paper->Take();
      // Copied row by row, because a row of the film is `count` times as long as a row of the
      // picture. A pixel takes four values.
      for (int y = 0; y < pixels.y; ++y) {
        std::copy_n(picture.At(0, y), pixels.x * 4, film.At(i * pixels.x, y));
      }
    }
    Easel::Keep(film, name);
  }
  // Declared before `Paper`, so the easel is destroyed while the engine it was given still exists.
  std::unique_ptr<LevelScene> Level;
  std::optional<Easel> Paper;
};

}  // namespace

TEST_F(CardPictures, Turning) {
  CardView& card = Level->Add(1, 0, 0, 8);
  Level->Wait(0.1);
  card.ShowShowCard(false);
  Film("turn", 10, 0.04, {0, 0.1f}, {2.2f, 3}, 70);
  Level->Play(card.ShowReverseShowCard(false));
  Film("turn-back", 10, 0.03, {0, 0.1f}, {2.2f, 3}, 70);
}

TEST_F(CardPictures, Overlapping) {
  int id = 0;
  for (const float x : {-2.f, -1.2f, -0.4f, 0.4f, 1.2f, 2.f}) {
    CardView& card =
        Level->Add(id + 1, x, x * 0.2f, x * 5, id % 2 ? "10-black" : "Q-red", id % 2 ? "spade" : "diamond");
    // Counted up between the uses: the suit above follows the old value, the conditions below the
    // new one. Cards 1 and 2 stay covered, 3 to 6 are open, and 4 alone is shown as unplayable.
    ++id;
    if (id > 2) card.ShowShowCard(false);
    if (id > 2) card.ShowPlayability(id != 4);
  }
  Level->Wait(1);
  Film("overlap", 1, 0, {0, 0}, {7, 4}, 150);
}

TEST_F(CardPictures, Playing) {
  CardView& card = Level->Add(1, -2, 3);
  CardView& other = Level->Add(2, 2, 0, 0, "K-black", "club");
  card.ShowShowCard(false);
  other.ShowShowCard(false);
  Level->Wait(0.6);
  Level->Play(card.ShowMatchCard(Level->Waste, Level->Combo, 1, 4, Suit::Heart, {}));
  Film("play", 12, 0.08, {0, 0}, {9, 20}, 18);
  // The y of 2.5 is relative to the anchor of the board, which brings the card back to 3.
  Level->Play(card.ShowReverseMatchCard({.PosX = -2, .PosY = 2.5}, Level->Board));
  Film("play-undone", 12, 0.07, {0, 0}, {9, 20}, 18);
}

TEST_F(CardPictures, Refused) {
  CardView& card = Level->Add(1, 0, 0);
  card.ShowShowCard(false);
  Level->Wait(0.6);
  Level->Play(
      card.ShowCardNotPlayable(Level->World.System<TemplateSystem>().Load("cards/UnplayableCardView")));
  Film("refused", 10, 0.045, {0, 0}, {2.2f, 3}, 70);
}

TEST_F(CardPictures, Dealt) {
  for (int i = 0; i < 5; ++i) {
    Level->Add(i + 1, -3 + 1.5f * static_cast<float>(i), 4 - static_cast<float>(i), 5).ShowCardAddedToBoard();
  }
  // The cards are not given time before this, so the strip begins with the very start of the deal.
  Film("dealt", 12, 0.09, {0, 0}, {9, 20}, 18);
}

TEST_F(CardPictures, Drawn) {
  CardView& card = Level->Add(1, -1.2f, -7.5f);
  card.ShowCardAddedToStock(0);
  Film("into-stock", 12, 0.11, {0, 0}, {9, 20}, 18);
  // The film before has let 1.21 seconds pass, so the card is drawn from wherever that left it.
  Level->Play(card.ShowDrawCard(Level->Waste));
  Film("drawn", 10, 0.045, {0, -7}, {5, 4}, 34);
  Level->Play(card.ShowReverseDrawCard(Level->Stock));
  Film("drawn-undone", 10, 0.04, {0, -7}, {5, 4}, 34);
}

TEST_F(CardPictures, Marks) {
  CardView& gold = Level->Add(1, -3, 0);
  gold.Init(&Level->Input, 1, false, 5, 0);
  gold.ShowShowCard(false);
  Level->Add(2, -1, 0).ActivateGrass(true);
  CardView& highlighted = Level->Add(3, 1, 0);
  highlighted.ShowShowCard(false);
  // The cast to a reference throws if the card has another kind of highlight, which fails the test
  // instead of quietly filming nothing.
  dynamic_cast<HighlightableSpriteRenderer&>(*highlighted.GetHighlightable()).Highlight()->SetEnabled(true);
  CardView& lifted = Level->Add(4, 3, 0, 0, "A-black", "club");
  lifted.ShowShowCard(false);
  Film("marks", 8, 0.08, {0, 0}, {8.2f, 3}, 60);
  // Grown after the first film, and photographed without any wait, in a slightly taller box that
  // leaves room for it.
  lifted.Object().SetLocalScale(glm::vec3(1.2f));
  Film("marks-end", 1, 0, {0, 0}, {8.2f, 3.4f}, 120);
}

TEST_F(CardPictures, Sparks) {
  int id = 0;
  // Runs through the four suits, then the two colours without a suit, then neither. The empty
  // braces are optionals without a value.
  for (const auto& [suit, color] :
       std::initializer_list<std::pair<std::optional<Suit>, std::optional<CardColor>>>{{Suit::Club, {}},
                                                                                       {Suit::Heart, {}},
                                                                                       {Suit::Diamond, {}},
                                                                                       {Suit::Spade, {}},
                                                                                       {{}, CardColor::Red},
                                                                                       {{}, CardColor::Black},
                                                                                       {{}, {}}}) {
    // Seven columns from -4.5 to 4.5. Since the id is counted up before the spark starts, the last
    // argument is true for the second column, the heart.
    CardView& card = Level->Add(id + 1, -4.5f + 1.5f * static_cast<float>(id), 0);
    ++id;
    card.ShowSpark(Level->Combo, card.Object().Position() + glm::vec3(0.3f, 5, 0), suit, color, id == 2);
  }
  Film("sparks", 6, 0.17, {0, 2.5f}, {11, 8}, 40);
}
