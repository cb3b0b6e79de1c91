/*
 * Runs the special cards through their animations frame by frame and checks where things are, what
 * is active and which sounds were played. A test makes a view, runs one of its commands, advances
 * the world with Frames and then looks again. Many checks come in pairs, shortly before and
 * shortly after a change, so they pin its moment to a few frames; 60 frames make a second. Objects
 * expected to vanish are held by handles, which turn false once their object is gone.
 */
#include "tests/view/children/Decorations.h"
#include "view/children/BombCardView.h"
#include "view/children/ClearCardView.h"
#include "view/children/CoinEffect.h"
#include "view/children/CoupleCards.h"
#include "view/children/DefreezeCardView.h"
#include "view/children/GoldCardView.h"
#include "view/children/MagicDieCardView.h"
#include "view/children/SeedCardView.h"
#include "view/children/StockModifierCardView.h"
#include "view/children/SuitClearerView.h"
#include "view/children/VaseCardView.h"
#include "view/EffectsRoot.h"
#include "view/helpers/AnimProxy.h"

using namespace Quorvel;
using namespace Quorvel::View;

// Cards that act, and what leaves them on the way.
namespace {
// An empty fixture of its own gives these tests their own suite name, while all the helpers come
// from Decorations.
struct Specials : Decorations {};
}  // namespace

TEST_F(Specials, TheCoupleMeetsAndLeavesAndComesBack) {
  CardView& bearCard = MakeCard(1, {-2, 1, -0.02f}, 20);
  CardView& honeyCard = MakeCard(2, {2, -1, -0.05f}, -15);
  BearCardView& bear = Add<BearCardView>(bearCard);
  HoneyCardView& honey = Add<HoneyCardView>(honeyCard);
  SceneObject &firefly = Node(bear, "bunny"), &lantern = Node(honey, "hat");
  Frames(2);

  // Each half moves its own card and is given the other as its partner, so the two have to run
  // side by side to meet.
  Run(Commands::Parallel(bear.ShowCardMoveToCenter(bearCard, honeyCard.Object()),
                         honey.ShowCardMoveToCenter(honeyCard, bearCard.Object())));
  Frames(30);
  EXPECT_NEAR(bearCard.Object().LocalPosition().x, -0.765f, 1e-3);  // half a card each
  EXPECT_NEAR(bearCard.Object().LocalPosition().z, -0.15f, 1e-3);
  EXPECT_NEAR(honeyCard.Object().LocalPosition().x, 0.765f, 1e-3);
  Frames(222);  // 4.2 seconds
  EXPECT_TRUE(firefly.IsActive() && lantern.IsActive());
  // Both were still active at frame 252; four more frames must cover the moment when they are
  // switched off.
  Frames(4);
  EXPECT_FALSE(firefly.IsActive() || lantern.IsActive());

  Run(Commands::Parallel(bear.ShowCardRemovedFromBoard(bearCard), honey.ShowCardRemovedFromBoard(honeyCard)));
  Frames(50);
  EXPECT_FALSE(bearCard.Object().IsActive() || honeyCard.Object().IsActive());

  Run(Commands::Parallel(bear.ReverseShowCardRemovedFromBoard(bearCard),
                         honey.ReverseShowCardRemovedFromBoard(honeyCard)));
  Frames(64);
  for (const CardView* card : {&bearCard, &honeyCard}) {
    EXPECT_LT(glm::distance(card->Object().LocalPosition(), card->DefaultPosition()), 1e-3);
    EXPECT_LT(glm::distance(card->Object().LocalScale(), glm::vec3(1)), 1e-3);
    // Angles read back between 0 and 360. The bear card's 20 degrees are therefore expected as 360
    // - 20 = 340, the honey card's -15 as plain 15.
    EXPECT_NEAR(card->Object().LocalEulerAngles().z, 360 * (card == &bearCard) - card->DefaultRotation().z,
                0.01)
        << "on its front";
  }
  EXPECT_TRUE(firefly.IsActive() && lantern.IsActive());
}

