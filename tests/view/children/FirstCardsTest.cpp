/*
 * Drives the card views on real cards in a small engine world and checks what they do frame by
 * frame. The fixture makes cards from their templates, hangs views on them, runs the views'
 * commands on a host object and steps the world by sixtieths of a second, so a command started
 * with Run needs Frames to go on. A fake audio service keeps the sounds, and a listener gathers
 * log lines, of which there must be none by the end. Several animations are pinned down by two
 * checks, one just before they end and one just after.
 */
#include <gtest/gtest.h>

#include "commands/CommandBehaviour.h"
#include "core/services/Audio.h"
#include "engine/template/Template.h"
#include "model/cards/Card.h"
#include "view/children/BombCardView.h"
#include "view/children/CardDeckView.h"
#include "view/children/ClearCardView.h"
#include "view/children/CoinEffect.h"
#include "view/children/CoupleCards.h"
#include "view/children/DefreezeCardView.h"
#include "view/children/DestroyerCardView.h"
#include "view/children/FlameCardView.h"
#include "view/children/GoldCardView.h"
#include "view/children/HiddenCardView.h"
#include "view/children/IceCardView.h"
#include "view/children/MagicDieCardView.h"
#include "view/EffectsRoot.h"
#include "view/helpers/AnimProxy.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

using Orientation = HiddenCardView::Orientation;

// Keeps the sounds of the first overload with their index and drops the rest, so an empty list
// says nothing about fire sounds or random ones. Sounds is declared before Provided, so the list
// exists before the service can be found.
struct Heard : IAudio {
  void PlayAudio(SoundEffectType type, const AudioOptions& options) override {
    Sounds.emplace_back(type, options.Index);
  }
  void PlayAudio(FireSoundEffectType, const AudioOptions&) override {}
  void PlayRandomAudio(SoundEffectType, float, float) override {}
  void PlayRandomAudio(FireSoundEffectType, float, float) override {}
  void ResetIndexOn(SoundEffectType) override {}
  std::vector<std::pair<SoundEffectType, int>> Sounds;
  Service<IAudio> Provided{*this};
};

// Takes the command by value so that it lives in the coroutine's frame; a reference could dangle
// once the caller has returned.
Routine Once(CommandDelegate command) { co_yield command; }

// The order of the members matters. Logged comes before Listener, which writes to it, and both
// come before World, so that log lines from the engine's start are caught too; Host needs World.
// The destructor body runs while the members still exist, so the check covers the log up to the
// end of the test.
struct FirstCardsTest : testing::Test {
  ~FirstCardsTest() override { EXPECT_EQ(Logged, std::vector<std::string>()); }
  std::vector<std::string> Logged;
  const Subscription Listener = Log::Listen([this](const LogLine& line) {
    if (!IsMakingCard) Logged.push_back(line.Text);
  });
  bool IsMakingCard = false;  // the card itself is tested elsewhere
  Engine World{{.Assets = "assets", .Packed = "build/packed"}};
  Heard Audio;
  SceneObject& Host = World.CreateObject("host");

  // The log is muted only while the card is loaded and initialised; from the placing on, its lines
  // count again. The angle is a turn about z, on top of a half turn about y.
  CardView& MakeCard(int id, const glm::vec3& position, float angle = 0) {
    IsMakingCard = true;
    CardView& card = *Instantiate("cards/Card")->Get<CardView>();
    card.Init(&Taps, id, false, 0, 0);
    IsMakingCard = false;
    card.InitPositionAndRotation(position, {0, 180, angle});
    card.ActivateContent(CardViewRenderMode::Front);
    return card;
  }
  template <class View>
  View& Add(CardView& card) {
    const std::string path = fmt::format("cards/{}", View::StaticClass().Name);
    return *card.GetOrAddChildView<View>(World.System<TemplateSystem>().Load(path));
  }
  // Puts the view on a new card with id 1 at (1, 2, 0); tests below compare against that place.
  template <class View>
  View& Make() {
    return Add<View>(MakeCard(1, {1, 2, 0}));
  }
  // Returns the first match in walk order and throws the missing name otherwise, so a renamed node
  // fails the test instead of giving a null. The walk goes on after the match, and the check on
  // found keeps later namesakes out.
  static SceneObject& Node(const Component& view, std::string_view name) {
    SceneObject* found = nullptr;
    view.Object().Walk([&](SceneObject& object) {
      if (!found && object.Name() == name) found = &object;
    });
    if (!found) throw std::runtime_error(std::string(name));
    return *found;
  }
  void Frames(int count) {
    for (int i = 0; i < count; ++i) World.Step(1.0 / 60);
  }
  // The sprite renderer is there just to carry the routine. Host is not one of the cards, which
  // the commands may switch off.
  void Run(CommandDelegate command) {
    Host.GetOrAdd<SpriteRenderer>().StartRoutine(Once(std::move(command)));
  }

