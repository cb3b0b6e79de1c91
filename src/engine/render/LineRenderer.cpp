#include "engine/render/LineRenderer.h"

#include "engine/Engine.h"
#include "engine/render/DrawList.h"

namespace Quorvel {

COMPONENT(LineRenderer, Renderer,
          FIELDS((points_, As("points")), (isWorldSpace_, As("worldSpace")), (startWidth_, As("startWidth")),
                 (endWidth_, As("endWidth")), (gradient_, As("gradient")), (color_, As("color")),
                 (sprite_, As("sprite")), (tileLength_, As("tileLength"))))

namespace {

struct Joint {
  glm::vec3 Place;
  float Length = 0;      // along the line, from its start
  glm::vec2 Side{0, 1};  // to the left edge, for a half width of 1
};

std::vector<Joint> MakeJoints(const std::vector<glm::vec3>& points, const glm::mat4& toWorld) {
  std::vector<Joint> joints;
  for (const glm::vec3& point : points) {
    const glm::vec3 place(toWorld * glm::vec4(point, 1));
    const float step = joints.empty() ? 1 : glm::distance(glm::vec2(place), glm::vec2(joints.back().Place));
    if (!(step > 1e-5f)) continue;  // points on one another, or not a number
    joints.push_back({place, joints.empty() ? 0 : joints.back().Length + step});
  }
  const auto normal = [&](std::size_t i) {
    const glm::vec2 way = glm::normalize(glm::vec2(joints[i + 1].Place - joints[i].Place));
    return glm::vec2(-way.y, way.x);
  };
  for (std::size_t i = 0; joints.size() > 1 && i < joints.size(); ++i) {
    const glm::vec2 before = normal(i == 0 ? 0 : i - 1), after = normal(std::min(i, joints.size() - 2));
    const glm::vec2 sum = before + after;
    const float length = glm::length(sum);
    if (length < 1e-3f) {  // the line turns back
      joints[i].Side = after;
      continue;
    }
    const glm::vec2 middle = sum / length;
    // Sharper corners than right ones are cut off.
    joints[i].Side = middle / std::max(glm::dot(middle, after), 0.7f);
  }
  return joints;
}

// White with clear edges, which the device blends to smooth ones.
const TextureRef& PlainBand() {
  static const TextureRef band = [] {
    constexpr int width = 4, height = 32;
    std::vector<std::uint8_t> pixels(width * height * 4, 255);
    std::fill_n(pixels.begin(), width * 4, std::uint8_t{0});
    std::fill_n(pixels.end() - width * 4, width * 4, std::uint8_t{0});
    return std::make_shared<Texture>("band", Texture::Format::Color, width, height, std::move(pixels));
  }();
  return band;
}

}  // namespace

void LineRenderer::SetPoints(std::vector<glm::vec3> points) {
  points_ = std::move(points);
  GetEngine().MarkChanged();
}
void LineRenderer::SetPointCount(std::size_t count) {
  points_.resize(count, points_.empty() ? glm::vec3(0) : points_.back());
  GetEngine().MarkChanged();
}
void LineRenderer::SetPoint(std::size_t index, const glm::vec3& point) {
  if (index >= points_.size() || points_[index] == point) return;
  points_[index] = point;
  GetEngine().MarkChanged();
}
void LineRenderer::SetWidth(float start, float end) {
  startWidth_ = start;
  endWidth_ = end;
  GetEngine().MarkChanged();
}
void LineRenderer::SetColors(const Color& start, const Color& end) {
  SetGradient(Gradient({{0, start}, {1, end}}));
}
void LineRenderer::SetGradient(Gradient gradient) {
  gradient_ = std::move(gradient);
  GetEngine().MarkChanged();
}
void LineRenderer::SetSprite(SpriteRef sprite, float tileLength) {
  sprite_ = std::move(sprite);
  tileLength_ = tileLength;
  GetEngine().MarkChanged();
}

void LineRenderer::Draw(DrawList& list) {
  const auto joints = MakeJoints(points_, isWorldSpace_ ? glm::mat4(1) : Object().WorldMatrix());
  if (joints.size() < 2) return;
  const float total = joints.back().Length;
  constexpr float mostTiles = 2000;
  const float tile = tileLength_ > 0 ? std::max(tileLength_, total / mostTiles) : total;
  const glm::vec4 uv = sprite_ ? sprite_->Uv : glm::vec4(0, 1, 1, 0);
  const Color tint = MaterialIfAny() ? color_ * MaterialIfAny()->GetColor() : color_;

  // Besides its joints the line is cut where a tile ends and where the colour has a key.
  std::vector<float> cuts;
  for (float at = tile; at < total; at += tile) cuts.push_back(at);
  for (const GradientKey& key : gradient_.Keys()) cuts.push_back(key.Place * total);
  std::ranges::sort(cuts);

  std::size_t cut = 0;
  const auto edge = [&](const Joint& from, const Joint& to, float at, float tileStart,
                        std::array<DrawVertex, 2>& pair) {
    const float part = (at - from.Length) / (to.Length - from.Length), place = at / total;
    const glm::vec3 middle = glm::mix(from.Place, to.Place, part);
    const glm::vec2 side =
        glm::mix(from.Side, to.Side, part) * glm::mix(startWidth_, endWidth_, place) / 2.0f;
    const float u = glm::mix(uv.x, uv.z, std::clamp((at - tileStart) / tile, 0.0f, 1.0f));
    const std::uint32_t color = PackColor(gradient_.Evaluate(place) * tint);
    pair = {DrawVertex{middle - glm::vec3(side, 0), {u, uv.y}, color},
            DrawVertex{middle + glm::vec3(side, 0), {u, uv.w}, color}};
  };
  for (std::size_t i = 0; i + 1 < joints.size(); ++i) {
    const Joint &from = joints[i], &to = joints[i + 1];
    for (float start = from.Length; start < to.Length;) {
      while (cut < cuts.size() && cuts[cut] <= start + tile * 1e-4f) ++cut;
      const float end = cut < cuts.size() ? std::min(cuts[cut], to.Length) : to.Length;
      const float tileStart = std::floor((start + end) / 2 / tile) * tile;
      std::array<DrawVertex, 2> first, last;
      edge(from, to, start, tileStart, first);
      edge(from, to, end, tileStart, last);
      list.Quad(sprite_ ? sprite_->Source : PlainBand(), {first[0], first[1], last[1], last[0]});
      start = end;
    }
  }
}

}  // namespace Quorvel