TEST_F(Specials, WhatLeavesACardOutlivesIt) {
  const glm::vec2 place(1, 2);
  DefreezeCardView& defreeze = MakeOnCard<DefreezeCardView>();
  const Handle<SceneObject> hammer = defreeze.GetHammer();
  BombCardView& bomb = MakeOnCard<BombCardView>();
  bomb.ShowCard();
  // The blast is looked up under the effects root, not under the bomb view, which is why
  // destroying the card does not take it along.
  const Handle<SceneObject> blast = Node(*EffectsRoot(World).GetBelow<Animator>(), "bombCardAnimationGO");
  GoldCardView& gold = MakeOnCard<GoldCardView>();
  const Handle<SceneObject> coins = Node(gold, "coinEffectParticleSystemTransform");
  gold.ShowCard();
  Frames(40);
  EXPECT_TRUE(coins->IsActive());
  // The coins begin as a node of the gold view and would go down with its card, so they must be
  // detached before the loop below.
  gold.DetachParticleSystem();

  // The element type is spelled out because three different pointer types give the compiler
  // nothing common to deduce.
  for (Component* view : std::initializer_list<Component*>{&defreeze, &bomb, &gold}) {
    view->Object().GetAbove<CardView>()->Object().Destroy();
  }
  Frames(2);
  // The handles are dereferenced next, so the test has to stop here if one of them is empty.
  ASSERT_TRUE(hammer && blast && coins);
  EXPECT_FALSE(hammer->IsActive());
  EXPECT_EQ(glm::vec2(hammer->Position()), place);
  EXPECT_TRUE(blast->IsActive() && coins->IsActive());
  Frames(240);
  EXPECT_FALSE(blast || coins);  // nobody else cleans them up
  // Unlike the blast and the coins, the hammer does not end by itself and stays until the effects
  // are cleared.
  EXPECT_TRUE(hammer);
  ClearEffects(World);
  Frames(1);
  EXPECT_FALSE(hammer);
}

TEST_F(Specials, AWandLeavesItsCardBehind) {
  ClearCardView& view = MakeOnCard<ClearCardView>();
  view.ShowWand(false);
  // A third of a second is 20 frames. At frame 5 the body is found under the effects root; at
  // frame 25 the same object must be back below the view, with its tint fully transparent.
  Run(view.CardDisappear(1 / 3.0f));
  Frames(5);
  SceneObject& body = Node(*EffectsRoot(World).GetBelow<SpriteRenderer>(), "clearCardRenderer");
  EXPECT_EQ(body.Get<SpriteRenderer>()->GetSprite()->Name, "cards/wand/empty");
  Frames(20);
  EXPECT_TRUE(body.IsBelow(view.Object()));
  EXPECT_EQ(body.Get<SpriteRenderer>()->Tint().A, 0);
  const CardView& other = MakeCard(2, {3, 1, 0});
  const SceneObject& effect = *view.DissolveCard(other.Object());
  EXPECT_EQ(effect.Position(), glm::vec3(3, 1, 0));
  EXPECT_FALSE(effect.IsActive());
}

TEST_F(Specials, ADieBringsAsManyCardsAsItSays) {
  for (const auto& [roll, count] : {std::pair{MagicDieRollResult::Plus2, 2},
                                    {MagicDieRollResult::Gold, 0},
                                    {MagicDieRollResult::Minus1, 0}}) {
    MagicDieCardView& view = MakeOnCard<MagicDieCardView>();
    view.ShowCard(roll);
    EXPECT_EQ(glm::vec2(view.MagicDieGO()->Position()), glm::vec2(1, 2));
    std::vector<std::pair<int, std::int64_t>> shown;
    const std::int64_t begin = World.FrameCount();
    // Sounds pile up over the rounds, and the count below is meant for this roll alone.
    Audio.Sounds.clear();
    // The callback writes to locals of this round by reference, so the throws must be over before
    // the round ends.
    Run(view.ShowNewCards([&](int index, Handle<Animator> card) {
      EXPECT_TRUE(card);
      shown.emplace_back(index, World.FrameCount() - begin);
      return Commands::EmptyCoroutine();
    }));
    Frames(30);
    // A wrong count has to end the test here, as shown[1] is read below.
    ASSERT_EQ(static_cast<int>(shown.size()), count);
    const auto isCard = [](const std::string& sound) { return sound.starts_with("AddCard"); };
    EXPECT_EQ(std::ranges::count_if(Audio.Sounds, isCard), count);
    EXPECT_EQ(view.NewCardsGO()->IsActive(), count > 0);
    if (count == 2) EXPECT_NEAR(static_cast<double>(shown[1].second - shown[0].second), 10, 1);
    // Its length is the time that the stock waits.
    Frames(30);
    EXPECT_NEAR(view.MagicDieGO()->Get<Animator>()->CurrentState(1).Length,
                MagicDieCardView::GetTotalAnimationTime(roll), 1e-3);
  }
}

