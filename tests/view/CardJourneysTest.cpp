/*
 * Runs the longer card animations against a whole level scene and checks where the card is at
 * chosen moments and at the end. The journeys are routines: a test starts one with `Play`,
 * advances the clock with `Wait`, and reads positions, parents and flags in between. Helper
 * objects such as a tool, an impostor or a button are built by hand under the names given here.
 * The last test mixes turns, plays and undos at random and compares the outcome with a simple
 * model of two flags.
 */
#include <gtest/gtest.h>

#include "engine/ui/Canvas.h"
#include "tests/view/LevelScene.h"

using namespace Quorvel;
using namespace Quorvel::View;

// Cards that are carried by something else, or appear where it lands.
namespace {

struct Journeys : testing::Test {
  LevelScene Level;
  // Refers into `Level`, so it must stay declared after it.
  Engine& World = Level.World;
  SceneObject& Object(const char* name, SceneObject* parent, const glm::vec3& at = glm::vec3(0)) {
    SceneObject& object = World.CreateObject(name, parent);
    object.SetLocalPosition(at);
    return object;
  }
  // Leaves out z, which expresses drawing order and may differ between two things at the same
  // place.
  static float Distance(const SceneObject& a, const glm::vec3& b) {
    return glm::distance(glm::vec2(a.Position()), glm::vec2(b));
  }
};

// Sets the flag once the inner journey has run to its end. The pointer is kept across frames, so
// the flag must live as long as the routine runs.
Routine Follow(Routine journey, bool* hasEnded) {
  co_yield std::move(journey);
  *hasEnded = true;
}

}  // namespace

TEST_F(Journeys, AToolCarriesAPlayedCardToTheConstraint) {
  CardView& played = Level.Add(1, 1.2f, -7.5f);
  CardView& locked = Level.Add(2, -2, 3);
  played.ShowShowCard(false);
  Level.Wait(1);
  SceneObject& tool = Object("tool", nullptr, {1, -7, 0});
  // The holder sits two levels below the tool, and the card is expected to hang there while it is
  // carried.
  SceneObject& holder = Object("holder", &Object("blade", &tool));
  SceneObject& cut = Object("cut", nullptr, locked.Object().Position());
  SceneObject& face = Object("face", &cut);
  face.Add<SpriteRenderer>();
  tool.SetActive(false);
  bool isUpdated = false, hasEnded = false;
  Level.Play(Follow(
      played.ShowMoveToConstraint(locked, {played, tool, cut}, 0.05f, [&] { isUpdated = true; }), &hasEnded));
  Level.Wait(0.1);
  EXPECT_EQ(played.Object().Parent(), &holder);
  EXPECT_EQ(face.ChildCount(), 1u);  // a copy of the played face, to be split
  // By now 0.7 seconds have passed. The callback is due before 0.75, and the journey itself ends a
  // little later, before 0.81, so the constraint is updated while the animation still runs.
  Level.Wait(0.6);
  EXPECT_FALSE(isUpdated);
  Level.Wait(0.05);
  EXPECT_TRUE(isUpdated);
  EXPECT_FALSE(hasEnded);
  Level.Wait(0.06);
  EXPECT_TRUE(hasEnded);
  EXPECT_NEAR(Distance(played.Object(), locked.Object().Position()), 0, 0.01);
}

TEST_F(Journeys, AnUndoneConstraintGivesTheCardBackToTheWaste) {
  CardView& played = Level.Add(1, 1.2f, -7.5f);
  CardView& locked = Level.Add(2, -2, 3, 10);
  played.Object().SetActive(false);
  bool hasEnded = false;
  // The first part of the routine runs inside `Play`: the card is active at once but still has
  // alpha 0, so it cannot flash up at its old place.
  Level.Play(Follow(played.ShowReverseMoveToConstraint(locked, Level.Waste), &hasEnded));
  EXPECT_TRUE(played.Object().IsActive());
  EXPECT_EQ(played.AlphaRef().Value(), 0);
  Level.Wait(0.7);
  EXPECT_FALSE(hasEnded);
  Level.Wait(0.3);
  EXPECT_TRUE(hasEnded);
  EXPECT_NEAR(Distance(played.Object(), Level.Waste.GetCardPosition()), 0, 1e-3);
  EXPECT_EQ(played.AlphaRef().Value(), 1);
  EXPECT_NEAR(played.Object().LocalScale().x, 1, 1e-4);
}

