/*
 * Evaluates curves and colour gradients over ordered keys, and reads and writes both as JSON
 * lists. A reader collects the keys in a local list and sets the value only once everything fits;
 * missing slopes are worked out when all keys are known. Evaluation looks for the first key behind
 * the asked place and starts from the one before it, which works only while the keys are in order.
 */
#include "base/Curve.h"

#include "base/Records.h"

namespace Quorvel {
namespace {

// A key without slopes leans towards its neighbours, and lies level at a peak or an end: curves drawn by hand
// then never overshoot their keys.
void SmoothSlopes(std::vector<CurveKey>& keys, const std::vector<bool>& isGiven) {
  // Ends have only one neighbour, so they keep what was read, which is 0 when no slopes were
  // given.
  for (std::size_t i = 1; i + 1 < keys.size(); ++i) {
    if (isGiven[i]) continue;
    const auto slope = [&](std::size_t a) {
      const float time = keys[a + 1].Time - keys[a].Time;
      return time > 0 ? (keys[a + 1].Value - keys[a].Value) / time : 0;
    };
    const float before = slope(i - 1), after = slope(i);
    // The harmonic mean leans towards the flatter side: 1 and 3 give 1.5, not 2. Opposite signs or
    // a level side give 0, which also keeps the division away from a sum of 0.
    const float smooth = before * after <= 0 ? 0 : 2 * before * after / (before + after);
    keys[i].SlopeIn = keys[i].SlopeOut = smooth;
  }
}

bool ReadCurve(void* value, const Json& json, Reading& reading) {
  if (IsFloat(json)) {
    *static_cast<Curve*>(value) = Curve::Constant(static_cast<float>(json.Double()));
    return true;
  }
  std::vector<CurveKey> keys;
  std::vector<bool> isGiven;
  for (const Json& item : json.Items()) {
    const Json::List& parts = item.Items();
    // Compared as float, since the stored time is one: a repeated 0.1 would otherwise seem to go
    // back, as 0.1f is slightly larger than 0.1. Equal times pass and make a jump.
    if (parts.size() < 2 || !IsFloat(parts[0]) || !IsFloat(parts[1]) ||
        (!keys.empty() && static_cast<float>(parts[0].Double()) < keys.back().Time)) {
      reading.Refuse("expected keys [time, value] in the order of time");
      return false;
    }
    const auto part = [&](std::size_t i) {
      return i < parts.size() ? static_cast<float>(parts[i].Double()) : 0;
    };
    const bool isStep = parts.size() > 2 && parts[2].Text() == "step";
    // [0, 1, 2] uses 2 for both slopes; [0, 1, 2, 3] enters with 2 and leaves with 3.
    keys.push_back(
        {part(0), part(1), isStep ? 0 : part(2), isStep ? 0 : part(parts.size() > 3 ? 3 : 2), isStep});
    isGiven.push_back(parts.size() > 2);
  }
  if (!json.IsList()) {
    reading.Refuse("expected a curve");
    return false;
  }
  SmoothSlopes(keys, isGiven);
  *static_cast<Curve*>(value) = Curve(std::move(keys));
  return true;
}

Json WriteCurve(const void* value, const JsonRules&) {
  Json list = Json::MakeList();
  for (const CurveKey& key : static_cast<const Curve*>(value)->Keys()) {
    // Smooth keys are written with their computed slopes, so they count as given when read again.
    list.Add(key.Step ? Json(Json::List{key.Time, key.Value, "step"})
                      : Json(Json::List{key.Time, key.Value, key.SlopeIn, key.SlopeOut}));
  }
  return list;
}

bool ReadGradient(void* value, const Json& json, Reading& reading) {
  std::vector<GradientKey> keys;
  if (const auto color = Color::From(json.Text())) keys.push_back({0, *color});
  for (const Json& item : json.Items()) {
    const auto color = item.Items().size() == 2 ? Color::From(item.Items()[1].Text()) : std::nullopt;
    if (!color || !IsFloat(item.Items()[0]) ||
        (!keys.empty() && static_cast<float>(item.Items()[0].Double()) < keys.back().Place)) {
      reading.Refuse("expected keys [place, colour] in the order of places");
      return false;
    }
    keys.push_back({static_cast<float>(item.Items()[0].Double()), *color});
  }
  if (keys.empty() && !json.IsNull() && !json.IsList()) {
    reading.Refuse("expected a colour or a gradient");
    return false;
  }
  *static_cast<Gradient*>(value) = Gradient(std::move(keys));
  return true;
}

Json WriteGradient(const void* value, const JsonRules&) {
  Json list = Json::MakeList();
  for (const GradientKey& key : static_cast<const Gradient*>(value)->Keys()) {
    list.Add(Json::List{key.Place, key.Value.ToText()});
  }
  return list;
}

template <class T, bool (*Read)(void*, const Json&, Reading&), Json (*Write)(const void*, const JsonRules&)>
ValueType DescribeCustom() {
  static constexpr CustomAccess access{Read, Write};
  ValueType type{.Kind = ValueKind::Custom, .Size = sizeof(T), .Cpp = &typeid(T)};
  type.Custom = &access;
  return type;
}

}  // namespace

Curve::Curve(std::vector<CurveKey> keys) : keys_(std::move(keys)) {
  // Stable, so that keys of equal time keep their order, which decides the values on both sides of
  // the jump.
  std::ranges::stable_sort(keys_, {}, &CurveKey::Time);
}

Curve Curve::Line(float fromTime, float from, float toTime, float to) {
  const float slope = toTime > fromTime ? (to - from) / (toTime - fromTime) : 0;
  // Equal slopes at both ends make the cubic straight: from 10 at time 0 to 20 at time 2 they are
  // 5, and time 1 gives 15.
  return Curve({{fromTime, from, slope, slope}, {toTime, to, slope, slope}});
}

void Curve::Add(const CurveKey& key) {
  keys_.insert(std::ranges::upper_bound(keys_, key.Time, {}, &CurveKey::Time), key);
}

float Curve::Evaluate(float time) const {
  if (keys_.empty()) return 0;
  const auto next = std::ranges::upper_bound(keys_, time, {}, &CurveKey::Time);
  if (next == keys_.begin()) return keys_.front().Value;
  const CurveKey& a = *(next - 1);
  if (next == keys_.end() || a.Step) return a.Value;
  const CurveKey& b = *next;
  // The search leaves a.Time <= time < b.Time, so the length is above 0 even where keys share a
  // time. Slopes are per unit of time while t runs from 0 to 1, hence the factor.
  const float length = b.Time - a.Time, t = (time - a.Time) / length, t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * length * a.SlopeOut +
         (3 * t2 - 2 * t3) * b.Value + (t3 - t2) * length * b.SlopeIn;
}

Color Gradient::Evaluate(float place) const {
  if (keys_.empty()) return {};
  const auto next = std::ranges::upper_bound(keys_, place, {}, &GradientKey::Place);
  if (next == keys_.begin()) return keys_.front().Value;
  if (next == keys_.end()) return keys_.back().Value;
  const GradientKey& a = *(next - 1);
  return Color::Mix(a.Value, next->Value, (place - a.Place) / (next->Place - a.Place));
}

ValueType ValueTraits<Curve>::Describe() { return DescribeCustom<Curve, ReadCurve, WriteCurve>(); }
ValueType ValueTraits<Gradient>::Describe() {
  return DescribeCustom<Gradient, ReadGradient, WriteGradient>();
}

}  // namespace Quorvel