TEST_F(Specials, ADieTakesACardAway) {
  MagicDieCardView& view = MakeOnCard<MagicDieCardView>();
  const CardView& card = MakeCard(2, {3, -6, 0});
  view.ShowCard(MagicDieRollResult::Minus1);
  view.MoveMinusAnimatorToCard(card);
  // One frame is enough to bring the carrier to the card; 242 frames later it must have arrived at
  // the origin.
  Frames(1);
  const SceneObject& carrier = view.MinusAnimProxy()->Object();
  EXPECT_LT(glm::distance(glm::vec2(carrier.Position()), glm::vec2(3, -6)), 1e-3);
  Frames(242);
  EXPECT_LT(glm::distance(glm::vec2(carrier.Position()), glm::vec2(0)), 1e-3);
}

TEST_F(Specials, CoinsPopUpAndVanish) {
  SceneObject& effect = *Instantiate("cards/CoinEffect");
  effect.Get<CoinEffect>()->InitAndPlay(&Host, 25);
  // The effect destroys itself between frames 47 and 50, after which the reference must not be
  // used; the handle can still be asked.
  const Handle<SceneObject> shown = effect;
  EXPECT_EQ(effect.GetBelow<Label>()->Text(), "+25");
  Frames(47);
  EXPECT_TRUE(shown);
  Frames(3);
  EXPECT_FALSE(shown);
}

TEST_F(Specials, AStockModifierThrowsItsCardsOneAfterTheOther) {
  StockModifierCardView& view = Make<StockModifierCardView>();
  StockModifierCardViewContent content;
  content.modifierCount = 3;
  view.UpdateContent(content);
  EXPECT_EQ(view.GetCardsTrigger(), "Plus 3");
  std::vector<std::pair<int, int>> thrown;  // which one in which frame
  int frame = 0;
  Run(view.ShowNewCards([&](int index, Handle<Animator> animator) {
    EXPECT_TRUE(animator);
    thrown.emplace_back(index, frame);
    return Commands::EmptyCoroutine();
  }));
  // The callback reads this same variable, which is set before the frame runs. A throw during Run
  // notes 0, and one in the eleventh frame notes 11.
  for (frame = 1; frame < 40; ++frame) Frames(1);
  EXPECT_EQ(thrown, (std::vector<std::pair<int, int>>{{0, 0}, {1, 11}, {2, 22}}));
  EXPECT_EQ(Audio.Sounds, (std::vector<std::string>{"AddCard 0", "AddCard 1", "AddCard 2"}));
  // A count of 6 has no trigger and yields an empty string.
  content.modifierCount = 6;
  view.UpdateContent(content);
  EXPECT_EQ(view.GetCardsTrigger(), "");
}

TEST_F(Specials, ASuitClearerLosesItsFaceAndShootsInTheRightSuit) {
  SuitClearerView& view = Make<SuitClearerView>();
  // The card is turned over so that the arrow's zero angles prove that it does not take on the
  // card's rotation.
  Card.SetLocalEulerAngles({0, 180, 0});
  SceneObject& target = World.CreateObject("target");
  target.SetPosition({1, 2, 3});
  const SceneObject& arrow = *view.ShootCard(target, Suit::Spade);
  EXPECT_EQ(arrow.Position(), glm::vec3(1, 2, 3));
  EXPECT_EQ(arrow.EulerAngles(), glm::vec3(0));
  EXPECT_EQ(arrow.Name(), "ShootSpades");
  EXPECT_EQ(view.ShowCard({4, 5, 6}, Suit::Heart)->Name(), "ShowHearts");
  Run(view.CardDisappear(1.0f / 3));
  // The shrinking lasts 20 frames. At 12 the face is away from its usual node; at 30 it is looked
  // up in the view and has no size left.
  Frames(12);
  EXPECT_FALSE(Node(view, "SuitClearerView").Find("face"));
  Frames(18);
  EXPECT_EQ(Node(view, "face").LocalScale(), glm::vec3(0));
}

