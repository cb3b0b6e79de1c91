/*
 * Tests a single card view: its taps, its animation queues, its two sides, what it tells its
 * children, and its flights to and from board, waste and stock. Most tests start an animation, let
 * part of its time pass, check the state in the middle, and then check the resting place. While
 * the main queue works, taps are dropped, and several tests use that to see whether a card is
 * busy. The static skip flag and the run-to-end event cut animations short from outside, and the
 * card must then stand as if they had finished.
 */
#include <gtest/gtest.h>

#include "commands/Curves.h"
#include "engine/render/Camera.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/PackedFolder.h"
#include "tests/view/LevelScene.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

struct Cards : testing::Test, LevelScene {
  Cards() : LevelScene(EngineOptions{.Assets = "assets", .Packed = PackedFolder}) {}
  // Calls the handler directly, so a tap arrives even while the collider is off.
  static void Tap(CardView& card) { card.OnPointerDown({}); }
  // Gives the visible side and the turn in whole degrees, such as "front 180". The side is read
  // from the back renderer and the angle from the object, so a mismatch between the two shows up.
  static std::string Side(const CardView& card) {
    return fmt::format("{} {:.0f}", card.BackRenderer()->Enabled() ? "back" : "front",
                       card.Object().LocalEulerAngles().y);
  }
  // Throws when no part has the name, so a renamed part fails the test instead of leading to a
  // null.
  static SceneObject& Part(const CardView& card, const char* name) {
    for (const auto& part : card.Object().AllBelow<SpriteRenderer>(true)) {
      if (part->Object().Name() == name) return part->Object();
    }
    throw std::runtime_error(name);
  }
  // Empties the list as it reads, so each check sees the taps since the last one.
  std::vector<int> Taken() { return std::exchange(Input.Taps, {}); }
  TemplateRef Load(const char* path) { return World.System<TemplateSystem>().Load(path); }
};
using Ids = std::vector<int>;

// Hears what its card tells it.
struct ListenerContent : ChildCardViewContent {};
// Writes down what it is told as one string, so a test can check the order of the messages and
// that none came twice.
class Listener : public ChildCardView<ListenerContent>,
                 public ICardViewHolderStatChange,
                 public IOneSidedCardRendererChange,
                 public IDimmable {
  COMPONENT_BODY(Listener)
 public:
  void SetAlpha(float alpha) override { Heard += fmt::format("alpha {} ", alpha); }
  void ChangeRenderMode(CardViewRenderMode mode) override {
    Heard += mode == CardViewRenderMode::Front ? "F " : "B ";
  }
  void UpdateContent(const ListenerContent&) override {}
  void OnCardViewHolderStatChanged(CardViewHolderStat stat) override {
    Heard += fmt::format("at {} ", static_cast<int>(stat));
  }
  void OneSidedCardRendererChange(CardViewRenderMode mode) override {
    Heard += mode == CardViewRenderMode::Front ? "own F " : "own B ";
  }
  void SetDimming(float dimming) override { Dimming = dimming; }
  std::string Heard;
  // A value no card would send, which means that nothing has been heard yet.
  float Dimming = -1;
};

}  // namespace

COMPONENT(Listener, Component)

TEST_F(Cards, ATapWaitsForTheMainQueueAndCutsARefusalShort) {
  CardView& card = Add(1, 0, 0);
  Tap(card);
  EXPECT_EQ(Taken(), Ids{1});
  card.ShowShowCard(false);
  Wait(0.1);
  Tap(card);
  // The tap is dropped, not saved for later: the next check finds a single tap, not two.
  EXPECT_EQ(Taken(), Ids{});
  Wait(1);
  Play(card.ShowCardNotPlayable(Load("cards/UnplayableCardView")));
  Wait(0.1);
  EXPECT_TRUE(card.InputBlocked());
  // A refusal also blocks input, but a tap ends it at once and then counts. The player need not
  // wait for the shake.
  Tap(card);
  EXPECT_EQ(Taken(), Ids{1});
  EXPECT_FALSE(card.InputBlocked());
  EXPECT_EQ(card.Object().Parent(), &Table);  // the shake gave it back
  EXPECT_NEAR(card.Object().LocalPosition().x, 0, 1e-4);
}

