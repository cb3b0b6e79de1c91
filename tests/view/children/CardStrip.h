#pragma once

#include <gtest/gtest.h>

#include "commands/CommandBehaviour.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawSystem.h"
#include "engine/render/SortingGroup.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/template/Template.h"
#include "tests/kit/Easel.h"
#include "tests/kit/PackedFolder.h"
#include "tests/view/Fakes.h"

namespace Quorvel::View {

// For eyes: KEEP_PICTURES=folder writes strips of cards in their states and through their motions; without it
// these tests are skipped.
//
// Copies of a card stand beside each other, each at another moment of the same motion: copy k begins so that
// it has run for its own number of frames when the picture is taken.
struct StripLook {
  float Width = 2, Height = 3;  // of each copy's place, in units
  bool IsBack = false;
  float Y = 0;  // of the cards
};
struct CardStrip : testing::Test {
  using Start = std::function<void(SceneObject& card)>;
  using Look = StripLook;

  static Engine& World() {
    static Engine engine({.Assets = "assets", .Packed = PackedFolder});
    static Easel easel(engine, {1600, 400});
    static const bool isReady = [] {
      SceneObject& eye = engine.CreateObject("camera");
      eye.SetLocalPosition({0, 0, -100});
      eye.Add<Camera>().SetBackground(Color{0.086f, 0.267f, 0.314f, 1});
      return true;
    }();
    static_cast<void>(isReady);
    return engine;
  }
  void SetUp() override {
    if (!Easel::IsLookedAt()) GTEST_SKIP() << "set KEEP_PICTURES to a folder";
  }

  // `make` dresses a card before the first frame, `start` begins its motion.
  void Take(const std::string& name, const std::vector<int>& frames, const Start& make,
            const Start& start = {}, const Look& look = {}) {
    Engine& engine = World();
    const auto count = static_cast<float>(frames.size());
    engine.FindFirst<Camera>()->SetSize(look.Height / 2);
    engine.System<DrawSystem>().SetViewSize(
        {static_cast<int>(count * look.Width * 100), static_cast<int>(look.Height * 100)});
    std::vector<SceneObject*> cards;
    for (std::size_t i = 0; i < frames.size(); ++i) {
      SceneObject& place = engine.CreateObject("place");
      place.SetLocalPosition({(static_cast<float>(i) - (count - 1) / 2) * look.Width, look.Y, 0});
      SceneObject& card = engine.CreateObject("card", &place);
      if (!look.IsBack) card.SetLocalEulerAngles({0, 180, 0});
      make(card);
      cards.push_back(&card);
    }
    const int all = *std::ranges::max_element(frames);
    for (int frame = 0; frame <= all; ++frame) {
      for (std::size_t i = 0; i < frames.size(); ++i) {
        if (start && frames[i] > 0 && frame == all - frames[i]) start(*cards[i]);
      }
      if (frame < all) engine.Step(1.0 / 60);
    }
    engine.Step(1e-5);
    const auto picture = engine.System<DrawSystem>().TakePicture();
    ASSERT_TRUE(picture) << picture.error();
    Easel::Keep(*picture, name);
    Clear();
  }
  static void Clear() {
    std::vector<SceneObject*> rest;
    for (const auto& child : World().FindScene(World().ActiveScene())->Children()) {
      if (child->Name() != "camera") rest.push_back(child.get());
    }
    for (SceneObject* object : rest) object->Destroy();
    World().Step(0);
  }

  static SpriteRef Picture(const std::string& name) { return World().System<SpriteLibrary>().Get(name); }
  // Goes on until its end, whatever happens to the card.
  static void Run(CommandDelegate command) {
    Commands::RunOn(std::move(command), World().CreateObject("host").Add<SpriteRenderer>());
  }

  // Decorations as their templates make them.
  template <class View>
  static View& Add(SceneObject& card) {
    View& view = *Instantiate(fmt::format("cards/{}", View::StaticClass().Name), &card)->template Get<View>();
    view.ChangeRenderMode(CardViewRenderMode::Front);
    return view;
  }
  template <class View, class Content>
  static View& Dress(SceneObject& card, const Content& content) {
    View& view = Add<View>(card);
    view.UpdateContent(content);
    return view;
  }
  template <class View>
  static View& Of(SceneObject& card) {
    return *card.GetBelow<View>(true);
  }
  // The face of an ordinary card, for what lies on it.
  static void Face(SceneObject& card, const std::string& rank = "7-red", const std::string& suit = "heart") {
    card.GetOrAdd<SortingGroup>();
    Dress<ValueCardView>(card, OrdinaryFace(rank, suit));
  }
};

}  // namespace Quorvel::View
