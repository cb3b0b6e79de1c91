/*
 * Checks the covers by giving a view its content, starting an effect, stepping frames and then
 * reading nodes, animator states and the sound log. Several tests keep one view through many
 * steps, so a later check depends on what the earlier ones left behind. An effect that takes a
 * cover away is started before the content that disables it. Frame counts are part of the checks,
 * since they fix when an effect must still be running and when it must be over.
 */
#include "model/cards/Card.h"
#include "tests/view/children/Decorations.h"
#include "view/children/FlameCardView.h"
#include "view/children/HiddenCardView.h"
#include "view/children/IceCardView.h"
#include "view/children/RopeCardView.h"
#include "view/children/SeedConstraintCardView.h"
#include "view/children/ShardOnCardView.h"

using namespace Quorvel;
using namespace Quorvel::View;

// What lies over cards and is taken off: curtains, ice, flames, ropes, grass and shards.
namespace {

// Adds nothing but a suite name. The test framework builds a new fixture for each test, so engine,
// card and sound log start afresh.
struct Covers : Decorations {};
using Orientation = HiddenCardView::Orientation;

HiddenCardViewContent Curtain(bool isEnabled) {
  HiddenCardViewContent content;
  content.viewEnabled = isEnabled;
  return content;
}

}  // namespace

TEST_F(Covers, CurtainsHangFromTheEdgeThatIsUp) {
  HiddenCardView& view = MakeOnCard<HiddenCardView>();
  view.UpdateContent(Curtain(true));
  struct Case {
    CardViewRenderMode Mode;
    float Angle;
    Orientation Lies;
    glm::vec3 Position, Angles;
  };
  // The first row names Case so that the element type of the list can be deduced; the other rows
  // may then be bare braces. All rows go through the same view, so each must fully replace the
  // placement of the one before.
  for (const Case& one :
       {Case{CardViewRenderMode::Front, 0, Orientation::Vertical, {0, 1.16f, 0}, {0, 0, 0}},
        {CardViewRenderMode::Front, 90, Orientation::Horizontal, {0.85f, 1.235f, 0}, {0, 180, 0}},
        {CardViewRenderMode::Back, 270, Orientation::Horizontal, {0.85f, 1.235f, 0}, {0, 180, 0}},
        {CardViewRenderMode::Front, 225, Orientation::Diagonal, {-0.015f, -1.16f, 0}, {0, 180, 180}},
        {CardViewRenderMode::Front, 22.5f, Orientation::Diagonal, {0.015f, 1.16f, 0}, {0, 180, 0}}}) {
    // The mode comes before the rotation because the result depends on both: 90 degrees in Front
    // and 270 degrees in Back must end in the same place.
    view.ChangeRenderMode(one.Mode);
    view.SetupRotation(one.Angle, one.Lies);
    EXPECT_EQ(view.Object().LocalPosition(), one.Position) << one.Angle;
    const glm::quat turn = FromEulerAngles(one.Angles);
    // A quaternion and its negative are the same rotation, so the absolute dot product is compared
    // with 1.
    EXPECT_NEAR(std::abs(glm::dot(turn, view.Object().LocalRotation())), 1, 1e-5) << one.Angle;
  }
}

