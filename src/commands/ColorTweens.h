#pragma once

#include "commands/ObjectRefs.h"
#include "commands/ValueTweens.h"

// Fades and tints. An alpha follows an ease that overshoots; a tint to or from a colour stays between its
// ends.
namespace Quorvel {

// The opacity, and the colour, of whatever can be faded: a renderer's material is its own and fades alone.
Ref<float> AlphaOf(Handle<SceneObject> sceneObject);  // through its first renderer
Ref<float> AlphaOf(MaterialRef material);
Ref<float> AlphaOf(Handle<Renderer> renderer);
Ref<float> AlphaOf(Handle<SpriteRenderer> renderer);
Ref<float> AlphaOf(Handle<UiGraphic> graphic);
Ref<float> AlphaOf(Handle<CanvasGroup> group);
Ref<float> AlphaOf(Ref<Color> color);
Ref<Color> ColorOf(Handle<SceneObject> sceneObject);
Ref<Color> ColorOf(MaterialRef material);
Ref<Color> ColorOf(Handle<Renderer> renderer);
Ref<Color> ColorOf(Handle<SpriteRenderer> renderer);
Ref<Color> ColorOf(Handle<UiGraphic> graphic);
Ref<Color> ColorOf(Ref<Color> color);

// 0 to 1 for 0 to 255. Writing drops the fraction and keeps the low eight bits.
Ref<double> AlphaOf(Ref<ByteColor> color);

namespace Commands {

// The alpha of a named colour of a material.
Ref<float> AlphaRef(MaterialRef material, std::string propertyName);

// Targets are what AlphaOf and ColorOf take, components by their handle.
template <class Target>
CommandDelegate AlphaTo(const Target& target, float endAlpha, double duration, CommandEase ease = {}) {
  return ChangeTo(AlphaOf(target), endAlpha, duration, std::move(ease));
}
template <class Target>
CommandDelegate AlphaBy(const Target& target, float offset, double duration, CommandEase ease = {}) {
  return ChangeBy(AlphaOf(target), offset, duration, std::move(ease));
}
template <class Target>
CommandDelegate AlphaFrom(const Target& target, float startAlpha, double duration, CommandEase ease = {}) {
  return ChangeFrom(AlphaOf(target), startAlpha, duration, std::move(ease));
}
// Through a named colour of the renderer's material.
CommandDelegate AlphaTo(Handle<Renderer> renderer, float endAlpha, double duration, CommandEase ease,
                        const std::string& propertyName);

// Colours of bytes. Their alphas are given as bytes, but for the start of AlphaFrom, from 0 to 1. Each tick
// drops the fraction: an offset smaller than the number of ticks may change nothing.
CommandDelegate AlphaTo(Ref<ByteColor> color, std::uint8_t endAlpha, double duration, CommandEase ease = {});
CommandDelegate AlphaBy(Ref<ByteColor> color, std::uint8_t offset, double duration, CommandEase ease = {});
CommandDelegate AlphaFrom(Ref<ByteColor> color, float startAlpha, double duration, CommandEase ease = {});
CommandDelegate TintTo(Ref<ByteColor> color, ByteColor endColor, double duration, CommandEase ease = {});
CommandDelegate TintBy(Ref<ByteColor> color, ByteColor offset, double duration, CommandEase ease = {});
CommandDelegate TintFrom(Ref<ByteColor> color, ByteColor startColor, double duration, CommandEase ease = {});

CommandDelegate TintTo(Ref<Color> color, const Color& endColor, double duration, CommandEase ease = {});
CommandDelegate TintBy(Ref<Color> color, const Color& offset, double duration, CommandEase ease = {});
CommandDelegate TintFrom(Ref<Color> color, const Color& startColor, double duration, CommandEase ease = {});
template <class Target>
CommandDelegate TintTo(const Target& target, const Color& endColour, double duration, CommandEase ease = {}) {
  return TintTo(ColorOf(target), endColour, duration, std::move(ease));
}
template <class Target>
CommandDelegate TintBy(const Target& target, const Color& offset, double duration, CommandEase ease = {}) {
  return TintBy(ColorOf(target), offset, duration, std::move(ease));
}
template <class Target>
CommandDelegate TintFrom(const Target& target, const Color& startColour, double duration,
                         CommandEase ease = {}) {
  return TintFrom(ColorOf(target), startColour, duration, std::move(ease));
}

// Up to maxAlpha and back to nothing.
CommandDelegate AlphaHighlightPulse(Handle<UiGraphic> graphic, float maxAlpha, float timeUp, float timeDown);

// Shakes the view and leaves it as it was when the command was made.
CommandDelegate ShakeCam(Handle<Camera> cam);

}  // namespace Commands
}  // namespace Quorvel
