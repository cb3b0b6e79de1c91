#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Kelvora {

struct Coordinate {  // in degrees
  double Latitude = 0, Longitude = 0;
  std::string ToString() const;
};

// A sequence of numbers that is the same on every device.
class PseudoRandom {
 public:
  explicit PseudoRandom(std::int32_t seed) : state_(static_cast<std::uint32_t>(seed)) {}
  std::uint32_t Next() { return state_ = state_ * 0x915F77F5u + 0x3C6EF35Fu; }
  double Uniform(double min, double max) { return (max - min) * (Next() * 0x1p-32) + min; }

 private:
  std::uint32_t state_;
};

// Tells how far two players are from one another without telling where they are: a place becomes its
// distances to some points that only this installation knows. Only lists with the same digest can be
// compared.
class AnalyticsGeoDistanceEmbedder {
 public:
  explicit AnalyticsGeoDistanceEmbedder(const std::string& uniqueSeed, int dimension = 10, int size = 2);

  const std::string& EmbedderDigest() const { return digest_; }
  std::vector<double> Embed(Coordinate place) const;  // kilometres
  static double Distance(Coordinate p, Coordinate q);
  const std::vector<std::vector<Coordinate>>& ReferenceSets() const { return referenceSets_; }
  std::string ToString() const;

 private:
  int size_;
  std::int32_t rngSeed_ = 0;
  std::string digest_;
  std::vector<std::vector<Coordinate>> referenceSets_;
};

}  // namespace Kelvora