TEST_F(Covers, ATornCurtainIsGoneOnlyWithItsLastLayer) {
  ValueCard owner(ValueCardData{}), heart(ValueCardData{Suit::Heart, Number::N5}), other(ValueCardData{});
  heart.Id = 5;
  HiddenCardView& view = MakeOnCard<HiddenCardView>();
  view.UpdateContent(Curtain(true));

  // Two layers that may be completed in either order: one takes a heart, the other any card.
  LockConstraint layers(&owner, CompletionOrder::Any,
                        {ValueCardDataFilter(Suit::Heart), ValueCardDataFilter()});
  layers.Play(heart);
  EXPECT_EQ(HiddenCardView::GetSplitTrigger(layers), "CurtainSplitRed");
  view.SplitCurtain(layers);
  // One layer is left, so the content stays enabled, and even 45 frames after the tear the curtain
  // must not count as removed.
  view.UpdateContent(Curtain(true));
  Frames(45);
  EXPECT_FALSE(view.IsRemoved());

  layers.Play(other);
  EXPECT_EQ(HiddenCardView::GetSplitTrigger(layers), "CurtainSplitBlackRed");
  view.SplitCurtain(layers);
  view.UpdateContent(Curtain(false));
  // The last tear has to end between frame 38 and frame 42, that is between about 0.63 and 0.7
  // seconds.
  Frames(38);
  EXPECT_FALSE(view.IsRemoved());
  Frames(4);
  EXPECT_TRUE(view.IsRemoved());

  // Who waits for it must not wait forever.
  view.UpdateContent(Curtain(true));
  // Fresh content hangs the curtain again and takes back the removal, which lets the same view be
  // torn once more.
  EXPECT_FALSE(view.IsRemoved());
  view.SplitCurtain(layers);
  view.UpdateContent(Curtain(false));
  // Switching the object off cuts the tear short. No frame is stepped before the check, so the
  // removal has to be reported at once.
  view.Object().SetActive(false);
  EXPECT_TRUE(view.IsRemoved());
  HiddenCardView& madeAnew = MakeOnCard<HiddenCardView>();  // for a card whose curtain fell before
  madeAnew.UpdateContent(Curtain(false));
  EXPECT_TRUE(madeAnew.IsRemoved());
  madeAnew.TriggerRollOut(0);
  Frames(2);
  // The log is not cleared in this test, so the three splits above must have been silent as well
  // as the roll-out of a disabled curtain.
  EXPECT_TRUE(Audio.Sounds.empty());
}

TEST_F(Covers, CurtainsTearInTheColourOfTheCardThatWasPlayed) {
  ValueCard owner(ValueCardData{});
  // Builds a lock from the filters, plays one card of the given suit and returns the trigger name.
  // GetSplitTrigger needs no view, so the names can be checked without a scene object.
  const auto triggerFor = [&](std::vector<ValueCardDataFilter> filters, Suit played) {
    ValueCard card(ValueCardData{played, Number::N5});
    card.Id = 5;
    LockConstraint lock(&owner, CompletionOrder::Sorted, std::move(filters));
    lock.Play(card);
    return HiddenCardView::GetSplitTrigger(lock);
  };
  EXPECT_EQ(triggerFor({ValueCardDataFilter(std::nullopt, std::nullopt, CardColor::Red)}, Suit::Heart),
            "CurtainSplitRed");
  EXPECT_EQ(triggerFor({ValueCardDataFilter(std::nullopt, std::nullopt, CardColor::Black)}, Suit::Club),
            "CurtainSplitBlack");
  EXPECT_EQ(triggerFor({ValueCardDataFilter(Suit::Spade)}, Suit::Spade), "CurtainSplitBlack");
  // With an unfiltered layer and a random-colour one, a single play already gives a Double name,
  // and the card decides its ending: a diamond gives Red, a spade Black.
  ValueCardDataFilter random;
  random.IsRandomColorFilter = true;
  EXPECT_EQ(triggerFor({ValueCardDataFilter(), random}, Suit::Diamond), "CurtainSplitDoubleRed");
  EXPECT_EQ(triggerFor({ValueCardDataFilter(), random}, Suit::Spade), "CurtainSplitDoubleBlack");
}

TEST_F(Covers, ACurtainUnrollsToItsFullSizeHoweverOftenItStarts) {
  HiddenCardView& view = MakeOnCard<HiddenCardView>();
  view.UpdateContent(Curtain(true));
  const SceneObject& cloth = Node(view, "hiddenCardRenderer");
  view.TriggerRollOut(0.1f);
  // The cloth jumps to half its height as soon as the roll-out is triggered, before a frame has
  // passed.
  EXPECT_EQ(cloth.LocalScale(), glm::vec3(1, 0.5f, 0));
  Frames(10);
  // This restarts a roll-out that is ten frames old. If the view took the present height for the
  // full one, the cloth would end too short.
  view.TriggerRollOut(0);
  Frames(70);
  EXPECT_NEAR(cloth.LocalScale().y, 1, 1e-3);
  view.TriggerRollOut(0);
  Frames(5);
  // Switched off after five frames, the roll-out cannot finish by itself, so the cloth must be
  // back at full height without another frame.
  view.Object().SetActive(false);
  view.Object().SetActive(true);
  EXPECT_NEAR(cloth.LocalScale().y, 1, 1e-3);
}