// Other cards may shift it while it still shakes its head.
TEST_F(Cards, ARefusedCardIsMovedFromItsPlace) {
  CardView& card = Add(1, 1, 1);
  const glm::vec3 target(2, 3, 0);
  for (const bool isAtOnce : {true, false}) {
    Play(card.ShowCardNotPlayable(Load("cards/UnplayableCardView")));
    Wait(0.1);
    // While it shakes, the card hangs below another object. A new place given now must still hold
    // once it returns to the table.
    EXPECT_NE(card.Object().Parent(), &Table);
    isAtOnce ? card.InitPositionAndRotation(target, glm::vec3(0)) : card.ShowMovingCard(-target, 0);
    Wait(0.6);
    EXPECT_NEAR(glm::distance(card.Object().Position(), isAtOnce ? target : -target), 0, 1e-4) << isAtOnce;
  }
}

TEST_F(Cards, TurnUpAndDownAgainAndKeepTheirLean) {
  CardView& card = Add(1, 1, 2, 15);
  card.ShowShowCard(false);
  Wait(0.1);
  EXPECT_GT(card.Object().LocalPosition().y, 2.1f);  // it hops
  // At 0.1 seconds the card is already in the air but has not passed the edge, so the back is
  // still visible.
  EXPECT_TRUE(card.BackRenderer()->Enabled());
  Wait(1);
  EXPECT_EQ(Side(card), "front 180");
  EXPECT_NEAR(card.Object().LocalPosition().y, 2, 1e-4);
  EXPECT_NEAR(card.Object().LocalEulerAngles().z, 345, 0.01);  // seen from the other side
  Play(card.ShowReverseShowCard(false));
  Wait(1);
  // Compares the side alone, because an angle just below a full turn would be printed as 360 and
  // not as 0.
  EXPECT_EQ(Side(card).substr(0, 4), "back");
  EXPECT_NEAR(card.Object().Right().x, std::cos(glm::radians(15.f)), 1e-4);
  // Two turns asked for at once follow each other.
  card.ShowShowCard(false);
  // Each call asks for the open side, so three in a row must not flip the card back.
  card.ShowShowCard(true);
  card.ShowShowCard(false);
  card.FinishQueuesIfNeeded();
  EXPECT_EQ(Side(card), "front 180");
}

TEST_F(Cards, QueuesFinishEvenRightAfterACommandCame) {
  CardView& card = Add(1, 0, 0);
  // Lets the new card come to rest. A command then has to wake it at once, because the event below
  // is raised before another frame runs and would otherwise miss it.
  Wait(0.1);
  ASSERT_FALSE(card.IsUpdating());
  card.DoCommand(Commands::MoveTo(card.Object(), {3, 0, 0}, 5));
  EXPECT_TRUE(card.IsUpdating());
  RunToEndHandler().Raise();
  // The move was meant to take 5 seconds, so standing at 3 now means it was completed and not
  // merely stopped.
  EXPECT_FLOAT_EQ(card.Object().LocalPosition().x, 3);
  EXPECT_FALSE(card.InputBlocked());
}

TEST_F(Cards, ABrokenAnimationIsDroppedAndTheCardGoesOn) {
  CardView& card = Add(1, 0, 0);
  Complaints heard;
  card.DoCommand(Commands::Do([] { throw std::runtime_error("broken"); }));
  card.ShowShowCard(false);
  Wait(0.1);
  EXPECT_EQ(heard.TakeAll(), (std::vector<std::string>{"card animation: broken"}));
  // A turn would still block taps at 0.1 seconds, as the first test shows. Free input therefore
  // means that the turn queued behind the broken command was dropped with it.
  EXPECT_FALSE(card.InputBlocked());
  card.ShowShowCard(false);
  Wait(1);
  EXPECT_EQ(Side(card), "front 180");
  EXPECT_FALSE(card.IsUpdating());
}

TEST_F(Cards, ACommandHandedBackBlocksTapsOnlyWhileItRuns) {
  CardView& card = Add(1, 0, 0);
  // With `true` the sequence is returned instead of being queued, so the caller drives it, and the
  // card is blocked from its first call until it reports its end.
  const CommandDelegate command = card.DoSequence({Commands::WaitForSeconds(1)}, true);
  EXPECT_FALSE(card.InputBlocked());
  double time = 0.5;
  EXPECT_FALSE(command(time));
  EXPECT_TRUE(card.InputBlocked());
  // The assignment hands over the variable itself with a new value. Together with the 0.5 from
  // before, 0.6 exceeds the second that the command waits.
  EXPECT_TRUE(command(time = 0.6));
  EXPECT_FALSE(card.InputBlocked());
  // With nothing to do, the command is finished at the first call, and none of this has touched
  // the main queue.
  EXPECT_TRUE(card.DoParallel({})(time));
  EXPECT_FALSE(card.MainQueue()->HasWork());
}

