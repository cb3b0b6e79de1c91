#include "commands/ColorTweens.h"

#include "commands/Shakes.h"

namespace Quorvel {
namespace {

MaterialRef MaterialOf(Handle<Renderer> renderer) {
  if (!renderer) throw ArgumentNullError("renderer");
  return renderer->OwnMaterial();
}

MaterialRef MaterialOf(Handle<SceneObject> sceneObject) {
  if (!sceneObject) throw ArgumentNullError("sceneObject");
  Renderer* renderer = sceneObject->Get<Renderer>();
  if (!renderer) throw InvalidOperationError(fmt::format("{} has no renderer", sceneObject->Path()));
  return renderer->OwnMaterial();
}

}  // namespace

Ref<float> AlphaOf(Handle<SceneObject> sceneObject) { return ToAlphaRef(ColorOf(sceneObject)); }
Ref<float> AlphaOf(MaterialRef material) { return ToAlphaRef(ColorOf(std::move(material))); }
Ref<float> AlphaOf(Handle<Renderer> renderer) { return ToAlphaRef(ColorOf(renderer)); }
Ref<float> AlphaOf(Handle<SpriteRenderer> renderer) { return ToAlphaRef(ColorOf(renderer)); }
Ref<float> AlphaOf(Handle<UiGraphic> graphic) { return ToAlphaRef(ColorOf(graphic)); }
Ref<float> AlphaOf(Handle<CanvasGroup> group) { return ToAlphaRef(group); }
Ref<float> AlphaOf(Ref<Color> color) { return ToAlphaRef(color); }

Ref<Color> ColorOf(Handle<SceneObject> sceneObject) { return ToColorRef(MaterialOf(sceneObject)); }
Ref<Color> ColorOf(MaterialRef material) { return ToColorRef(std::move(material)); }
Ref<Color> ColorOf(Handle<Renderer> renderer) { return ToColorRef(MaterialOf(renderer)); }
Ref<Color> ColorOf(Handle<SpriteRenderer> renderer) { return ToColorRef(renderer); }
Ref<Color> ColorOf(Handle<UiGraphic> graphic) { return ToColorRef(graphic); }
Ref<Color> ColorOf(Ref<Color> color) { return color; }

Ref<float> Commands::AlphaRef(MaterialRef material, std::string propertyName) {
  const Material::Property property = Material::PropertyOf(propertyName);
  return ToAlphaRef(Ref<Color>([=] { return material->ColorOf(property); },
                               [=](const Color& color) { material->SetColor(property, color); }));
}

CommandDelegate Commands::AlphaTo(Handle<Renderer> renderer, float endAlpha, double duration,
                                  CommandEase ease, const std::string& propertyName) {
  return ChangeTo(AlphaRef(MaterialOf(renderer), propertyName), endAlpha, duration, std::move(ease));
}

CommandDelegate Commands::TintTo(Ref<Color> color, const Color& endColor, double duration, CommandEase ease) {
  auto start = std::make_shared<Color>();
  return Sequence(
      Do([=] { *start = color.Value(); }),
      Duration(
          [=](double t) {
            color.SetValue(Color::Mix(*start, endColor, static_cast<float>(std::clamp(t, 0.0, 1.0))));
          },
          duration, std::move(ease)));
}

CommandDelegate Commands::TintFrom(Ref<Color> color, const Color& startColor, double duration,
                                   CommandEase ease) {
  auto end = std::make_shared<Color>();
  return Sequence(
      Do([=] { *end = color.Value(); }),
      Duration(
          [=](double t) {
            color.SetValue(Color::Mix(startColor, *end, static_cast<float>(std::clamp(t, 0.0, 1.0))));
          },
          duration, std::move(ease)));
}

CommandDelegate Commands::TintBy(Ref<Color> color, const Color& offset, double duration, CommandEase ease) {
  auto lastT = std::make_shared<double>(0);
  return Sequence(Do([=] { *lastT = 0; }),
                  Duration(
                      [=](double t) {
                        const auto step = static_cast<float>(t - *lastT);
                        const Color now = color.Value();
                        color.SetValue({now.R + offset.R * step, now.G + offset.G * step,
                                        now.B + offset.B * step, now.A + offset.A * step});
                        *lastT = t;
                      },
                      duration, std::move(ease)));
}

CommandDelegate Commands::AlphaHighlightPulse(Handle<UiGraphic> graphic, float maxAlpha, float timeUp,
                                              float timeDown) {
  return Sequence(AlphaTo(graphic, maxAlpha, timeUp, Ease::InOutSin()),
                  AlphaTo(graphic, 0, timeDown, Ease::InOutSin()));
}

CommandDelegate Commands::ShakeCam(Handle<Camera> cam) {
  const Ref<float> size = ToOrthographicSize(cam);
  return ShakeBy(size, size.Value(), false);
}

}  // namespace Quorvel
