#include <gtest/gtest.h>

#include "commands/Commands.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/template/Template.h"
#include "view/AssetProvider.h"
#include "view/CardView.h"
#include "view/children/RopeCardView.h"
#include "view/children/SeedCardView.h"
#include "view/children/SeedConstraintCardView.h"
#include "view/children/ShardOnCardView.h"
#include "view/children/StockModifierCardView.h"
#include "view/children/SuitClearerView.h"
#include "view/children/SwapCardView.h"
#include "view/children/UnplayableCardView.h"
#include "view/children/UpDownCardView.h"
#include "view/children/ValueCardView.h"
#include "view/children/VaseCardView.h"
#include "view/children/WildCardBoardView.h"
#include "view/children/WildcardView.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

struct Heard : IAudio {
  void PlayAudio(SoundEffectType type, const AudioOptions& options) override {
    Sounds.emplace_back(type, options.Index);
  }
  void PlayAudio(FireSoundEffectType, const AudioOptions&) override {}
  void PlayRandomAudio(SoundEffectType, float, float) override {}
  void PlayRandomAudio(FireSoundEffectType, float, float) override {}
  void ResetIndexOn(SoundEffectType) override {}
  int Count(SoundEffectType type) const {
    return static_cast<int>(std::ranges::count(Sounds, type, [](const auto& sound) { return sound.first; }));
  }
  std::vector<std::pair<SoundEffectType, int>> Sounds;
  Service<IAudio> Provided{*this};
};

Routine RunOnce(CommandDelegate command) { co_yield command; }

struct SpecialsTest : testing::Test {
  ~SpecialsTest() override { EXPECT_EQ(Logged, std::vector<std::string>()); }
  std::vector<std::string> Logged;
  const Subscription Listener = Log::Listen([this](const LogLine& line) { Logged.push_back(line.Text); });
  Engine World{{.Assets = "assets", .Packed = "build/packed"}};
  Heard Audio;
  SceneObject& Card = World.CreateObject("card");

  template <class View>
  View& Make(CardViewRenderMode mode = CardViewRenderMode::Front) {
    View& view = *Instantiate(fmt::format("cards/{}", View::StaticClass().Name), &Card)->template Get<View>();
    view.ChangeRenderMode(mode);
    return view;
  }
  // The nearest node of that name.
  static SceneObject& Node(const Component& view, std::string_view name) {
    SceneObject* found = nullptr;
    view.Object().Walk([&](SceneObject& object) {
      if (!found && object.Name() == name) found = &object;
    });
    EXPECT_TRUE(found) << name;
    return *found;
  }
  static SpriteRenderer& Sprite(const Component& view, std::string_view name) {
    return *Node(view, name).Get<SpriteRenderer>();
  }
  static std::string State(const Component& view) {
    return view.Object().GetBelow<Animator>(true)->CurrentState().Name;
  }
  void Wait(double seconds) {
    for (int i = 0; i < std::lround(seconds * 60); ++i) World.Step(1.0 / 60);
  }
  void Run(CommandDelegate command) {
    Card.GetOrAdd<SpriteRenderer>().StartRoutine(RunOnce(std::move(command)));
  }
};

}  // namespace

TEST_F(SpecialsTest, UpDownCardsMoveOnlyWhileTheyCanChange) {
  UpDownCardView& view = Make<UpDownCardView>();
  UpDownCardViewContent content;
  content.valueChangeType = UpDownCardView::ValueChangeType::Down;
  content.scaleFactor = glm::vec3(-0.15f);
  content.iceLevel = 0;
  content.hasUncompleteConstraint = false;
  view.UpdateContent(content);
  const auto stateAfter = [&](auto act) {
    act();
    World.Step(1.0 / 60);
    return State(view);
  };
  EXPECT_EQ(stateAfter([&] { view.OnCardViewHolderStatChanged(CardViewHolderStat::Board); }), "Idle");
  EXPECT_EQ(stateAfter([&] { view.EnableValueChangeAnimation(); }), "ValueChange");

  UpDownCardViewContent iced;
  iced.iceLevel = 1;
  EXPECT_EQ(stateAfter([&] { view.UpdateContent(iced); }), "StopDown");
  // A record that tells only of the constraint changes nothing else: the ice stays, and so does the
  // narrower 10.
  UpDownCardViewContent constraintOnly;
  constraintOnly.hasUncompleteConstraint = false;
  view.UpdateContent(constraintOnly);
  EXPECT_EQ(stateAfter([&] { view.EnableIdleAnimation(); }), "StopDown");
  EXPECT_EQ(stateAfter([&] { view.EnableValueChangeAnimation(); }), "StopDown");
  EXPECT_FLOAT_EQ(Node(view, "bigNumberText").LocalScale().x, 0.86f - 0.15f);

  view.OnCardViewHolderStatChanged(CardViewHolderStat::Waste);
  EXPECT_TRUE(Sprite(view, "bigNumberAlternateText").Enabled());
  for (const char* hidden : {"bigNumberText", "upDownCardRenderer", "upDownCardValueChangeRenderer"}) {
    EXPECT_FALSE(Sprite(view, hidden).Enabled()) << hidden;
  }
}

