#include <set>

#include "engine/animation/Animator.h"
#include "engine/template/Template.h"
#include "engine/template/TemplateReader.h"
#include "engine/text/Label.h"
#include "engine/text/RichText.h"
#include "engine/ui/UiRect.h"
#include "tests/fuzz/Fuzz.h"

using namespace Quorvel;
using namespace Quorvel::Fuzz;

namespace {

Engine& World() {
  // Never ends: what its services share ends before it would.
  static Engine& engine = *new Engine({.Assets = GAME_ASSETS_FOLDER, .Packed = GAME_PACKED_FOLDER});
  return engine;
}

}  // namespace

FUZZ(template, IsJson::Yes) {
  const auto json = Json::Parse(text, Json::Comments::Allow);
  if (!json) return;
  Engine& world = World();
  TemplateReader reader(world.System<TemplateSystem>(), "fuzzed");
  const Template made("fuzzed", reader.Read(*json));
  const Handle<SceneObject> object(made.Instantiate());
  object->Walk([](SceneObject& part) { part.SetActive(true); });
  for (int i = 0; i < 3; ++i) world.Step(1.0 / 60);
  if (object) object->Destroy();  // effects may have ended by themselves
  world.Step(1.0 / 60);
}

FUZZ(clip, IsJson::Yes) {
  const auto json = Json::Parse(text, Json::Comments::Allow);
  if (!json) return;
  Engine& world = World();
  std::vector<std::string> problems;
  const ControllerRef controller = world.System<ControllerSystem>().Read("fuzzed", *json, &problems);
  SceneObject& root = world.CreateObject("root");
  const Handle<SceneObject> alive(root);
  root.Add<UiRect>();
  root.Add<Label>().SetText("text");
  std::set<std::string> names;  // what the clip moves
  for (const ClipLayer& layer : controller->Layers) {
    for (const ClipState& state : layer.States) {
      for (const ClipTrack& track : state.Tracks) names.insert(track.Path.substr(0, track.Path.find('/')));
    }
  }
  for (const std::string& name : names) {
    if (name.empty() || name == "." || root.Children().size() > 20) continue;
    world.CreateObject(name, &root).Add<UiRect>();
    world.CreateObject("sprite", root.Children().back().get()).Add<Label>();
  }
  Animator& animator = root.Add<Animator>();
  animator.SetController(controller);
  for (int i = 0; i < 4; ++i) world.Step(i == 2 ? 0.3 : 1.0 / 60);
  for (const Controller::Parameter& parameter : controller->Parameters) {
    if (parameter.Kind == Controller::ParameterKind::Trigger) animator.SetTrigger(parameter.Name);
    if (parameter.Kind == Controller::ParameterKind::Float) animator.SetFloat(parameter.Name, 1e30f);
    world.Step(1.0 / 60);
  }
  for (const ClipState& state : controller->Layers[0].States) {
    animator.Play(state.Name);
    world.Step(0.2);
  }
  root.Destroy();
  world.Step(1.0 / 60);
}

FUZZ(richtext, IsJson::No) {
  const auto runs = ParseTags(text);
  std::size_t length = 0;
  for (const TextRun& run : runs) length += run.Text.size();
  Check(length <= text.size(), "more text than was given");
  for (const TextRun& run : ParseTags(WithoutTags(text)))
    Check(run.Sprite.empty() && run.Look == TextLook(), "a tag of a player lives");
  static Label& label = World().CreateObject("label").Add<Label>();
  label.SetText(std::string(text));
  label.PreferredSize(300);
  label.SetBox({300, 200});
  label.LineCount();
  label.LastCharacterCorners();
  label.CaretAt(text.size() / 2);
}
