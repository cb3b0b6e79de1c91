/*
 * Checks the cards with special faces: how they react to content, to turning over and to moving
 * between board and waste, and how their animations end. Content may come in partial records, so
 * several tests send a second one and check that the view keeps what the first had set. Animations
 * are started through Run or a trigger and followed by stepping frames. The closing checks look
 * for leftovers, such as a size that has drifted, a card out of place or an effect that is still
 * there.
 */
#include "tests/view/children/Decorations.h"
#include "view/AssetProvider.h"
#include "view/children/CardDeckView.h"
#include "view/children/SwapCardView.h"
#include "view/children/UnplayableCardView.h"
#include "view/children/UpDownCardView.h"
#include "view/children/VaseCardView.h"
#include "view/children/WildCardBoardView.h"
#include "view/children/WildcardView.h"

using namespace Quorvel;
using namespace Quorvel::View;

// Cards that are played like any other, but look their own way.
namespace {
struct Faces : Decorations {};
}  // namespace

TEST_F(Faces, UpDownCardsMoveOnlyWhileTheyCanChange) {
  UpDownCardView& view = Make<UpDownCardView>();
  UpDownCardViewContent content;
  content.valueChangeType = UpDownCardView::ValueChangeType::Down;
  content.scaleFactor = glm::vec3(-0.15f);
  content.iceLevel = 0;
  content.hasUncompleteConstraint = false;
  view.UpdateContent(content);
  // The extra frame lets the animator enter the state that the action asked for before its name is
  // read.
  const auto stateAfter = [&](auto act) {
    act();
    Frames(1);
    return State(view);
  };
  EXPECT_EQ(stateAfter([&] { view.OnCardViewHolderStatChanged(CardViewHolderStat::Board); }), "Idle");
  EXPECT_EQ(stateAfter([&] { view.EnableValueChangeAnimation(); }), "ValueChange");

  UpDownCardViewContent iced;
  iced.iceLevel = 1;
  // The new record names a level and no direction, and the state still tells of Down. From here on
  // the ice must hold back both the idle and the value change animation.
  EXPECT_EQ(stateAfter([&] { view.UpdateContent(iced); }), "StopDown");
  // A record that tells only of the constraint changes nothing else: the ice stays, and so does the
  // narrower 10.
  UpDownCardViewContent constraintOnly;
  constraintOnly.hasUncompleteConstraint = false;
  view.UpdateContent(constraintOnly);
  EXPECT_EQ(stateAfter([&] { view.EnableIdleAnimation(); }), "StopDown");
  EXPECT_EQ(stateAfter([&] { view.EnableValueChangeAnimation(); }), "StopDown");
  // The full width is 0.86, so the narrowed number has to stay at 0.71.
  EXPECT_FLOAT_EQ(Node(view, "bigNumberText").LocalScale().x, 0.86f - 0.15f);

  view.OnCardViewHolderStatChanged(CardViewHolderStat::Waste);
  // On the waste the alternate number takes over, and the big number goes together with both
  // arrows.
  EXPECT_TRUE(Sprite(view, "bigNumberAlternateText").Enabled());
  for (const char* hidden : {"bigNumberText", "upDownCardRenderer", "upDownCardValueChangeRenderer"}) {
    EXPECT_FALSE(Sprite(view, hidden).Enabled()) << hidden;
  }
}

