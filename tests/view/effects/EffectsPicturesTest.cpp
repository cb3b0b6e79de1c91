#include "commands/ColorTweens.h"
#include "engine/render/SortingGroup.h"
#include "tests/view/children/CardStrip.h"
#include "view/effects/ConnectedCardsRopeView.h"
#include "view/effects/RemainingCardsEffect.h"
#include "view/effects/SeedFlyingFlowerView.h"
#include "view/effects/WindCloudView.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

// Effects over a small board, at several moments of the same show.
struct EffectPictures : CardStrip {
  std::vector<Handle<SceneObject>> Cards;
  glm::vec2 Units{9, 6};

  SceneObject& Card(glm::vec2 place, const std::string& rank = "7-red", float depth = 0) {
    SceneObject& card = World().CreateObject("card");
    card.SetLocalPosition({place, depth});
    card.SetLocalEulerAngles({0, 180, 0});
    Face(card, rank);
    SceneObject& point = World().CreateObject("connectionPoint", &card);
    point.SetLocalPosition({0, 0.96f, 0});
    Cards.emplace_back(point);
    return card;
  }
  void Shoot(const std::string& name) {
    Engine& engine = World();
    engine.FindFirst<Camera>()->SetSize(Units.y / 2);
    engine.System<DrawSystem>().SetViewSize(glm::ivec2(Units * 70.0f));
    engine.Step(1e-5);
    const auto picture = engine.System<DrawSystem>().TakePicture();
    ASSERT_TRUE(picture) << picture.error();
    Easel::Keep(*picture, name);
  }
  void Film(const std::string& name, const std::vector<int>& frames) {
    int now = 0;
    for (const int frame : frames) {
      for (; now < frame; ++now) World().Step(1.0 / 60);
      Shoot(fmt::format("{}-{:03}", name, frame));
    }
  }
  void TearDown() override {
    if (!IsSkipped()) Clear();
  }
};

}  // namespace

TEST_F(EffectPictures, Ropes) {
  Card({-3.4f, 1.2f});
  Card({-1.7f, 0.2f}, "K-black");
  Card({0.6f, 1.6f}, "10-red");
  Card({3.4f, 0.6f}, "3-black");
  Card({3.4f, -1.7f}, "Q-red");
  auto& rope = *Instantiate("effects/ConnectedCardsRope")->Get<ConnectedCardsRopeView>();
  rope.Object().SetPosition({0, 0, -1});
  rope.Connect(Cards);
  rope.DeactivateHolder(1);
  rope.DeactivateHolder(2);
  rope.DeactivateHolder(3);
  Film("rope-connect", {12, 40, 48, 60, 90, 110, 150, 175, 300});
  Run(rope.Deactivate(0, false));
  Film("rope-play", {6, 14, 20, 28});
  Run(rope.Deactivate(1, false));
  Film("rope-play-next", {6, 14, 20, 28});
}

TEST_F(EffectPictures, Clouds) {
  SceneObject& anchor = World().CreateObject("anchor");
  anchor.SetLocalScale({1.7f, 1.7f, 1});
  for (int i = 0; i < 8; ++i) {
    Card({-3.2f + 2.1f * static_cast<float>(i % 4), i < 4 ? 1.3f : -1.3f}, i % 2 ? "9-black" : "5-red",
         -0.01f * static_cast<float>(i));
  }
  auto& cloud = *Instantiate("effects/WindCloud", &anchor)->Get<WindCloudView>();
  cloud.Init({.WindCardId = 1, .View = {.PosX = 0.8, .PosY = 0, .ScaleX = 2.4, .ScaleY = 2.6}});
  cloud.ShowClouds();
  Film("cloud-in", {8, 20, 35, 50, 70, 120, 240, 400});
  cloud.HideClouds();
  Film("cloud-out", {6, 14, 24, 36, 50, 70, 90});
  cloud.ShowClouds();
  Film("cloud-back", {30, 200});
}

TEST_F(EffectPictures, FlyingFlowers) {
  SceneObject& vase = Card({3, -1.5f});
  Card({-3, 1});
  for (const SeedColors color : {SeedColors::Blue, SeedColors::Yellow}) {
    auto& flower = *Instantiate("effects/SeedFlyingFlower")->Get<SeedFlyingFlowerView>();
    flower.Object().SetPosition({-3, 1, -1});
    flower.UpdateContent(color);
    Run(flower.FlyTo(&vase));
    Film(fmt::format("flower-{}", static_cast<int>(color)), {3, 8, 18, 30, 42, 52, 58});
    flower.Object().Destroy();
  }
}

TEST_F(EffectPictures, RemainingCards) {
  SceneObject& card = Card({0, -1});
  auto& effect = *Instantiate("effects/RemainingCardsEffect")->Get<RemainingCardsEffect>();
  effect.Object().SetPosition({0, -1, -1});
  effect.CoinEffect()->Bursts = {{.Time = 0, .Count = 25}};
  effect.GoldText()->SetText("+50");
  card.SetParent(effect.AnimationPivot().Get());
  for (SpriteRenderer* part : card.AllBelow<SpriteRenderer>()) {
    Run(Commands::Sequence(Commands::WaitForSeconds(14 / 60.0),
                           Commands::AlphaTo(Handle<SpriteRenderer>(part), 0, 10 / 60.0)));
  }
  Film("remaining", {4, 9, 14, 18, 24, 32, 44, 60, 75});
}

TEST_F(EffectPictures, Magic) {
  for (const char* effect : {"MagicCloudDisappear", "MagicBurst"}) {
    Take(
        effect, {2, 6, 12, 20, 32, 50, 70}, [](SceneObject&) {},
        [effect](SceneObject& place) { Instantiate(fmt::format("effects/{}", effect), &place); },
        {.Width = 10, .Height = 10});
  }
}