TEST_F(Cards, OneSidedCardsKeepTheirFrontAndTellTheirChildren) {
  CardView& card = Add(1, 0, 0);
  card.Init(&Input, 1, true, 0, 0);
  const TemplateRef blueprint = std::make_shared<Template>(
      "test",
      TemplateNode{.Name = "listener", .Components = {{&Listener::StaticClass(), Json::MakeObject()}}});
  Listener& child = *card.GetOrAddChildView<Listener>(blueprint);
  // The second request returns the existing child and does not create another.
  EXPECT_EQ(&child, card.GetOrAddChildView<Listener>(blueprint));
  // Forgets what the child heard while it was created.
  child.Heard.clear();
  card.ActivateContent(CardViewRenderMode::Back);
  // The back was asked for, but a one-sided card keeps its front. The child hears both: the side
  // requested, and the side really rendered.
  EXPECT_EQ(std::exchange(child.Heard, {}), "own B F ");
  EXPECT_EQ(Side(card), "front 180");
  // Just one message is expected from these three calls, as setting a state the card already has
  // is not passed on.
  card.SetCardViewHolderStat(CardViewHolderStat::None);
  card.SetCardViewHolderStat(CardViewHolderStat::Waste);
  card.SetCardViewHolderStat(CardViewHolderStat::Waste);
  card.AlphaRef().SetValue(0.5f);
  EXPECT_EQ(child.Heard, "at 1 alpha 0.5 ");
  card.RemoveChildView<Listener>();
  EXPECT_FALSE(card.HasChildView<Listener>());
}

TEST_F(Cards, UnplayableCardsDarkenInHalfASecond) {
  CardView& card = Add(1, 0, 0);
  Listener& child = *card.GetOrAddChildView<Listener>(std::make_shared<Template>(
      "test",
      TemplateNode{.Name = "listener", .Components = {{&Listener::StaticClass(), Json::MakeObject()}}}));
  const auto darkness = [&] { return Part(card, "dimmingEffect").Get<SpriteRenderer>()->Tint().A; };
  card.SetPlayable();  // not known yet: nothing to do
  Wait(0.1);
  EXPECT_EQ(child.Dimming, -1);
  card.ShowPlayability(false);
  Wait(0.25);
  // Halfway through the half second the darkness is half of its final 37/255, about 0.073.
  EXPECT_NEAR(darkness(), 37.f / 255 / 2, 0.01);
  Wait(0.3);
  EXPECT_FLOAT_EQ(darkness(), 37.f / 255);
  // Children get the same darkness as the card, so that they do not stand out against it.
  EXPECT_FLOAT_EQ(child.Dimming, 37.f / 255);
  // This time playability is known, so the same call that did nothing above now brightens the card
  // again.
  card.SetPlayable();
  Wait(0.6);
  EXPECT_EQ(darkness(), 0);
}

TEST_F(Cards, AGrownCardCastsItsShadowFurtherDown) {
  CardView& card = Add(1, 0, 0);
  Wait(0.1);
  SceneObject& shadow = Part(card, "shadow");
  EXPECT_NEAR(shadow.Position().y, -0.1, 1e-4);
  card.Object().SetLocalScale(glm::vec3(1.25f));
  // The shadow follows the scale in a frame update, so a frame has to pass first.
  Wait(0.02);
  // The scale itself turns -0.1 into -0.125, and the shadow is moved seven times as far on top of
  // that, to -0.875.
  EXPECT_NEAR(shadow.Position().y, -0.1 * 1.25 * 7, 1e-4);
  EXPECT_NEAR(shadow.Get<SpriteRenderer>()->Tint().A, 0.421875, 1e-4);
}

