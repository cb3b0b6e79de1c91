#include "engine/animation/Ease.h"

#include <numbers>

namespace Quorvel {
namespace {

constexpr float pi = std::numbers::pi_v<float>;

float Bounce(float t) {
  constexpr float steepness = 7.5625f;
  for (const auto& [end, middle, floor] :
       {std::array{1.0f, 0.0f, 0.0f}, std::array{2.0f, 1.5f, 0.75f}, std::array{2.5f, 2.25f, 0.9375f}}) {
    if (t < end / 2.75f) return steepness * (t - middle / 2.75f) * (t - middle / 2.75f) + floor;
  }
  return steepness * (t - 2.625f / 2.75f) * (t - 2.625f / 2.75f) + 0.984375f;
}

struct NamedWay {
  std::string_view Name;
  float (*In)(float t, bool isHalf);
};
constexpr NamedWay ways[] = {
    {"Sin", [](float t, bool) { return 1 - std::cos(t * pi / 2); }},
    {"Quad", [](float t, bool) { return t * t; }},
    {"Cubic", [](float t, bool) { return t * t * t; }},
    {"Quart", [](float t, bool) { return t * t * t * t; }},
    {"Quint", [](float t, bool) { return t * t * t * t * t; }},
    {"Expo", [](float t, bool) { return t == 0 ? 0 : std::exp2(10 * (t - 1)); }},
    {"Circ", [](float t, bool) { return 1 - std::sqrt(std::max(0.0f, 1 - t * t)); }},
    // One half of a way has room for half the swing, so it swings twice as far.
    {"Back", [](float t, bool isHalf) { return t * t * t - std::sin(pi * t) * (isHalf ? 0.4f : 0.2f) * t; }},
    {"Elastic",
     [](float t, bool) {
       if (t == 0 || t == 1) return t;
       return std::exp2(10 * (t - 1)) * std::sin((t - 1 - 0.075f) * -2 * pi / 0.3f);
     }},
    {"Bounce", [](float t, bool) { return 1 - Bounce(1 - t); }},
};

}  // namespace

std::optional<ClipEase> ClipEase::Find(std::string_view name) {
  ClipEase ease;
  if (name == "Linear") return ease;
  for (const auto& [prefix, end] :
       {std::pair(std::string_view("InOut"), End::InOut), std::pair(std::string_view("In"), End::In),
        std::pair(std::string_view("Out"), End::Out)}) {
    if (!name.starts_with(prefix)) continue;
    const auto way = std::ranges::find(ways, name.substr(prefix.size()), &NamedWay::Name);
    if (way == std::end(ways)) return std::nullopt;
    ease.way_ = way->In;
    ease.end_ = end;
    return ease;
  }
  return std::nullopt;
}

float ClipEase::operator()(float t) const {
  if (!way_) return t;
  switch (end_) {
    case End::In:
      return way_(t, false);
    case End::Out:
      return 1 - way_(1 - t, false);
    case End::InOut:
      return t < 0.5f ? way_(2 * t, true) / 2 : 1 - way_(2 - 2 * t, true) / 2;
  }
  return t;
}

}  // namespace Quorvel
