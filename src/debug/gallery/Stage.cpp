#include "commands/Commands.h"
#include "debug/gallery/Gallery.h"
#include "engine/animation/Animator.h"
#include "engine/Engine.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/template/Template.h"

namespace Quorvel {

COMPONENT(StageSamples, Component, FIELDS(content_))
COMPONENT(EffectSamples, StageSamples)
COMPONENT(ClipSamples, StageSamples)

namespace {

bool HasClips(const TemplateNode& node) {
  return std::ranges::any_of(node.Components,
                             [](const auto& one) { return one.Type->IsA(typeid(Animator)); }) ||
         std::ranges::any_of(node.Children, HasClips);
}

// Others wait for code that emits.
bool SparksByItself(const TemplateNode& node) {
  const auto sparks = [](const TemplateComponent& one) {
    return one.Type->IsA(typeid(ParticleSystem)) && one.Set["playsByItself"].Bool(true) &&
           one.Set["emits"].Bool(true);
  };
  return node.Active &&
         (std::ranges::any_of(node.Components, sparks) || std::ranges::any_of(node.Children, SparksByItself));
}

}  // namespace

void StageSamples::AddCell(const std::string& path) {
  SceneObject* cell = Instantiate("gallery/StageCell", content_.Get());
  Label* caption = cell->Find("caption")->Get<Label>();
  caption->SetText(path.substr(path.rfind('/') + 1));
  cells_.push_back({path, cell->Find("stage/place"), caption});
}

SceneObject& StageSamples::Show(const Cell& cell, float scale) const {
  SceneObject& made = *Instantiate(cell.Template, cell.Place.Get());
  made.SetLocalScale(glm::vec3(scale));  // things of the world count in units a hundred times as large
  return made;
}

void EffectSamples::OnWake() {
  TemplateSystem& templates = GetEngine().System<TemplateSystem>();
  for (const std::string& path : templates.AllPaths()) {
    if (path.starts_with("effects/") && SparksByItself(templates.Load(path)->Root())) AddCell(path);
  }
}
void EffectSamples::OnEnabled() {
  for (const Cell& cell : cells_) StartRoutine(Repeat(cell));
}
Routine EffectSamples::Repeat(Cell cell) {
  co_yield nullptr;  // until the cell has its place
  for (;;) {
    const Handle<SceneObject> made = Show(cell, 80);
    co_yield Commands::WaitForSeconds(1.8);
    if (made) made->Destroy();
  }
}

void ClipSamples::OnWake() {
  TemplateSystem& templates = GetEngine().System<TemplateSystem>();
  for (const std::string& path : templates.AllPaths()) {
    if (path.starts_with("cards/") && HasClips(templates.Load(path)->Root())) AddCell(path);
  }
}
void ClipSamples::OnEnabled() {
  for (const Cell& cell : cells_) StartRoutine(PlayAll(cell));
}
Routine ClipSamples::PlayAll(Cell cell) {
  const std::string name = cell.Caption->Text();
  for (;;) {
    const Handle<SceneObject> made = Show(cell, 120);
    made->SetLocalEulerAngles({0, 180, 0});  // cards show their front when they are turned
    const Handle<Animator> animator = made->GetBelow<Animator>(true);
    if (!animator) co_return;
    const ControllerRef controller = animator->GetController();
    for (const ClipState& state : controller->Layers.front().States) {
      if (!animator) break;
      cell.Caption->SetText(name + "\n" + state.Name);
      animator->Play(state.Name);
      co_yield Commands::WaitForSeconds(std::max(0.5, state.Length + 0.3));
    }
    if (made) made->Destroy();
  }
}

}  // namespace Quorvel
