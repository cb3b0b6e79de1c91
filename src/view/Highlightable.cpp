#include "view/Highlightable.h"

#include "commands/ColorTweens.h"
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "engine/ui/UiImage.h"

namespace Quorvel::View {

COMPONENT(Highlightable, Component, FIELDS(baseTransform_, pointerAnchor_))
COMPONENT(HighlightableGraphic, Highlightable, FIELDS(graphic_, (additionalGraphic_, MayBeUnbound)))
COMPONENT(HighlightableSpriteRenderer, Highlightable, FIELDS(spriteRenderer_))
COMPONENT(HighlightableSceneObject, Highlightable)

namespace {

constexpr double fade = 0.3;

}  // namespace

void Highlightable::OnWake() { Assert::IsNotNull(pointerAnchor_.Get(), "pointerAnchor != null"); }

// --- graphics

std::vector<Handle<UiGraphic>> HighlightableGraphic::Graphics() const {
  std::vector<Handle<UiGraphic>> graphics{graphic_};
  graphics.insert(graphics.end(), additionalGraphic_.begin(), additionalGraphic_.end());
  std::erase_if(graphics, [](const auto& graphic) { return !graphic; });
  return graphics;
}

void HighlightableGraphic::OnWake() {
  Highlightable::OnWake();
  for (const auto& graphic : Graphics()) graphic->SetEnabled(false);
}

SpriteRef HighlightableGraphic::HighlightSprite() const {
  const auto* image = dynamic_cast<const UiImage*>(graphic_.Get());
  return image ? image->GetSprite() : SpriteRef();
}

void HighlightableGraphic::ChangeHighlightSprite(SpriteRef sprite) {
  auto* image = dynamic_cast<UiImage*>(graphic_.Get());
  if (!image) return;
  image->SetSprite(std::move(sprite));
  image->SetNativeSize();
}

void HighlightableGraphic::SetShown(bool isShown) {
  for (const auto& graphic : Graphics()) graphic->Object().SetActive(isShown);
}

void HighlightableGraphic::SetHighlightColor(Component& host, std::optional<Color> color) {
  oldAnimation_.Stop();
  const std::vector<Handle<UiGraphic>> graphics = Graphics();
  CommandList fades;
  for (const auto& graphic : graphics) {
    if (color) {
      graphic->SetTint(*color);
      graphic->SetEnabled(false);
    }
    AlphaOf(graphic).SetValue(color ? 0 : 1);
    fades.push_back(Commands::AlphaTo(graphic, color ? 1 : 0, fade, Ease::InOutSin()));
  }
  const auto enable = [graphics](bool isEnabled) {
    for (const auto& graphic : graphics) {
      if (graphic) graphic->SetEnabled(isEnabled);
    }
  };
  if (!IsActiveAndEnabled() || !host.IsActiveAndEnabled()) return enable(false);  // it may come back
  oldAnimation_ = Commands::RunOnUnscaled(
      color ? Commands::Sequence(Commands::Do([=] { enable(true); }), Commands::Parallel(std::move(fades)))
            : Commands::Sequence(Commands::Parallel(std::move(fades)), Commands::Do([=] { enable(false); })),
      host);
}

// --- cards

void HighlightableSpriteRenderer::OnWake() {
  Highlightable::OnWake();
  if (spriteRenderer_) spriteRenderer_->SetEnabled(false);
}

void HighlightableSpriteRenderer::SetHighlightColor(Component&, std::optional<Color> color) {
  oldAnimation_.Stop();
  const Handle<SpriteRenderer> glow = spriteRenderer_;
  SceneObject& object = glow->Object();
  if (color) {
    glow->SetTint(*color);
    glow->SetEnabled(false);
  }
  glow->SetAlpha(color ? 0 : 1);
  object.SetLocalScale(glm::vec3(color ? 0 : 1));
  if (!IsActiveAndEnabled()) return glow->SetEnabled(false);
  const auto enable = [glow](bool isEnabled) { return Commands::Enable(glow, isEnabled); };
  oldAnimation_ = Commands::RunOnUnscaled(
      color ? Commands::Sequence(
                  enable(true),
                  Commands::Parallel(Commands::AlphaTo(glow, 1, fade, Ease::InOutSin()),
                                     Commands::ScaleTo(object, glm::vec3(1), fade, Ease::OutBounce())))
            : Commands::Sequence(
                  Commands::Parallel(Commands::AlphaTo(glow, 0, fade, Ease::InOutSin()),
                                     Commands::ScaleTo(object, glm::vec3(0), fade, Ease::InOutSin())),
                  enable(false)),
      *this);
}

}  // namespace Quorvel::View