// A play spins the card to the waste; its undo brings it back as it lay.
TEST_F(Cards, APlayAndItsUndoMeetTheWasteAndTheBoard) {
  for (const float lean : {0.f, 15.f, -15.f}) {
    CardView& card = Add(1, 2, 3, lean);
    card.ShowShowCard(false);
    Wait(1);
    const glm::quat before = card.Object().LocalRotation();
    Play(card.ShowMatchCard(Waste, Combo, 1, 4, Suit::Heart, {}));
    EXPECT_EQ(Waste.Coming, Ids{1});
    // The collider is off from the start of the play until its undo has finished, so the flying
    // card is no obstacle for taps on others.
    EXPECT_FALSE(card.Box2D()->Enabled());
    Wait(0.05);
    Tap(card);
    EXPECT_EQ(Taken(), Ids{});
    Wait(1.5);
    EXPECT_EQ(std::exchange(Waste.Landed, {}), Ids{1});
    EXPECT_NEAR(glm::distance(card.Object().LocalPosition(), Waste.GetCardPosition()), 0, 1e-3);
    EXPECT_NEAR(card.Object().LocalScale().x, 1, 1e-4);
    // Height 2.5 plus the 0.5 of the anchor gives 3, and drawing order 3 gives z = -0.03.
    Play(card.ShowReverseMatchCard({.PosX = 2, .PosY = 2.5, .DrawingOrder = 3, .Rotation = lean}, Board));
    Wait(1.5);
    EXPECT_NEAR(glm::distance(card.Object().LocalPosition(), glm::vec3(2, 3, -0.03f)), 0, 1e-3);
    // A quaternion and its negative describe the same rotation, so the sign of the product does
    // not matter.
    EXPECT_NEAR(std::abs(glm::dot(card.Object().LocalRotation(), before)), 1, 1e-4) << lean;
    EXPECT_TRUE(card.Box2D()->Enabled());
    Board.Reset();
  }
}

TEST_F(Cards, ADrawnCardLandsFaceUpAndGoesBack) {
  CardView& card = Add(1, -1.2f, -7.5f);
  Play(card.ShowDrawCard(Waste));
  Wait(1);
  EXPECT_EQ(Side(card), "front 180");
  EXPECT_EQ(Waste.Landed, Ids{1});
  Play(card.ShowReverseDrawCard(Stock));
  Wait(1);
  // The waste turned it up, so the way back has to cover it again.
  EXPECT_EQ(Side(card), "back 0");
}

TEST_F(Cards, AConnectedPlayLetsTheNextOneGoAfterMostOfItsFlight) {
  CardView& card = Add(1, 0, 0);
  Wait(0.1);
  double time = 0.01;
  CommandDelegate alone = card.ShowMatchCard(Waste, Combo, 1, 4, {}, {});
  // An unconnected play is done for its caller at the first call, and the flight goes on without
  // holding up what follows.
  EXPECT_TRUE(alone(time));
  CommandDelegate connected = card.ShowMatchCard(Waste, Combo, 1, 4, {}, {}, 2);
  double waited = 0;
  // `time` is set anew for each call, because a command may change the value it is given. The sum
  // counts the calls that still had to wait.
  for (time = 0.01; !connected(time); time = 0.01) waited += 0.01;
  const float flight = Commands::GetDurationForPhysicsThrow(0, -7.5f, 1.5f, 85).Total;
  // The next play may start after 70 percent of the flight from y = 0 to the waste at -7.5.
  EXPECT_NEAR(waited, flight * 0.7, 0.02);
}

TEST_F(Cards, ASparkOutlivesItsCard) {
  CardView& card = Add(1, 0, 0);
  // The spark is the parent of the glow. A handle is needed because the spark is destroyed at the
  // end of this test.
  const Handle<SceneObject> spark = Part(card, "glow").Parent();
  const glm::vec3 rest = spark->LocalPosition();
  // Without a target there is nowhere to fly, so the spark stays hidden.
  card.ShowSpark(Combo, {}, {}, {}, false);
  EXPECT_FALSE(spark->IsActive());
  card.ShowSpark(Combo, glm::vec3(1, 8, 0), Suit::Heart, CardColor::Black, false);
  Wait(0.8);
  EXPECT_NEAR(spark->Position().y, 8, 0.01);
  Wait(0.4);
  EXPECT_FALSE(spark->IsActive());
  // Back at its resting place below the card, so it can be used for the next flight.
  EXPECT_EQ(spark->LocalPosition(), rest);
  card.ShowSpark(Combo, glm::vec3(1, 8, 0), {}, {}, false);
  // Destroys the card in the middle of the flight. The spark must finish on its own and then
  // disappear, as no card is left to take it back.
  Board.Reset();
  Wait(0.5);
  EXPECT_TRUE(spark);
  Wait(1);
  EXPECT_FALSE(spark);
}