TEST_F(Specials, AVaseCountsItsFlowers) {
  VaseCardView& view = Make<VaseCardView>();
  VaseCardViewContent content;
  content.color = SeedColors::Red;
  content.capacity = 3;
  view.UpdateContent(content);
  // Waits one frame so that label and animator can follow, then reads both with the number of pops
  // so far. That number never drops, so it also shows that taking a flower back makes no pop.
  const auto look = [&] {
    Frames(1);
    return std::tuple(Node(view, "fillText").Get<Label>()->Text(), State(view),
                      std::ranges::count(Audio.Sounds, "SeedVaseFlowerPop 0"));
  };
  EXPECT_EQ(look(), std::tuple("0/3", "VaseCardIdle", 0));
  EXPECT_TRUE(Node(view, "trimRed").IsActive());
  EXPECT_FALSE(Node(view, "trimBlue").IsActive());
  EXPECT_EQ(view.Fill(), 0);
  EXPECT_EQ(look(), std::tuple("0/3", "VaseCardIdle", 0)) << "the flower is still on its way";
  view.UpdateFilledState();
  EXPECT_EQ(look(), std::tuple("1/3", "Collect1", 1));
  EXPECT_EQ(view.Fill(), 1);
  view.UpdateFilledState();
  EXPECT_EQ(look(), std::tuple("2/3", "Collect2", 2));
  // The argument is the index that Fill returned for the flower being taken back, and equally the
  // number that remains: 1 leads to 1/3, 0 to the idle state.
  view.ReverseFill(1);
  EXPECT_EQ(look(), std::tuple("1/3", "Collect1", 2));
  view.ReverseFill(0);
  EXPECT_EQ(look(), std::tuple("0/3", "VaseCardIdle", 2));
  view.ChangeRenderMode(CardViewRenderMode::Back);
  EXPECT_FALSE(Node(view, "vaseAnimator").IsActive());
}

TEST_F(Specials, AFullVaseLeavesItsBurstBehind) {
  VaseCardView& view = Make<VaseCardView>();
  view.UpdateContent(VaseCardViewContent());
  SceneObject& anchor = World.CreateObject("anchor");
  Run(view.Complete(anchor));
  Frames(152);
  // The burst appears under the anchor between frames 152 and 158 and has removed itself again by
  // frame 224.
  EXPECT_EQ(anchor.ChildCount(), 0u);
  Frames(6);
  EXPECT_EQ(anchor.ChildCount(), 1u);
  Frames(66);
  EXPECT_EQ(anchor.ChildCount(), 0u);
  EXPECT_EQ(std::ranges::count(Audio.Sounds, "SeedVaseHopsOut 0"), 1);
  EXPECT_EQ(std::ranges::count(Audio.Sounds, "SeedVaseBurst 0"), 1);
}

TEST_F(Specials, SeedCardsBeginTheirClipLaterWithFewerSeeds) {
  for (const int count : {1, 3, 5}) {
    SeedCardView& view = Make<SeedCardView>();
    SeedCardViewContent content;
    content.count = count;
    view.UpdateContent(content);
    EXPECT_EQ(view.Object().GetBelow<ParticleSystem>(true)->Bursts.front().Cycles, count);
    CommandDelegate show = view.ShowSeeds();
    double time = 0;
    // The command is stepped by hand. It returns false while it has more to do, and the first step
    // of zero seconds just starts the clip.
    EXPECT_FALSE(show(time));
    // Every missing seed skips 25 of the clip's 181 frames: one seed starts at 100 / 181, three at
    // 50 / 181, five at 0.
    EXPECT_NEAR(view.Object().GetBelow<Animator>()->CurrentState(0).NormalizedTime, (5 - count) * 25 / 181.0,
                1e-6);
    time = 10;
    EXPECT_TRUE(show(time));
    // The command takes what it needs out of time and leaves the rest. One seed uses 81 frames, or
    // 1.35 seconds, and five use all 181; skipped and played frames add up to 181 for each count.
    EXPECT_NEAR(10 - time, (count * 25 + 56) / 60.0, 1e-6);
  }
}