 private:
  struct : IInputHandler {
    void OnUndoButtonClicked() override {}
    void OnDrawNewCardsButtonClicked() override {}
    void OnAddWildcardButtonClicked() override {}
    void OnQuitButtonClicked() override {}
    void OnBuyGoldButtonClicked() override {}
    void OnCardClicked(int) override {}
  } Taps;
};

HiddenCardViewContent Curtain(bool isEnabled) {
  HiddenCardViewContent content;
  content.viewEnabled = isEnabled;
  return content;
}

}  // namespace

TEST_F(FirstCardsTest, CurtainsHangFromTheEdgeThatIsUp) {
  HiddenCardView& view = Make<HiddenCardView>();
  view.UpdateContent(Curtain(true));
  struct Case {
    CardViewRenderMode Mode;
    float Angle;
    Orientation Lies;
    glm::vec3 Position, Angles;
  };
  // A row gives mode, angle and lie, then the expected place and turn. The same view goes through
  // them all, so each call must overwrite what the one before has set. An angle of 90 from the
  // front and one of 270 from the back end in the same place.
  for (const Case& one :
       {Case{CardViewRenderMode::Front, 0, Orientation::Vertical, {0, 1.16f, 0}, {0, 0, 0}},
        {CardViewRenderMode::Front, 90, Orientation::Horizontal, {0.85f, 1.235f, 0}, {0, 180, 0}},
        {CardViewRenderMode::Back, 270, Orientation::Horizontal, {0.85f, 1.235f, 0}, {0, 180, 0}},
        {CardViewRenderMode::Front, 225, Orientation::Diagonal, {-0.015f, -1.16f, 0}, {0, 180, 180}},
        {CardViewRenderMode::Front, 22.5f, Orientation::Diagonal, {0.015f, 1.16f, 0}, {0, 180, 0}}}) {
    view.ChangeRenderMode(one.Mode);
    view.SetupRotation(one.Angle, one.Lies);
    EXPECT_EQ(view.Object().LocalPosition(), one.Position) << one.Angle;
    // Host only converts the expected angles to a rotation. A quaternion and its negative are the
    // same turn, so the absolute value of the dot product has to be 1.
    Host.SetLocalEulerAngles(one.Angles);
    EXPECT_NEAR(std::abs(glm::dot(Host.LocalRotation(), view.Object().LocalRotation())), 1, 1e-5)
        << one.Angle;
  }
}

TEST_F(FirstCardsTest, ATornCurtainIsGoneOnlyWithItsLastLayer) {
  ValueCard owner(ValueCardData{}), heart(ValueCardData{Suit::Heart, Number::N5}), other(ValueCardData{});
  heart.Id = 5;
  HiddenCardView& view = Make<HiddenCardView>();
  view.UpdateContent(Curtain(true));

  LockConstraint layers(&owner, CompletionOrder::Any,
                        {ValueCardDataFilter(Suit::Heart), ValueCardDataFilter()});
  layers.Play(heart);
  EXPECT_EQ(HiddenCardView::GetSplitTrigger(layers), "CurtainSplitBlackRed");
  view.SplitCurtain(layers);
  view.UpdateContent(Curtain(true));
  Frames(45);
  EXPECT_FALSE(view.IsRemoved());

  layers.Play(other);
  EXPECT_EQ(HiddenCardView::GetSplitTrigger(layers), "CurtainSplitRed");
  view.SplitCurtain(layers);
  view.UpdateContent(Curtain(false));
  // The last tear ends between frames 38 and 42, about 0.63 to 0.7 seconds.
  Frames(38);
  EXPECT_FALSE(view.IsRemoved());
  Frames(4);
  EXPECT_TRUE(view.IsRemoved());

  // Who waits for it must not wait forever.
  view.UpdateContent(Curtain(true));
  EXPECT_FALSE(view.IsRemoved());
  view.SplitCurtain(layers);
  view.UpdateContent(Curtain(false));
  // Switching the object off in the middle of the tear must count as removed at once, without
  // another frame.
  view.Object().SetActive(false);
  EXPECT_TRUE(view.IsRemoved());
  HiddenCardView& madeAnew = Make<HiddenCardView>();  // for a card whose curtain fell before
  madeAnew.UpdateContent(Curtain(false));
  EXPECT_TRUE(madeAnew.IsRemoved());
  madeAnew.TriggerRollOut(0);
  Frames(2);
  // Nothing has cleared the list since the test began, so this covers the tears above as well as
  // the roll of a curtain that is not there.
  EXPECT_TRUE(Audio.Sounds.empty());
}