TEST_F(SpecialsTest, AnArrowCardGetsItsNewNumberInTheMiddleOfTheChange) {
  const auto assets = World.System<TemplateSystem>().LoadData<AssetProvider>("AssetProvider");
  CardView& card = *Instantiate("cards/Card")->Get<CardView>();
  assets->UpdateDownCardAssets(card, {Suit::Heart, Number::N7}, false);
  UpDownCardView& view = *card.GetChildView<UpDownCardView>();
  view.UpdateContent(UpDownCardViewContent());
  const auto number = [&] { return Sprite(view, "bigNumberText").GetSprite()->Name; };
  EXPECT_EQ(number(), "cards/rank-7-white");
  Run(view.Animate(assets, card, {Suit::Heart, Number::N8}, false, false));
  Wait(20.0 / 60);
  EXPECT_EQ(number(), "cards/rank-7-white");
  EXPECT_EQ(State(view), "ValueChange");
  Wait(2.0 / 60);
  EXPECT_EQ(number(), "cards/rank-8-white");
  Run(view.Animate(assets, card, {Suit::Heart, Number::N7}, false, true));
  EXPECT_EQ(number(), "cards/rank-7-white");
}

TEST_F(SpecialsTest, CardsMayBeDressedWhileTheySleep) {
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
  Wait(0.5);
  arrow.UpdateContent(ten);
  EXPECT_FLOAT_EQ(Node(arrow, "bigNumberText").LocalScale().x, 0.86f - 0.15f);
  EXPECT_TRUE(Sprite(arrow, "upDownCardValueChangeRenderer").Enabled());
  EXPECT_EQ(State(vase), "Collect2");
}

TEST_F(SpecialsTest, AStockModifierThrowsItsCardsOneAfterTheOther) {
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
    return RunOnce(Commands::None());
  }));
  for (frame = 1; frame < 40; ++frame) World.Step(1.0 / 60);
  EXPECT_EQ(thrown, (std::vector<std::pair<int, int>>{{0, 0}, {1, 11}, {2, 22}}));
  EXPECT_EQ(Audio.Sounds, (std::vector<std::pair<SoundEffectType, int>>{{SoundEffectType::AddCard, 0},
                                                                        {SoundEffectType::AddCard, 1},
                                                                        {SoundEffectType::AddCard, 2}}));
  content.modifierCount = 6;
  view.UpdateContent(content);
  EXPECT_EQ(view.GetCardsTrigger(), "");
}

TEST_F(SpecialsTest, TwoSwapsBringACardBack) {
  SwapCardView& view = Make<SwapCardView>();
  view.UpdateContent(SwapCardViewContent());
  SceneObject& shadow = World.CreateObject("shadow");
  const auto look = [&] {
    const float angle = std::round(view.Object().LocalEulerAngles().z);
    return std::tuple(angle, Sprite(view, "swapCover1").Tint().A, Sprite(view, "swapCover2").Tint().A);
  };
  EXPECT_EQ(look(), std::tuple(0.f, 1.f, 0.f));
  Run(view.SwapRotation(shadow));
  Wait(1);
  EXPECT_EQ(look(), std::tuple(180.f, 0.f, 1.f));
  EXPECT_NEAR(shadow.LocalEulerAngles().z, 180, 0.01);
  EXPECT_NEAR(view.Object().LocalScale().x, 1, 1e-5);
  Run(view.SwapRotation(shadow));
  Wait(1);
  EXPECT_EQ(std::fmod(std::get<0>(look()), 360.f), 0);
  EXPECT_EQ(std::get<1>(look()), 1);

  SwapCardViewContent second;  // a card that is made with its second value shows that one upright
  second.useFirstSide = false;
  view.UpdateContent(second);
  EXPECT_EQ(look(), std::tuple(180.f, 0.f, 1.f));
}

