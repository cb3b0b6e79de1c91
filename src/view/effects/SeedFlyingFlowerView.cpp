/*
 * Puts a theme's four sprites on the parts of a flower and builds the command that carries it to a
 * target. Waking checks the themes, their sprites and the four renderers once, so UpdateContent
 * only has to handle a colour without a theme, for which it leaves the sprites as they are.
 */
#include "view/effects/SeedFlyingFlowerView.h"

#include "commands/TransformTweens.h"

namespace Quorvel::View {

using FlyingFlowerTheme = SeedFlyingFlowerView::SeedConstraintTheme;
RECORD_OF(FlyingFlowerTheme, ColorTheme, flowerBack, flowerL, flowerR, flowerFront)
COMPONENT(SeedFlyingFlowerView, Component,
          FIELDS(flyAnimator_, colors_, flowerBack_, flowerL_, flowerR_, flowerFront_))

void SeedFlyingFlowerView::OnWake() {
  CheckThemes(colors_);
  for (const SeedConstraintTheme& theme : colors_) {
    for (const SpriteRef& sprite : {theme.flowerBack, theme.flowerL, theme.flowerR, theme.flowerFront}) {
      Assert::IsNotNull(sprite, "a flower of the theme");
    }
  }
  for (const SpriteRendererRef& flower : {flowerBack_, flowerL_, flowerR_, flowerFront_}) {
    Assert::IsNotNull(flower, "a flower");
  }
}

void SeedFlyingFlowerView::UpdateContent(SeedColors color) {
  const SeedConstraintTheme* theme = ApplyTheme(colors_, color);
  if (!theme) return;
  TakeSprite(flowerBack_, theme->flowerBack);
  TakeSprite(flowerL_, theme->flowerL);
  TakeSprite(flowerR_, theme->flowerR);
  TakeSprite(flowerFront_, theme->flowerFront);
}

CommandDelegate SeedFlyingFlowerView::FlyTo(Handle<SceneObject> target) {
  // The divisor is a double to keep fractions of a second: 90 frames would take 1.5 s, where whole
  // numbers would give 1.
  return Commands::MoveTo(&Object(), target->Position(), FlyDuration / 60.0);
}

}  // namespace Quorvel::View