TEST_F(Faces, AnArrowCardGetsItsNewNumberInTheMiddleOfTheChange) {
  const auto assets = World.System<TemplateSystem>().LoadData<AssetProvider>("AssetProvider");
  CardView& card = *Instantiate("cards/Card")->Get<CardView>();
  assets->UpdateDownCardAssets(card, {Suit::Heart, Number::N7}, false);
  UpDownCardView& view = *card.GetChildView<UpDownCardView>();
  // An empty record must leave the 7 standing, which the check below confirms.
  view.UpdateContent(UpDownCardViewContent());
  const auto number = [&] { return Sprite(view, "bigNumberText").GetSprite()->Name; };
  EXPECT_EQ(number(), "cards/rank-7-white");
  Run(view.Animate(assets, card, {Suit::Heart, Number::N8}, false, false));
  // The number may not change by frame 20 but must have changed by frame 22, a little over a third
  // of a second into the animation.
  Frames(20);
  EXPECT_EQ(number(), "cards/rank-7-white");
  EXPECT_EQ(State(view), "ValueChange");
  Frames(2);
  EXPECT_EQ(number(), "cards/rank-8-white");
  // With the last argument true the number is there at once, without a frame in between.
  Run(view.Animate(assets, card, {Suit::Heart, Number::N7}, false, true));
  EXPECT_EQ(number(), "cards/rank-7-white");
}

TEST_F(Faces, CardsMayBeDressedWhileTheySleep) {
  // The parent is switched off first, so both views are made and given their content while
  // inactive and have to show it once they wake.
  Card.SetActive(false);
  UpDownCardView& arrow = Make<UpDownCardView>();
  UpDownCardViewContent ten;
  ten.scaleFactor = glm::vec3(-0.15f);
  arrow.UpdateContent(ten);
  VaseCardView& vase = Make<VaseCardView>();
  VaseCardViewContent two;
  two.capacity = 3;
  two.filled = 2;
  vase.UpdateContent(two);
  Card.SetActive(true);
  Frames(30);
  // The same content comes a second time. The factor must count from the original width and give
  // 0.71 again; taken from the narrowed one it would give 0.56.
  arrow.UpdateContent(ten);
  EXPECT_FLOAT_EQ(Node(arrow, "bigNumberText").LocalScale().x, 0.86f - 0.15f);
  EXPECT_TRUE(Sprite(arrow, "upDownCardValueChangeRenderer").Enabled());
  // The state follows the number filled, 2 of 3.
  EXPECT_EQ(State(vase), "Collect2");
}

TEST_F(Faces, TwoSwapsBringACardBack) {
  SwapCardView& view = Make<SwapCardView>();
  view.UpdateContent(SwapCardViewContent());
  SceneObject& shadow = World.CreateObject("shadow");
  const auto look = [&] {
    // Rounding removes the small error that turning leaves in the angle, so the whole look can be
    // compared exactly.
    const float angle = std::round(view.Object().LocalEulerAngles().z);
    return std::tuple(angle, Sprite(view, "swapCover1").Tint().A, Sprite(view, "swapCover2").Tint().A);
  };
  EXPECT_EQ(look(), std::tuple(0.f, 1.f, 0.f));
  Run(view.SwapRotation(shadow));
  Frames(60);
  EXPECT_EQ(look(), std::tuple(180.f, 0.f, 1.f));
  EXPECT_NEAR(shadow.LocalEulerAngles().z, 180, 0.01);
  EXPECT_NEAR(view.Object().LocalScale().x, 1, 1e-5);
  Run(view.SwapRotation(shadow));
  Frames(60);
  // Two half turns may read as 0 or as 360 degrees, and the remainder accepts both.
  EXPECT_EQ(std::fmod(std::get<0>(look()), 360.f), 0);
  EXPECT_EQ(std::get<1>(look()), 1);

  SwapCardViewContent second;  // a card that is made with its second value shows that one upright
  second.useFirstSide = false;
  view.UpdateContent(second);
  EXPECT_EQ(look(), std::tuple(180.f, 0.f, 1.f));
}

TEST_F(Faces, AFaceDownWildcardDoesNotShine) {
  WildcardView& view = Make<WildcardView>(CardViewRenderMode::Back);
  WildcardViewContent content;
  content.hasParticleAnimation = true;
  view.UpdateContent(content);
  // The flag is stored while the card lies face down and takes effect when it turns up, with no
  // new content.
  EXPECT_FALSE(Node(view, "wildcardIdleAnimator").IsActive());
  view.ChangeRenderMode(CardViewRenderMode::Front);
  EXPECT_TRUE(Node(view, "wildcardIdleAnimator").IsActive());
  content.hasParticleAnimation = false;
  view.UpdateContent(content);
  EXPECT_FALSE(Node(view, "wildcardIdleAnimator").IsActive());
}