TEST_F(SpecialsTest, ASuitClearerLosesItsFaceAndShootsInTheRightSuit) {
  SuitClearerView& view = Make<SuitClearerView>();
  Card.SetLocalEulerAngles({0, 180, 0});
  SceneObject& target = World.CreateObject("target");
  target.SetPosition({1, 2, 3});
  const SceneObject& arrow = *view.ShootCard(target, Suit::Spade);
  EXPECT_EQ(arrow.Position(), glm::vec3(1, 2, 3));
  EXPECT_EQ(arrow.EulerAngles(), glm::vec3(0));
  EXPECT_EQ(arrow.Name(), "ShootSpades");
  EXPECT_EQ(view.ShowCard({4, 5, 6}, Suit::Heart)->Name(), "ShowHearts");
  Run(view.CardDisappear(1.0f / 3));
  Wait(0.2);
  EXPECT_FALSE(Node(view, "SuitClearerView").Find("face"));
  Wait(0.3);
  EXPECT_EQ(Node(view, "face").LocalScale(), glm::vec3(0));
}

TEST_F(SpecialsTest, AFaceDownWildcardDoesNotShine) {
  WildcardView& view = Make<WildcardView>(CardViewRenderMode::Back);
  WildcardViewContent content;
  content.hasParticleAnimation = true;
  view.UpdateContent(content);
  EXPECT_FALSE(Node(view, "wildcardIdleAnimator").IsActive());
  view.ChangeRenderMode(CardViewRenderMode::Front);
  EXPECT_TRUE(Node(view, "wildcardIdleAnimator").IsActive());
  content.hasParticleAnimation = false;
  view.UpdateContent(content);
  EXPECT_FALSE(Node(view, "wildcardIdleAnimator").IsActive());
}

TEST_F(SpecialsTest, RopesShowOnTheSideThatIsUpAndAreCutOneByOne) {
  RopeCardView& view = Make<RopeCardView>(CardViewRenderMode::Back);
  RopeCardViewContent content;
  content.viewEnabled = true;
  content.ropeLevel = 2;
  view.UpdateContent(content);
  EXPECT_TRUE(Sprite(view, "backRopeRenderer").Enabled());
  EXPECT_FALSE(Sprite(view, "frontRopeRenderer").Enabled());
  view.SetAlpha(0.5f);
  view.SetDimming(0.25f);
  EXPECT_EQ(Sprite(view, "frontRopeRenderer").Tint(), (Color{0.75f, 0.75f, 0.75f, 0.5f}));
  view.TriggerRopeEffect();
  World.Step(1.0 / 60);
  EXPECT_EQ(State(view), "RopeCut1");
  content.ropeLevel = 1;
  content.viewEnabled = false;
  view.UpdateContent(content);
  EXPECT_FALSE(Sprite(view, "backRopeRenderer").Enabled());
  view.TriggerRopeEffect();
  World.Step(1.0 / 60);
  EXPECT_EQ(State(view), "RopeCut2");
}

TEST_F(SpecialsTest, AWildcardBurstsInItsOwnColourAndGoes) {
  const TemplateRef blueprint = World.System<TemplateSystem>().Load("cards/WildCardBoardView");
  for (const std::optional<CardColor> color :
       {std::optional<CardColor>(), std::optional(CardColor::Red), std::optional(CardColor::Black)}) {
    Run(WildCardBoardView::ShowAndDestroyMatchEffect(blueprint, Card, color));
    WildCardBoardView& view = *Card.GetBelow<WildCardBoardView>();
    const auto middle = [](const Gradient& gradient) { return gradient.Evaluate(0.3f); };
    EXPECT_EQ(middle(Node(view, "burstParticle").Get<ParticleSystem>()->ColorOverLife),
              middle(view.GetGradient(color)));
    Wait(1.1);
    EXPECT_FALSE(Card.GetBelow<WildCardBoardView>());
  }
}

TEST_F(SpecialsTest, ShardsContinueTheirRow) {
  const auto shards = [&](int count) {
    SceneObject& object = *Instantiate("cards/ShardOnCardView", &Card);
    object.Get<ShardOnCardView>()->Set(count, nullptr);
    std::vector<glm::vec3> places;
    for (const auto& child : object.Children()) {
      if (child->ActiveSelf()) places.push_back(child->LocalPosition());
    }
    return places;
  };
  EXPECT_EQ(shards(2).size(), 2u);
  const std::vector<glm::vec3> row = shards(5);
  ASSERT_EQ(row.size(), 5u);
  for (std::size_t i = 2; i < row.size(); ++i)
    EXPECT_NEAR(glm::distance(row[i] - row[i - 1], row[1] - row[0]), 0, 1e-5);
}