TEST_F(FirstCardsTest, CurtainsTearInTheColourOfTheCardThatWasPlayed) {
  ValueCard owner(ValueCardData{});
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
  // A random-colour layer in second place gives the Double names, and their colour follows the
  // played card: diamond red, spade black.
  ValueCardDataFilter random;
  random.IsRandomColorFilter = true;
  EXPECT_EQ(triggerFor({ValueCardDataFilter(), random}, Suit::Diamond), "CurtainSplitDoubleRed");
  EXPECT_EQ(triggerFor({ValueCardDataFilter(), random}, Suit::Spade), "CurtainSplitDoubleBlack");
}

TEST_F(FirstCardsTest, ACurtainUnrollsToItsFullSizeHoweverOftenItStarts) {
  HiddenCardView& view = Make<HiddenCardView>();
  view.UpdateContent(Curtain(true));
  const SceneObject& cloth = Node(view, "hiddenCardRenderer");
  // The cloth jumps to half height at once, although the roll waits 0.1 seconds, or six frames.
  // Ten frames on, the roll is started again while under way; it must still end at height 1.
  view.TriggerRollOut(0.1f);
  EXPECT_EQ(cloth.LocalScale(), glm::vec3(1, 0.5f, 0));
  Frames(10);
  view.TriggerRollOut(0);
  Frames(70);
  EXPECT_NEAR(cloth.LocalScale().y, 1, 1e-3);
  view.TriggerRollOut(0);
  Frames(5);
  // Cuts the third roll off after five frames. The cloth must come back at full height, not as far
  // as it got.
  view.Object().SetActive(false);
  view.Object().SetActive(true);
  EXPECT_NEAR(cloth.LocalScale().y, 1, 1e-3);
}

TEST_F(FirstCardsTest, IceFreezesToItsLevelAndBreaks) {
  IceCardView& view = Make<IceCardView>();
  SceneObject& ice = Node(view, "iceAnimator");
  const auto freeze = [&](int level, bool immediate) {
    IceCardViewContent content;
    content.iceLevel = level;
    content.viewEnabled = true;
    view.UpdateContent(content);
    view.TriggerIcing(immediate);
    Frames(1);
    return ice.Get<Animator>()->CurrentState().Name;
  };
  // Level 3 ends in the clear state, yet this is the only call so far that is not immediate, and
  // so it accounts for the single sound counted below.
  EXPECT_EQ(freeze(3, false), "Clear");
  EXPECT_EQ(freeze(1, true), "IceCard Frost 0");
  // The block is the ice of level 1 and the cap is the snow that level 2 adds; z is left out of
  // the comparison.
  EXPECT_EQ(glm::vec2(Node(view, "block").LocalScale()), glm::vec2(1));
  EXPECT_EQ(freeze(2, true), "IceCard Frost");
  EXPECT_EQ(glm::vec2(Node(view, "cap").LocalScale()), glm::vec2(1));
  EXPECT_EQ(Audio.Sounds.size(), 1);  // only the ice that grows is heard
  view.BreakSnow();
  Frames(46);  // then the card is dressed anew
  EXPECT_EQ(glm::vec2(Node(view, "cap").LocalScale()), glm::vec2(0));
  EXPECT_EQ(glm::vec2(Node(view, "block").LocalScale()), glm::vec2(1));
  view.ChangeRenderMode(CardViewRenderMode::Back);
  EXPECT_FALSE(ice.IsActive());
  view.ChangeRenderMode(CardViewRenderMode::Front);
  Frames(1);
  EXPECT_EQ(glm::vec2(Node(view, "block").LocalScale()), glm::vec2(1));
  view.BreakIce();
  Frames(46);
  EXPECT_EQ(glm::vec2(Node(view, "block").LocalScale()), glm::vec2(0));
  view.UpdateContent(IceCardViewContent());
  view.TriggerIcing(false);
  EXPECT_EQ(Audio.Sounds.size(), 1) << "a card that turns up without its ice";
}