TEST_F(Faces, AWildcardBurstsInItsOwnColourAndGoes) {
  const TemplateRef blueprint = World.System<TemplateSystem>().Load("cards/WildCardBoardView");
  for (const std::optional<CardColor> color :
       {std::optional<CardColor>(), std::optional(CardColor::Red), std::optional(CardColor::Black)}) {
    Run(WildCardBoardView::ShowAndDestroyMatchEffect(blueprint, Card, color));
    // This finds the burst of the present round, because each round ends by checking that its own
    // burst is gone.
    WildCardBoardView& view = *Card.GetBelow<WildCardBoardView>();
    // The gradients are compared at a single point, 0.3 of the way through.
    const auto middle = [](const Gradient& gradient) { return gradient.Evaluate(0.3f); };
    EXPECT_EQ(middle(Node(view, "burstParticle").Get<ParticleSystem>()->ColorOverLife),
              middle(view.GetGradient(color)));
    // After 66 frames, or 1.1 seconds, the effect must have removed itself from the card.
    Frames(66);
    EXPECT_FALSE(Card.GetBelow<WildCardBoardView>());
  }
}

TEST_F(Faces, APileCountsItsCardsAndTakesTheTaps) {
  CardView& card = MakeCard(1, {1, 2, 0});
  CardDeckView& deck = Add<CardDeckView>(card);
  // The pile takes over the touch area and the highlight: the card's own box goes off and its
  // highlightable is the one of the pile.
  deck.SetCardColliderData(card);
  deck.SetCounterText(4);
  EXPECT_FALSE(card.Box2D()->Enabled());
  EXPECT_EQ(card.GetHighlightable(), deck.GetHighlightable());
  EXPECT_EQ(Node(deck, "cardCounterText").Get<Label>()->Text(), "4");
  // At zero the whole indicator is hidden, so no 0 is shown.
  deck.SetCounterText(0);
  EXPECT_FALSE(Node(deck, "cardCountIndicator").IsActive());
  Run(deck.ShowCardRemovedFromBoard(card));
  // Removal and its reverse each get 62 frames, just over a second. The first must end with the
  // card switched off, the second with the card at its default position.
  Frames(62);
  EXPECT_FALSE(card.Object().IsActive());
  Run(deck.ReverseShowCardRemovedFromBoard(card));
  Frames(62);
  EXPECT_LT(glm::distance(card.Object().LocalPosition(), card.DefaultPosition()), 1e-3);
}

TEST_F(Faces, ARefusedCardComesBackToItsPlace) {
  SceneObject& board = World.CreateObject("board");
  CardView& card = *Instantiate("cards/Card", &board)->Get<CardView>();
  card.Object().SetPosition({1, 2, 0});
  SceneObject& shake = *Instantiate("cards/UnplayableCardView");
  shake.SetPosition(card.Object().Position());
  // A handle and not a reference, because the shaking object is expected to be gone at the end and
  // the handle must then test false.
  const Handle<SceneObject> left = shake;
  Run(shake.Get<UnplayableCardView>()->ShowCardNotPlayable(card));
  Frames(6);
  EXPECT_NE(card.Object().Position().x, 1);
  // The board shrinks in the middle of the shake, so the card has to return to its place relative
  // to the board. Put back at its old world position, it would land at a local {2, 4, 0} and not
  // at {1, 2, 0}.
  board.SetLocalScale(glm::vec3(0.5f));  // with the window
  Frames(30);
  EXPECT_EQ(card.Object().Parent(), &board);
  EXPECT_NEAR(glm::distance(card.Object().LocalPosition(), glm::vec3(1, 2, 0)), 0, 1e-5);
  EXPECT_NEAR(card.Object().LocalScale().x, 1, 1e-5);
  EXPECT_EQ(card.Object().LocalEulerAngles().z, 0);
  EXPECT_FALSE(left);
}