TEST_F(SpecialsTest, AVaseCountsItsFlowers) {
  VaseCardView& view = Make<VaseCardView>();
  VaseCardViewContent content;
  content.color = SeedColors::Red;
  content.capacity = 3;
  view.UpdateContent(content);
  const auto look = [&] {
    World.Step(1.0 / 60);
    return std::tuple(Node(view, "fillText").Get<Label>()->Text(), State(view),
                      Audio.Count(SoundEffectType::SeedVaseFlowerPop));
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
  view.ReverseFill(1);
  EXPECT_EQ(look(), std::tuple("1/3", "Collect1", 2));
  view.ReverseFill(0);
  EXPECT_EQ(look(), std::tuple("0/3", "VaseCardIdle", 2));
  view.ChangeRenderMode(CardViewRenderMode::Back);
  EXPECT_FALSE(Node(view, "vaseAnimator").IsActive());
}

TEST_F(SpecialsTest, AFullVaseLeavesItsBurstBehind) {
  VaseCardView& view = Make<VaseCardView>();
  view.UpdateContent(VaseCardViewContent());
  SceneObject& anchor = World.CreateObject("anchor");
  Run(view.Complete(anchor));
  Wait(155.0 / 60 - 0.05);
  EXPECT_EQ(anchor.ChildCount(), 0u);
  Wait(0.1);
  EXPECT_EQ(anchor.ChildCount(), 1u);
  Wait(1.1);
  EXPECT_EQ(anchor.ChildCount(), 0u);
  EXPECT_EQ(Audio.Count(SoundEffectType::SeedVaseHopsOut), 1);
  EXPECT_EQ(Audio.Count(SoundEffectType::SeedVaseBurst), 1);
}

TEST_F(SpecialsTest, SeedCardsBeginTheirClipLaterWithFewerSeeds) {
  for (const int count : {1, 3, 5}) {
    SeedCardView& view = Make<SeedCardView>();
    SeedCardViewContent content;
    content.count = count;
    view.UpdateContent(content);
    EXPECT_EQ(view.Object().GetBelow<ParticleSystem>(true)->Bursts.front().Cycles, count);
    CommandDelegate show = view.ShowSeeds();
    double time = 0;
    EXPECT_FALSE(show(time));
    EXPECT_NEAR(view.Object().GetBelow<Animator>()->CurrentState(0).NormalizedTime, (5 - count) * 25 / 181.0,
                1e-6);
    time = 10;
    EXPECT_TRUE(show(time));
    EXPECT_NEAR(10 - time, (count * 25 + 56) / 60.0, 1e-6);
  }
}

TEST_F(SpecialsTest, GrassGrowsOnOpenCardsOnceASeedHasLanded) {
  SeedConstraintCardView& view = Make<SeedConstraintCardView>(CardViewRenderMode::Back);
  SeedConstraintCardViewContent content;
  content.viewEnabled = true;
  view.UpdateContent(content);
  const SceneObject& grass = Node(view, "grassAnimator");
  view.Unlock(true);
  EXPECT_FALSE(grass.IsActive());
  view.ChangeRenderMode(CardViewRenderMode::Front);
  EXPECT_TRUE(grass.IsActive());

  Wait(6);  // full grown, nothing moves any more
  World.TakeChanged();
  Wait(1);
  EXPECT_FALSE(World.HasChanged());

  Run(view.Cut(Card));
  Wait(2.3);
  EXPECT_EQ(State(view), "Cut");
  EXPECT_EQ(Node(view, "flowerFront").LocalScale().x, 0);
  view.RevertCut();
  World.Step(1.0 / 60);
  EXPECT_EQ(Node(view, "flowerFront").LocalScale().x, 1) << "grown at once";
}

TEST_F(SpecialsTest, ARefusedCardComesBackToItsPlace) {
  SceneObject& board = World.CreateObject("board");
  CardView& card = *Instantiate("cards/Card", &board)->Get<CardView>();
  card.Object().SetPosition({1, 2, 0});
  SceneObject& shake = *Instantiate("cards/UnplayableCardView");
  shake.SetPosition(card.Object().Position());
  const Handle<SceneObject> left = shake;
  Run(shake.Get<UnplayableCardView>()->ShowCardNotPlayable(card));
  Wait(0.1);
  EXPECT_NE(card.Object().Position().x, 1);
  Wait(0.5);
  EXPECT_EQ(card.Object().Parent(), &board);
  EXPECT_NEAR(glm::distance(card.Object().Position(), glm::vec3(1, 2, 0)), 0, 1e-5);
  EXPECT_EQ(card.Object().LocalEulerAngles().z, 0);
  EXPECT_FALSE(left);
}