TEST_F(FirstCardsTest, FlamesChangeWithTheirLevelNotWithTheirContent) {
  FlameCardView& view = Make<FlameCardView>();
  const auto shown = [&] {
    return std::pair(Node(view, "smallFlameRenderer").IsActive(), Node(view, "bigFlameRenderer").IsActive());
  };
  FlameCardViewContent content;
  // New content stores the level without showing it. The flame appears with the next change of
  // render mode, even to the back, or at once through SetFlameLevel.
  content.flameLevel = 1;
  view.UpdateContent(content);
  EXPECT_EQ(shown(), std::pair(false, false));
  view.ChangeRenderMode(CardViewRenderMode::Back);
  EXPECT_EQ(shown(), std::pair(true, false));
  view.SetFlameLevel(2);
  EXPECT_EQ(shown(), std::pair(false, true));
}

TEST_F(FirstCardsTest, TheCoupleMeetsAndLeavesAndComesBack) {
  CardView& bearCard = MakeCard(1, {-2, 1, -0.02f}, 20);
  CardView& honeyCard = MakeCard(2, {2, -1, -0.05f}, -15);
  BearCardView& bear = Add<BearCardView>(bearCard);
  HoneyCardView& honey = Add<HoneyCardView>(honeyCard);
  SceneObject &firefly = Node(bear, "bunny"), &lantern = Node(honey, "hat");
  Frames(2);

  Run(Commands::Parallel(bear.ShowCardMoveToCenter(bearCard, honeyCard.Object()),
                         honey.ShowCardMoveToCenter(honeyCard, bearCard.Object())));
  Frames(30);
  EXPECT_NEAR(bearCard.Object().LocalPosition().x, -0.765f, 1e-3);  // half a card each
  EXPECT_NEAR(bearCard.Object().LocalPosition().z, -0.15f, 1e-3);
  EXPECT_NEAR(honeyCard.Object().LocalPosition().x, 0.765f, 1e-3);
  Frames(222);  // 4.2 seconds
  EXPECT_TRUE(firefly.IsActive() && lantern.IsActive());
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
    // Angles may differ by whole turns: 345 against -15 gives 360, whose remainder is 0.
    EXPECT_NEAR(std::remainder(card->Object().LocalEulerAngles().z - card->DefaultRotation().z, 360), 0,
                0.01);
  }
  EXPECT_TRUE(firefly.IsActive() && lantern.IsActive());
}

TEST_F(FirstCardsTest, WhatLeavesACardOutlivesIt) {
  const glm::vec2 place(1, 2);
  DefreezeCardView& defreeze = Make<DefreezeCardView>();
  // Handles turn false when their object is destroyed, which references could not tell.
  const Handle<SceneObject> hammer = defreeze.GetHammer();
  BombCardView& bomb = Make<BombCardView>();
  bomb.ShowCard();
  const Handle<SceneObject> blast = Node(*EffectsRoot(World).GetBelow<Animator>(), "bombCardAnimationGO");
  GoldCardView& gold = Make<GoldCardView>();
  const Handle<SceneObject> coins = Node(gold, "coinEffectParticleSystemTransform");
  gold.ShowCard();
  Frames(40);
  EXPECT_TRUE(coins->IsActive());
  // Must come before the cards are destroyed, or the coins would go with theirs.
  gold.DetachParticleSystem();

  for (Component* view : std::initializer_list<Component*>{&defreeze, &bomb, &gold}) {
    view->Object().GetAbove<CardView>()->Object().Destroy();
  }
  Frames(2);
  ASSERT_TRUE(hammer && blast && coins);
  EXPECT_FALSE(hammer->IsActive());
  EXPECT_EQ(glm::vec2(hammer->Position()), place);
  EXPECT_TRUE(blast->IsActive() && coins->IsActive());
  // Four seconds on, the blast and the coins have removed themselves; the hammer stays until
  // ClearEffects and the frame after it.
  Frames(240);
  EXPECT_FALSE(blast || coins);  // nobody else cleans them up
  EXPECT_TRUE(hammer);
  ClearEffects(World);
  Frames(1);
  EXPECT_FALSE(hammer);
}

