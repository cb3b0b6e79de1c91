/*
 * Finds an ease by name and evaluates it. The table holds only the In form of each way; Out and
 * InOut are mirrored from it when the ease is called.
 */
#include "engine/animation/Ease.h"

#include "base/EaseIn.h"

namespace Quorvel {
namespace {

struct NamedWay {
  std::string_view Name;
  double (*In)(double t, bool isHalf);
};
constexpr NamedWay ways[] = {
    {"Sin", [](double t, bool) { return EaseIn::Sin(t); }},
    {"Quad", [](double t, bool) { return t * t; }},
    {"Cubic", [](double t, bool) { return t * t * t; }},
    {"Quart", [](double t, bool) { return t * t * t * t; }},
    {"Quint", [](double t, bool) { return t * t * t * t * t; }},
    {"Expo", [](double t, bool) { return EaseIn::Expo(t); }},
    {"Circ", [](double t, bool) { return EaseIn::Circ(t); }},
    // One half of a way has room for half the swing, so it swings twice as far.
    {"Back", [](double t, bool isHalf) { return EaseIn::Back(t, isHalf ? 0.4 : 0.2); }},
    {"Elastic", [](double t, bool) { return EaseIn::Elastic(t); }},
    {"Bounce", [](double t, bool) { return EaseIn::Bounce(t); }},
};

}  // namespace

std::optional<ClipEase> ClipEase::Find(std::string_view name) {
  ClipEase ease;
  if (name == "Linear") return ease;
  // "InOut" must be tried before "In": "InOutSin" starts with both, and "In" would leave "OutSin",
  // which is not in the table.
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
  // Linear has no way set, so the time passes through.
  if (!way_) return t;
  const auto way = [this](double part) { return static_cast<float>(way_(part, end_ == End::InOut)); };
  switch (end_) {
    case End::In:
      return way(t);
    case End::Out:
      // Turned around in time and value: OutQuad at 0.25 is 1 - 0.75 * 0.75 = 0.4375.
      return 1 - way(1 - t);
    case End::InOut:
      // Each half runs the way at double speed and half height: InOutQuad at 0.75 is 1 - 0.5 * 0.5
      // / 2 = 0.875.
      return t < 0.5f ? way(2 * t) / 2 : 1 - way(2 - 2 * t) / 2;
  }
  return t;
}

}  // namespace Quorvel