TEST_F(Journeys, AnImpostorLandsWhereTheRealCardAppears) {
  struct Case {
    float tilt;
    bool skips;
    double after;  // when the real card is there
  };
  // The tilts 30 and 300 lie on both sides of upright, so the impostor must straighten itself in
  // either direction. The third case raises the skip flag during the flight and expects the real
  // card within 0.2 seconds instead of 1.25 after the landing check.
  for (const auto& [tilt, skips, after] :
       {Case{30, false, 0.75 + 0.5}, {300, false, 0.75 + 0.5}, {30, true, 0.2}}) {
    CardView& card = Level.Add(1, -1.2f, -7.5f);
    card.Object().SetActive(false);
    SceneObject& flying = Object("flying", nullptr, {2, 3, -4});
    flying.SetLocalEulerAngles({0, 0, tilt});
    SceneObject& face = Object("face", &flying);
    face.Add<SpriteRenderer>();
    // The impostor is destroyed when the real card appears. From then on only this handle may be
    // asked, not the reference.
    const Handle<SceneObject> alive = flying;
    // The skip flag is static, so it is lowered before each flight and once more after the loop,
    // or a later test would inherit it.
    BoardLayout::SkipStreakRewardsAnimation = false;
    Level.Play(card.ShowCardAddedFromStockModifier(face.Add<Animator>()));
    Level.Wait(0.15);
    BoardLayout::SkipStreakRewardsAnimation = skips;
    if (!skips) {
      // Now at 0.76 seconds: the impostor has arrived upright, but the real card has not yet taken
      // over.
      Level.Wait(0.61);
      EXPECT_NEAR(Distance(flying, card.Object().Position()), 0, 0.2) << tilt;
      EXPECT_NEAR(flying.Right().x, 1, 1e-3) << tilt;
      EXPECT_FALSE(card.Object().IsActive());
    }
    Level.Wait(after);
    EXPECT_TRUE(card.Object().IsActive()) << tilt << skips;
    EXPECT_FALSE(alive);
    Level.Board.Reset();
  }
  BoardLayout::SkipStreakRewardsAnimation = false;
}

TEST_F(Journeys, ABoughtWildcardComesFromItsButton) {
  CardView& card = Level.Add(1, 0, 0);
  SceneObject& button = Object("button", nullptr, {4, -9, 0});
  button.Add<CanvasGroup>();
  const Handle<SceneObject> flying = Object("wildcard", &button);
  Level.Play(card.ShowWildcardAddedToWaste(Level.Waste, flying, button, button.Position()));
  // The waste hears of the card as soon as the journey starts, and of its landing only at the end.
  EXPECT_EQ(Level.Waste.Coming, std::vector{1});
  Level.Wait(0.2);
  // The button shrinks to nothing as its wildcard leaves, yet its place and alpha must be restored
  // for the next purchase.
  EXPECT_NEAR(button.LocalScale().x, 0, 1e-4);
  Level.Wait(0.6);
  EXPECT_EQ(Level.Waste.Landed, std::vector{1});
  EXPECT_FALSE(flying);
  EXPECT_NEAR(Distance(button, {4, -9, 0}), 0, 1e-3);
  EXPECT_EQ(button.Get<CanvasGroup>()->Alpha(), 1);
}

// Plays come at any moment, also while the card still turns; undo first finishes what runs.
TEST_F(Journeys, CardsEndWhereTheyBelongWhateverTheHurry) {
  // A fixed seed makes a failing round repeat, and `story` lists the steps that led to it.
  Random random(7);
  for (int round = 0; round < 200; ++round) {
    const float lean = random.Range(-30, 30);
    CardView& card = Level.Add(1, 2, 3, lean);
    bool isUp = false, isPlayed = false;
    std::string story = fmt::format("lean {}", lean);
    for (int step = 0; step < 12; ++step) {
      // A covered card can only be turned up. An open one is played or turned down by the toss of
      // a coin, and a played one can only be taken back, so undos come in reverse order.
      if (!isUp) {
        card.ShowShowCard(false);
        isUp = true;
        story += " up";
      } else if (!isPlayed && random.Next(2) == 0) {
        Level.Play(card.ShowMatchCard(Level.Waste, Level.Combo, 0, 4, Suit::Heart, {}));
        isPlayed = true;
        story += " play";
      } else {
        // Ends the running animations first, so the undo starts from a finished state and not from
        // halfway.
        RunToEndHandler().Raise();
        // The anchor of the board adds 0.5 to y, so 2.5 leads back to the starting height of 3.
        Level.Play(isPlayed ? card.ShowReverseMatchCard({2, 2.5, 0, lean}, Level.Board)
                            : card.ShowReverseShowCard(false));
        // The assignment after this line goes through the conditional to the flag of the step just
        // undone: `isPlayed` if the card was played, otherwise `isUp`.
        story += isPlayed ? " unplay" : " down";
        (isPlayed ? isPlayed : isUp) = false;
      }
      for (int frames = random.Next(30); frames > 0; --frames) World.Step(random.Next(1, 60) / 1000.0);
    }
    Level.Wait(3);
    const SceneObject& object = card.Object();
    const glm::vec3 place = isPlayed ? Level.Waste.GetCardPosition() : glm::vec3(2, 3, 0);
    ASSERT_NEAR(Distance(object, place), 0, 1e-3) << story;
    ASSERT_EQ(card.BackRenderer()->Enabled(), !isUp) << story;
    ASSERT_NEAR(std::abs(object.TransformVector({0, 0, 1}).z - (isUp ? -1 : 1)), 0, 1e-3) << story;
    // An open card is mirrored, hence the minus. With a lean of 30 it gives about -0.87 on the
    // board, and -1 in the waste, where cards lie straight.
    ASSERT_NEAR(object.Right().x, (isUp ? -1 : 1) * (isPlayed ? 1 : std::cos(glm::radians(lean))), 1e-3)
        << story;
    ASSERT_NEAR(object.LocalScale().x, 1, 1e-4) << story;
    ASSERT_EQ(object.Get<SortingGroup>()->Sorting().SortingLayer, "Default") << story;
    ASSERT_FALSE(card.InputBlocked()) << story;
    Level.Board.Reset();
  }
}