TEST_F(FirstCardsTest, AWandLeavesItsCardBehind) {
  ClearCardView& view = Make<ClearCardView>();
  view.ShowWand(false);
  Run(view.CardDisappear(1 / 3.0f));
  Frames(5);
  // During the disappearance the body hangs under the effects root. It must be back below the view
  // once the 20 frames of a third of a second are over, so that check comes after 25.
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

TEST_F(FirstCardsTest, ADieBringsAsManyCardsAsItSays) {
  for (const auto& [roll, count] : {std::pair{MagicDieRollResult::Plus2, 2},
                                    {MagicDieRollResult::Gold, 0},
                                    {MagicDieRollResult::Minus1, 0}}) {
    MagicDieCardView& view = Make<MagicDieCardView>();
    view.ShowCard(roll);
    EXPECT_EQ(glm::vec2(view.MagicDieGO()->Position()), glm::vec2(1, 2));
    std::vector<std::pair<int, std::int64_t>> shown;
    const std::int64_t begin = World.FrameCount();
    Audio.Sounds.clear();
    // The callback notes the card's index and frame and returns a routine that ends at once. What
    // it captures belongs to this round of the loop.
    Run(view.ShowNewCards([&](int index, Handle<Animator> card) {
      EXPECT_TRUE(card);
      shown.emplace_back(index, World.FrameCount() - begin);
      return Once(Commands::None());
    }));
    Frames(30);
    ASSERT_EQ(static_cast<int>(shown.size()), count);
    EXPECT_EQ(static_cast<int>(Audio.Sounds.size()), count);
    EXPECT_EQ(view.NewCardsGO()->IsActive(), count > 0);
    if (count == 2) EXPECT_NEAR(static_cast<double>(shown[1].second - shown[0].second), 10, 1);
    // Its length is the time that the stock waits.
    Frames(30);
    EXPECT_NEAR(view.MagicDieGO()->Get<Animator>()->CurrentState(1).Length,
                MagicDieCardView::GetTotalAnimationTime(roll), 1e-3);
  }
}

TEST_F(FirstCardsTest, ADieTakesACardAway) {
  MagicDieCardView& view = Make<MagicDieCardView>();
  const CardView& card = MakeCard(2, {3, -6, 0});
  view.ShowCard(MagicDieRollResult::Minus1);
  view.MoveMinusAnimatorToCard(card);
  // The carrier is at the card within one frame and at the origin after 243, just over four
  // seconds; z is ignored.
  Frames(1);
  const SceneObject& carrier = view.MinusAnimProxy()->Object();
  EXPECT_LT(glm::distance(glm::vec2(carrier.Position()), glm::vec2(3, -6)), 1e-3);
  Frames(242);
  EXPECT_LT(glm::distance(glm::vec2(carrier.Position()), glm::vec2(0)), 1e-3);
}

TEST_F(FirstCardsTest, APileCountsItsCardsAndTakesTheTaps) {
  CardView& card = MakeCard(1, {1, 2, 0});
  CardDeckView& deck = Add<CardDeckView>(card);
  // Hands the taps over: the card's own box goes off and its highlight becomes the deck's.
  deck.SetCardColliderData(card);
  deck.SetCounterText(4);
  EXPECT_FALSE(card.Box2D()->Enabled());
  EXPECT_EQ(card.GetHighlightable(), deck.GetHighlightable());
  EXPECT_EQ(Node(deck, "cardCounterText").Get<Label>()->Text(), "4");
  deck.SetCounterText(0);
  EXPECT_FALSE(Node(deck, "cardCountIndicator").IsActive());
  Run(deck.ShowCardRemovedFromBoard(card));
  Frames(62);
  EXPECT_FALSE(card.Object().IsActive());
  Run(deck.ReverseShowCardRemovedFromBoard(card));
  Frames(62);
  EXPECT_LT(glm::distance(card.Object().LocalPosition(), card.DefaultPosition()), 1e-3);
}

TEST_F(FirstCardsTest, CoinsPopUpAndVanish) {
  SceneObject& effect = *Instantiate("cards/CoinEffect");
  effect.Get<CoinEffect>()->InitAndPlay(&Host.Add<SpriteRenderer>(), 25);
  const Handle<SceneObject> shown = effect;
  EXPECT_EQ(effect.GetBelow<Label>()->Text(), "+25");
  // The effect lives between 47 and 50 frames. It is watched through a handle because the
  // reference dangles after that.
  Frames(47);
  EXPECT_TRUE(shown);
  Frames(3);
  EXPECT_FALSE(shown);
}
