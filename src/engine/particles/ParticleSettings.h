#pragma once

#include "base/Curve.h"
#include "base/Random.h"
#include "base/Vectors.h"

namespace Quorvel {

// Drawn anew for each particle. In documents one number or [low, high].
struct ParticleRange {
  float Low = 0, High = 0;
  ParticleRange() = default;
  ParticleRange(float value) : Low(value), High(value) {}
  ParticleRange(float low, float high) : Low(low), High(high) {}
  float Draw(Random& random) const { return Low == High ? Low : random.Range(Low, High); }
  friend ParticleRange operator*(const ParticleRange& range, float factor) {
    return {range.Low * factor, range.High * factor};
  }
};
template <>
struct ValueTraits<ParticleRange> {
  static ValueType Describe();
};

// Several particles at once: `Cycles` times, `Interval` seconds apart, in each round of the system.
struct ParticleBurst {
  float Time = 0;
  ParticleRange Count = 10;
  int Cycles = 1;
  float Interval = 0.1f;
};

// Where particles begin and which way they go, in the plane of the system's object.
enum class EmitterKind {
  Point,   // to all sides
  Circle,  // anywhere in Radius, outwards
  Box,     // anywhere in Size, upwards
  Frame,   // on the edge of Size's rectangle, upwards
  Cone     // from a base of Radius, up to Angle degrees away from upwards
};
struct EmitterShape {
  EmitterKind Kind = EmitterKind::Point;
  glm::vec3 Size{1};
  float Radius = 0;
  float Angle = 25;
};

// A tail behind each particle.
struct ParticleTrail {
  bool Enabled = false;
  float Seconds = 0.3f;  // its age at the end
  float Width = 0.5f;    // at the particle, as a part of its size; it ends in a point
  Color Tint;            // on top of the particle's own
};

struct Particle {
  glm::vec3 Position{0}, Velocity{0};  // in the world, or in the object's space, as the system's Space says
  float Lifetime = 1, Remaining = 1;   // seconds
  float Size = 1;                      // before SizeOverLife
  float Turn = 0, Spin = 0;            // degrees, and degrees a second
  Color Tint;                          // before ColorOverLife
  float Age() const { return 1 - Remaining / Lifetime; }  // 0 to 1
};

}  // namespace Quorvel