TEST_F(Covers, IceFreezesToItsLevelAndBreaks) {
  IceCardView& view = MakeOnCard<IceCardView>();
  SceneObject& ice = Node(view, "iceAnimator");
  // Sets the level, starts the icing and steps one frame so that the animator has entered its new
  // state before the name is read.
  const auto freeze = [&](int level, bool immediate) {
    IceCardViewContent content;
    content.iceLevel = level;
    content.viewEnabled = true;
    view.UpdateContent(content);
    view.TriggerIcing(immediate);
    Frames(1);
    return ice.Get<Animator>()->CurrentState().Name;
  };
  // Level 3 leaves the animator in Clear, while 1 and 2 each have a state of their own.
  EXPECT_EQ(freeze(3, false), "Clear");
  EXPECT_EQ(freeze(1, true), "IceCard Frost 0");
  // The conversion to vec2 drops z, so width and height alone are compared, here and below.
  EXPECT_EQ(glm::vec2(Node(view, "block").LocalScale()), glm::vec2(1));
  EXPECT_EQ(freeze(2, true), "IceCard Frost");
  EXPECT_EQ(glm::vec2(Node(view, "cap").LocalScale()), glm::vec2(1));
  EXPECT_EQ(Audio.Sounds.size(), 1);  // only the ice that grows is heard
  view.BreakSnow();
  Frames(46);  // then the card is dressed anew
  // Breaking the snow shrinks the cap to nothing and leaves the block whole, so level 2 ice comes
  // off in two steps.
  EXPECT_EQ(glm::vec2(Node(view, "cap").LocalScale()), glm::vec2(0));
  EXPECT_EQ(glm::vec2(Node(view, "block").LocalScale()), glm::vec2(1));
  // Turning the card over switches the animated node off. Once it is back and a frame has passed,
  // the block must still be full size.
  view.ChangeRenderMode(CardViewRenderMode::Back);
  EXPECT_FALSE(ice.IsActive());
  view.ChangeRenderMode(CardViewRenderMode::Front);
  Frames(1);
  EXPECT_EQ(glm::vec2(Node(view, "block").LocalScale()), glm::vec2(1));
  view.BreakIce();
  Frames(46);
  EXPECT_EQ(glm::vec2(Node(view, "block").LocalScale()), glm::vec2(0));
  view.UpdateContent(IceCardViewContent());
  // This icing is not immediate, yet the empty content holds no ice to grow. The count of 1 also
  // shows that neither break added a sound.
  view.TriggerIcing(false);
  EXPECT_EQ(Audio.Sounds.size(), 1) << "a card that turns up without its ice";
}

TEST_F(Covers, FlamesChangeWithTheirLevelNotWithTheirContent) {
  FlameCardView& view = MakeOnCard<FlameCardView>();
  const auto shown = [&] {
    return std::pair(Node(view, "smallFlameRenderer").IsActive(), Node(view, "bigFlameRenderer").IsActive());
  };
  FlameCardViewContent content;
  content.flameLevel = 1;
  // The content stores level 1 but leaves both flames off. The next change of render mode brings
  // up the small one, whereas SetFlameLevel acts at once.
  view.UpdateContent(content);
  EXPECT_EQ(shown(), std::pair(false, false));
  view.ChangeRenderMode(CardViewRenderMode::Back);
  EXPECT_EQ(shown(), std::pair(true, false));
  view.SetFlameLevel(2);
  EXPECT_EQ(shown(), std::pair(false, true));
}

