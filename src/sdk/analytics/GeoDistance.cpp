/*
 * Turns a place into its distances from reference points that follow from a seed. The constructor
 * draws the points once, in as many sets as dimension says. Embed then gives one number for each
 * set, in the order of the sets: the distance to the nearest point in it.
 */
#include "sdk/analytics/GeoDistance.h"

#include <cmath>
#include <numbers>

#include "base/Crypto.h"

namespace Kelvora {

std::string Coordinate::ToString() const { return fmt::format("({}, {})", Latitude, Longitude); }

AnalyticsGeoDistanceEmbedder::AnalyticsGeoDistanceEmbedder(const std::string& uniqueSeed, int dimension,
                                                           int size)
    : size_(size),
      digest_(
          Quorvel::Crypto::Hex(Quorvel::Crypto::Md5(fmt::format("{}|{}|{}", uniqueSeed, dimension, size)))) {
  std::uint32_t seed = 0;
  // Takes the highest byte first: 01 02 03 04 become 0x01020304. Without the cast a negative char
  // would set all the higher bits.
  for (const char byte : Quorvel::Crypto::Md5(uniqueSeed).substr(0, 4))
    seed = seed << 8 | static_cast<std::uint8_t>(byte);
  rngSeed_ = static_cast<std::int32_t>(seed);
  PseudoRandom random(rngSeed_);
  referenceSets_.assign(static_cast<std::size_t>(dimension),
                        std::vector<Coordinate>(static_cast<std::size_t>(size)));
  // The order of the draws must stay as it is. Another order would give other points under the
  // same digest, which only covers the seed and the two counts.
  for (auto& set : referenceSets_) {
    for (Coordinate& point : set) {
      point.Latitude = random.Uniform(-50, 75);
      point.Longitude = random.Uniform(-150, 150);
    }
  }
}

std::vector<double> AnalyticsGeoDistanceEmbedder::Embed(Coordinate place) const {
  std::vector<double> nearest;
  for (const auto& set : referenceSets_) {
    double least = std::numeric_limits<double>::infinity();
    for (const Coordinate point : set) least = std::min(least, Distance(place, point));
    nearest.push_back(least);
  }
  return nearest;
}

std::string AnalyticsGeoDistanceEmbedder::ToString() const {
  return fmt::format("GeoDistanceEmbedder(dimension={},size={},rngSeed={},embedderDigest={})",
                     referenceSets_.size(), size_, rngSeed_, digest_);
}

// Along the surface of a sphere.
double AnalyticsGeoDistanceEmbedder::Distance(Coordinate p, Coordinate q) {
  constexpr double radians = std::numbers::pi / 180, earthRadius = 6371.009;
  const double from = p.Latitude * radians, to = q.Latitude * radians;
  const double delta = (q.Longitude - p.Longitude) * radians;
  // With x as the cosine of the angle between the places, y is its sine; atan2 of both stays
  // accurate for close places, where acos of x wouldn't. From (0, 0) to (0, 90) they are 1 and 0,
  // a quarter circle of about 10007.6 km.
  const double y =
      std::hypot(std::cos(to) * std::sin(delta),
                 std::cos(from) * std::sin(to) - std::sin(from) * std::cos(to) * std::cos(delta));
  const double x = std::sin(from) * std::sin(to) + std::cos(from) * std::cos(to) * std::cos(delta);
  return std::atan2(y, x) * earthRadius;
}

}  // namespace Kelvora