TEST_F(Cards, DealtCardsEndAtTheirPlaces) {
  CardView& card = Add(1, 2, 3, -20);
  card.Object().SetActive(false);
  card.ShowCardAddedToBoard();
  EXPECT_TRUE(card.Object().IsActive());
  // It is moved below the board within the call itself, before a frame could show it at its final
  // place.
  EXPECT_FLOAT_EQ(card.Object().LocalPosition().y, -10);
  Wait(1.1);
  EXPECT_NEAR(glm::distance(card.Object().LocalPosition(), card.DefaultPosition()), 0, 1e-4);
  // The lean of -20 reads as 340, since angles are reported from 0 to 360.
  EXPECT_NEAR(card.Object().LocalEulerAngles().z, 340, 0.01);
  EXPECT_NEAR(card.Object().LocalScale().x, 1, 1e-4);
}

TEST_F(Cards, ACardOnItsWayToTheStockLandsWhereThePileHasItByThen) {
  CardView& card = Add(1, -1.2f, -7.5f);
  World.CreateObject("camera").Add<Camera>().SetSize(20);  // in a tall window it comes from far below
  card.ShowCardAddedToStock(0);
  Wait(0.3);
  const glm::vec3 shifted(-1.6f, -7.5f, -0.03f);
  // The pile moves up while the card is in flight. The landing has to use this new place, not the
  // one known at the start.
  card.InitPositionAndRotation(shifted, glm::vec3(0));
  Wait(2);
  EXPECT_FALSE(card.IsUpdating());
  EXPECT_NEAR(glm::distance(card.Object().LocalPosition(), shifted), 0, 1e-4);
}

TEST_F(Cards, ASkippedComboFlightLeavesNothingBehind) {
  CardView& card = Add(1, -1.2f, -7.5f);
  CardView& other = Add(2, -1.5f, -7.5f);
  BoardLayout::SkipStreakRewardsAnimation = false;
  const float shift = card.ShowCardAddedFromCombo({card, other}, {2, 4}, 30, 1, glm::vec3(1.4f), 0, 1);
  EXPECT_NEAR(shift, 0.58 * 2 / 3, 1e-4);
  Wait(0.2);
  const auto layer = [](CardView& view) { return view.Object().Get<SortingGroup>()->Sorting().SortingLayer; };
  // In flight the cards are lifted to the top layer, which has to be undone however the flight
  // ends.
  EXPECT_EQ(layer(other), "Top");
  EXPECT_TRUE(card.InputBlocked());
  // The flag is up for just 0.05 seconds. That must be enough to place the cards, restore their
  // layers and free their input, and lowering it again keeps the next flight from being skipped.
  BoardLayout::SkipStreakRewardsAnimation = true;
  Wait(0.05);
  BoardLayout::SkipStreakRewardsAnimation = false;
  EXPECT_NEAR(glm::distance(card.Object().LocalPosition(), card.DefaultPosition()), 0, 1e-3);
  // Joined into one string to check both cards at once.
  EXPECT_EQ(layer(other) + layer(card), "DefaultDefault");
  EXPECT_FALSE(card.InputBlocked());
  Tap(card);
  EXPECT_EQ(Taken(), Ids{1});
  // Without a skip it takes its second.
  card.ShowCardAddedFromCombo({card, other}, {2, 4}, 200, 1, glm::vec3(1.4f), 0.1f, 1);
  // Still busy at 0.9 seconds and done by 1.15, so the flight was neither cut nor prolonged by the
  // earlier skip.
  Wait(0.9);
  EXPECT_TRUE(card.IsMainUpdating());
  Wait(0.25);
  EXPECT_FALSE(card.IsMainUpdating());
  EXPECT_NEAR(glm::distance(card.Object().LocalPosition(), card.DefaultPosition()), 0, 1e-3);
  // Whatever turning the flight involved, the card ends without any lean left over.
  EXPECT_NEAR(card.Object().Right().x, 1, 1e-4);
}