TEST_F(Covers, RopesShowOnTheSideThatIsUpAndAreCutOneByOne) {
  RopeCardView& view = Make<RopeCardView>(CardViewRenderMode::Back);
  RopeCardViewContent content;
  content.viewEnabled = true;
  content.ropeLevel = 2;
  view.UpdateContent(content);
  EXPECT_TRUE(Sprite(view, "backRopeRenderer").Enabled());
  EXPECT_FALSE(Sprite(view, "frontRopeRenderer").Enabled());
  view.SetAlpha(0.5f);
  view.SetDimming(0.25f);
  // Dimming takes its share from each colour, 1 - 0.25 = 0.75, and keeps the alpha set before. The
  // front rope is tinted although it is hidden, so it is right when the card turns.
  EXPECT_EQ(Sprite(view, "frontRopeRenderer").Tint(), (Color{0.75f, 0.75f, 0.75f, 0.5f}));
  view.TriggerRopeEffect();
  Frames(1);
  // The cut at level 2 plays RopeCut1 and the one at level 1 plays RopeCut2, the latter even
  // though the content has already hidden the rope.
  EXPECT_EQ(State(view), "RopeCut1");
  content.ropeLevel = 1;
  content.viewEnabled = false;
  view.UpdateContent(content);
  EXPECT_FALSE(Sprite(view, "backRopeRenderer").Enabled());
  view.TriggerRopeEffect();
  Frames(1);
  EXPECT_EQ(State(view), "RopeCut2");
}

TEST_F(Covers, GrassGrowsOnOpenCardsOnceASeedHasLanded) {
  SeedConstraintCardView& view = Make<SeedConstraintCardView>(CardViewRenderMode::Back);
  SeedConstraintCardViewContent content;
  content.viewEnabled = true;
  view.UpdateContent(content);
  const SceneObject& grass = Node(view, "grassAnimator");
  // Unlocking a card that lies face down keeps the grass hidden; turning it up is enough to show
  // it, with no second call.
  view.Unlock(true);
  EXPECT_FALSE(grass.IsActive());
  view.ChangeRenderMode(CardViewRenderMode::Front);
  EXPECT_TRUE(grass.IsActive());

  Frames(360);  // full grown, nothing moves any more
  // Counts over the whole log, so the numbers add up: 4 after the first growth, 8 after the
  // second, and still 8 after RevertCut.
  const auto pops = [&] { return std::ranges::count(Audio.Sounds, "SeedGrassFlowerPop 0"); };
  EXPECT_EQ(pops(), 4) << "one for each flower";
  // Clears the record of changes made while growing, so that the next 60 frames are judged alone.
  World.TakeChanged();
  Frames(60);
  EXPECT_FALSE(World.HasChanged());

  const auto cut = [&] {
    Run(view.Cut(Card));
    // 138 frames are 2.3 seconds, after which the flower must have shrunk to nothing.
    Frames(138);
    EXPECT_EQ(State(view), "Cut");
    EXPECT_EQ(Node(view, "flowerFront").LocalScale().x, 0);
  };
  cut();
  view.Unlock(true);
  Frames(360);
  EXPECT_EQ(Node(view, "flowerFront").LocalScale().x, 1) << "grown from another seed";
  cut();
  view.RevertCut();
  Frames(1);
  EXPECT_EQ(Node(view, "flowerFront").LocalScale().x, 1) << "grown at once";
  Frames(240);
  EXPECT_EQ(pops(), 8) << "an undo opens none";
}

TEST_F(Covers, ShardsContinueTheirRow) {
  const auto shards = [&](int count) {
    // Each call makes a new row on the card, so the row of two cannot disturb the row of five.
    SceneObject& object = *Instantiate("cards/ShardOnCardView", &Card);
    object.Get<ShardOnCardView>()->Set(count, nullptr);
    std::vector<glm::vec3> places;
    for (const auto& child : object.Children()) {
      // Asks for the child's own flag, so shards that are switched off are left out whatever their
      // parents do.
      if (child->ActiveSelf()) places.push_back(child->LocalPosition());
    }
    return places;
  };
  EXPECT_EQ(shards(2).size(), 2u);
  const std::vector<glm::vec3> row = shards(5);
  ASSERT_EQ(row.size(), 5u);
  // The first step of the row is the measure, so the loop starts at 2 and compares every later
  // step with it. The assertion above keeps these indexes valid.
  for (std::size_t i = 2; i < row.size(); ++i)
    EXPECT_NEAR(glm::distance(row[i] - row[i - 1], row[1] - row[0]), 0, 1e-5);
}
