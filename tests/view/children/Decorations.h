/*
 * Gives view tests an engine, logs for sounds and taps, and helpers that build a view from its
 * template, let time pass and read the result. Make puts a view on the bare Card, while MakeOnCard
 * goes through MakeCard and Add to hang it on a whole card.
 */
#pragma once

#include <gtest/gtest.h>

#include "commands/CommandBehaviour.h"
#include "engine/template/Template.h"
#include "tests/kit/PackedFolder.h"
#include "tests/view/Fakes.h"
#include "view/CardView.h"

namespace Quorvel::View {

// Decorations as their templates make them, on a bare object or on a whole card.
struct Decorations : testing::Test {
  template <class View>
  View& Make(CardViewRenderMode mode = CardViewRenderMode::Front) {
    // The template carries the name of the class, as in cards/IceCardView, and must have that view
    // on its root.
    View& view = *Instantiate(fmt::format("cards/{}", View::StaticClass().Name), &Card)->template Get<View>();
    view.ChangeRenderMode(mode);
    return view;
  }
  CardView& MakeCard(int id, const glm::vec3& position, float angle = 0) {
    CardView& card = *Instantiate("cards/Card")->Get<CardView>();
    card.Init(&Taps, id, false, 0, 0);
    card.InitPositionAndRotation(position, {0, 180, angle});
    card.ActivateContent(CardViewRenderMode::Front);
    return card;
  }
  template <class View>
  View& Add(CardView& card) {
    const std::string path = fmt::format("cards/{}", View::StaticClass().Name);
    return *card.GetOrAddChildView<View>(World.System<TemplateSystem>().Load(path));
  }
  template <class View>
  View& MakeOnCard() {
    return Add<View>(MakeCard(1, {1, 2, 0}));
  }

  // The nearest node of that name.
  static SceneObject& Node(const Component& view, std::string_view name) {
    SceneObject* found = nullptr;
    view.Object().Walk([&](SceneObject& object) {
      // Keeps the first match of the walk, since a name may occur again further down.
      if (!found && object.Name() == name) found = &object;
    });
    if (!found) throw std::runtime_error(fmt::format("there is no node '{}'", name));
    return *found;
  }
  static SpriteRenderer& Sprite(const Component& view, std::string_view name) {
    return *Node(view, name).Get<SpriteRenderer>();
  }
  static std::string State(const Component& view) {
    return view.Object().GetBelow<Animator>(true)->CurrentState().Name;
  }
  void Frames(int count) {
    // One step is a sixtieth of a second, so 45 frames are 0.75 seconds.
    for (int i = 0; i < count; ++i) World.Step(1.0 / 60);
  }
  void Run(CommandDelegate command) { Commands::RunOn(std::move(command), Host); }

  // Members are built in this order, and Card and Host are made from World, so World must stay
  // above them.
  Engine World{{.Assets = "assets", .Packed = PackedFolder}};
  SoundLog Audio;
  TapLog Taps;
  SceneObject& Card = World.CreateObject("card");
  // Commands run on this separate object, not on the view or card under test, which a test may
  // switch off.
  Component& Host = World.CreateObject("host").Add<SpriteRenderer>();
};

}  // namespace Quorvel::View
