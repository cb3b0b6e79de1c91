#include "engine/text/GlyphField.h"

namespace Quorvel {
namespace {

constexpr int MaxSide = 512;

struct Crossing {
  float X;
  int Direction;
};

// The smallest squared distance to the outline for each pixel, looking only at pixels near each line.
std::vector<float> SquaredDistances(std::span<const OutlineLine> lines, int width, int height, float reach) {
  std::vector<float> nearest(static_cast<std::size_t>(width) * height, reach * reach);
  for (const OutlineLine& line : lines) {
    const glm::vec2 along = line.To - line.From;
    const float length2 = glm::dot(along, along);
    const float inverse = length2 > 0 ? 1 / length2 : 0;
    const auto first = [&](float low) { return std::max(0, static_cast<int>(low - reach)); };
    const auto last = [&](float high, int limit) {
      return std::min(limit, static_cast<int>(high + reach) + 1);
    };
    const int x0 = first(std::min(line.From.x, line.To.x));
    const int x1 = last(std::max(line.From.x, line.To.x), width);
    const int y0 = first(std::min(line.From.y, line.To.y));
    const int y1 = last(std::max(line.From.y, line.To.y), height);
    for (int y = y0; y < y1; ++y) {
      float* row = nearest.data() + static_cast<std::size_t>(y) * width;
      const float fromY = static_cast<float>(y) + 0.5f - line.From.y;
      for (int x = x0; x < x1; ++x) {
        const float fromX = static_cast<float>(x) + 0.5f - line.From.x;
        const float t = std::min(1.0f, std::max(0.0f, (fromX * along.x + fromY * along.y) * inverse));
        const float dx = fromX - t * along.x, dy = fromY - t * along.y;
        row[x] = std::min(row[x], dx * dx + dy * dy);
      }
    }
  }
  return nearest;
}

}  // namespace

GlyphField MakeGlyphField(std::span<const OutlineLine> outline, float pixelsPerEm, float weight) {
  GlyphField field;
  if (outline.empty()) return field;
  glm::vec2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
  for (const OutlineLine& line : outline) {
    low = glm::min(low, glm::min(line.From, line.To));
    high = glm::max(high, glm::max(line.From, line.To));
  }
  const float border = FieldReach + weight;
  const glm::vec2 size = (high - low + 2 * border) * pixelsPerEm;
  if (!(size.x <= MaxSide && size.y <= MaxSide)) return field;  // not a number, either
  field.Width = static_cast<int>(std::ceil(size.x));
  field.Height = static_cast<int>(std::ceil(size.y));
  const glm::vec2 origin = low - border;  // the lower left corner
  const glm::vec2 corner = origin + glm::vec2(field.Width, field.Height) / pixelsPerEm;
  field.Box = {origin, corner};

  // In pixels, y down.
  std::vector<OutlineLine> lines(outline.begin(), outline.end());
  for (OutlineLine& line : lines) {
    for (glm::vec2* point : {&line.From, &line.To}) {
      *point = {(point->x - origin.x) * pixelsPerEm, (corner.y - point->y) * pixelsPerEm};
    }
  }
  const float reach = FieldReach * pixelsPerEm;
  const float bolder = weight * pixelsPerEm;
  const std::vector<float> distances = SquaredDistances(lines, field.Width, field.Height, reach + bolder);

  field.Pixels.resize(distances.size());
  std::vector<Crossing> crossings;
  for (int y = 0; y < field.Height; ++y) {
    const float center = static_cast<float>(y) + 0.5f;
    crossings.clear();
    for (const OutlineLine& line : lines) {
      if ((line.From.y <= center) == (line.To.y <= center)) continue;
      const float t = (center - line.From.y) / (line.To.y - line.From.y);
      crossings.push_back({line.From.x + t * (line.To.x - line.From.x), line.To.y > line.From.y ? 1 : -1});
    }
    std::sort(crossings.begin(), crossings.end(),
              [](const Crossing& a, const Crossing& b) { return a.X < b.X; });
    std::size_t next = 0;
    int winding = 0;
    for (int x = 0; x < field.Width; ++x) {
      while (next < crossings.size() && crossings[next].X <= static_cast<float>(x) + 0.5f) {
        winding += crossings[next++].Direction;
      }
      const std::size_t place = static_cast<std::size_t>(y) * field.Width + x;
      const float distance = std::sqrt(distances[place]) * (winding != 0 ? 1.0f : -1.0f) + bolder;
      field.Pixels[place] =
          static_cast<std::uint8_t>(std::clamp(std::lround(128 + distance / reach * 127.5f), 0l, 255l));
    }
  }
  return field;
}

std::vector<OutlineLine> MissingGlyphOutline() {
  std::vector<OutlineLine> lines;
  const auto add = [&lines](glm::vec2 low, glm::vec2 high, bool isHole) {
    std::array<glm::vec2, 4> corners{low, glm::vec2(low.x, high.y), high, glm::vec2(high.x, low.y)};
    if (isHole) std::reverse(corners.begin(), corners.end());
    for (std::size_t i = 0; i < 4; ++i) lines.push_back({corners[i], corners[(i + 1) % 4]});
  };
  add({0.08f, 0}, {0.54f, 0.7f}, false);
  add({0.15f, 0.07f}, {0.47f, 0.63f}, true);
  return lines;
}

}  // namespace Quorvel
