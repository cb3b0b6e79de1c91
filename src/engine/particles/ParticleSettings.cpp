/*
 * Describes to the record system how particle settings are read from and written to documents.
 * ParticleRange needs its own reader and writer because it has two forms; the other types just
 * pair fields with their names.
 */
#include "engine/particles/ParticleSettings.h"

#include "base/Records.h"

namespace Quorvel {

ValueType ValueTraits<ParticleRange>::Describe() {
  // Static, because the returned type keeps a pointer to it.
  static constexpr CustomAccess access{
      [](void* value, const Json& json, Reading& reading) {
        const Json::List& ends = json.Items();
        if (json.IsNumber()) {
          *static_cast<ParticleRange*>(value) = static_cast<float>(json.Double());
        } else if (ends.size() == 2 && ends[0].IsNumber() && ends[1].IsNumber()) {
          *static_cast<ParticleRange*>(value) = {static_cast<float>(ends[0].Double()),
                                                 static_cast<float>(ends[1].Double())};
        } else {
          // Both branches above assign only after their checks, so a refused value leaves the
          // range as it was.
          reading.Refuse("expected a number or [low, high]");
          return false;
        }
        return true;
      },
      [](const void* value, const JsonRules&) {
        const auto& range = *static_cast<const ParticleRange*>(value);
        // Equal ends are written as one number, so [3, 3] comes back as 3.
        return range.Low == range.High ? Json(range.Low) : Json(Json::List{range.Low, range.High});
      }};
  ValueType type{.Kind = ValueKind::Custom, .Size = sizeof(ParticleRange), .Cpp = &typeid(ParticleRange)};
  type.Custom = &access;
  return type;
}

ENUM(EmitterKind, Point, Circle, Box, Frame, Cone)
RECORD(ParticleBurst, (Time, As("time")), (Count, As("count")), (Cycles, As("cycles")),
       (Interval, As("interval")))
RECORD(EmitterShape, (Kind, As("kind")), (Size, As("size")), (Radius, As("radius")), (Angle, As("angle")))
RECORD(ParticleTrail, (Enabled, As("enabled")), (Seconds, As("seconds")), (Width, As("width")),
       (Tint, As("color")))

}  // namespace Quorvel
