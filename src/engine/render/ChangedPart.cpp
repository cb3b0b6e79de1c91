#include "engine/render/ChangedPart.h"

namespace Quorvel {
namespace {

constexpr glm::vec4 everything(0, 0, 1, 1);

// What tells two pictures apart, as bytes.
class Look {
 public:
  template <class T>
    requires std::is_trivially_copyable_v<T>
  Look& Add(const T& value) {
    bytes_.append(reinterpret_cast<const char*>(&value), sizeof value);
    return *this;
  }
  Look& Add(const Texture* texture) {
    return texture ? Add(texture->Id()).Add(texture->Version()) : Add(std::uint64_t{0});
  }
  Look& Add(std::span<const std::uint16_t> indices) {
    bytes_.append(reinterpret_cast<const char*>(indices.data()), indices.size_bytes());
    return *this;
  }
  std::size_t Hash() const { return std::hash<std::string_view>()(bytes_); }

 private:
  std::string bytes_;
};

std::size_t LookOf(const DrawList& list, const DrawCall& call) {
  Look look;
  look.Add(call.Pass).Add(call.HasGlyphs).Add(call.TextureCount);
  for (int i = 0; i < call.TextureCount; ++i) look.Add(call.Textures[static_cast<std::size_t>(i)]);
  const DrawList::ClipState& clip = list.Clips()[static_cast<std::size_t>(call.Clip)];
  for (int i = 0; i < clip.Count; ++i) {
    const ClipArea& area = clip.Areas[static_cast<std::size_t>(i)];
    look.Add(area.ToUnit).Add(area.MaskUv).Add(area.Mask.get());
  }
  if (call.Fill > 0) {
    const GlyphFill& fill = list.Fills()[static_cast<std::size_t>(call.Fill)];
    look.Add(fill.ToUnit).Add(fill.Uv).Add(fill.Picture.get());
  }
  look.Add(list.Indices().subspan(call.FirstIndex, call.IndexCount));
  return look.Hash();
}

}  // namespace

glm::vec4 ChangedPart::Since(const DrawList& list) {
  Look passes;
  bool isPlain = true;  // a picture inside the picture may change without its quad
  for (const DrawPass& pass : list.Passes()) {
    passes.Add(pass.ToClip).Add(pass.Viewport).Add(pass.Clears).Add(pass.Background);
    isPlain = isPlain && !pass.Target;
  }
  std::vector<Call> calls;
  for (const DrawCall& call : list.Calls()) calls.push_back({LookOf(list, call), call});
  const std::span<const DrawVertex> corners = list.Vertices();
  const std::size_t oldPasses = std::exchange(passes_, passes.Hash());
  const std::vector<Call> oldCalls = std::exchange(calls_, std::move(calls));
  const std::vector<DrawVertex> oldCorners =
      std::exchange(corners_, std::vector(corners.begin(), corners.end()));
  if (!isPlain || oldPasses != passes_ || oldCalls.size() != calls_.size()) return everything;

  glm::vec2 low(1), high(0);
  bool isBehind = false;  // of the camera
  const auto cover = [&](int number, const DrawVertex& corner) {
    const DrawPass& pass = list.Passes()[static_cast<std::size_t>(number)];
    const glm::vec4 place = pass.ToClip * glm::vec4(corner.Position, 1);
    isBehind |= place.w <= 0;
    const glm::vec2 inside = glm::clamp(glm::vec2(place) / place.w, -1.0f, 1.0f) * 0.5f + 0.5f;
    const glm::vec2 part = glm::vec2(pass.Viewport) + inside * glm::vec2(pass.Viewport.z, pass.Viewport.w);
    low = glm::min(low, part);
    high = glm::max(high, part);
  };
  for (std::size_t i = 0; i < calls_.size(); ++i) {
    const DrawCall &now = calls_[i].What, &before = oldCalls[i].What;
    if (calls_[i].Look != oldCalls[i].Look) {
      const auto coverAll = [&](const std::vector<Call>& from, const std::vector<DrawVertex>& all) {
        const DrawCall& call = from[i].What;
        const std::size_t end = i + 1 < from.size() ? from[i + 1].What.FirstVertex : all.size();
        for (std::size_t corner = call.FirstVertex; corner < end; ++corner) cover(call.Pass, all[corner]);
      };
      coverAll(calls_, corners_);
      coverAll(oldCalls, oldCorners);
      continue;
    }
    const auto indices = list.Indices().subspan(now.FirstIndex, now.IndexCount);
    for (std::size_t first = 0; first + 2 < indices.size(); first += 3) {
      const auto triangle = indices.subspan(first, 3);
      const auto isSame = [&](std::uint16_t index) {
        return std::memcmp(&corners_[now.FirstVertex + index], &oldCorners[before.FirstVertex + index],
                           sizeof(DrawVertex)) == 0;
      };
      if (std::ranges::all_of(triangle, isSame)) continue;
      for (const std::uint16_t index : triangle) {
        cover(now.Pass, corners_[now.FirstVertex + index]);
        cover(now.Pass, oldCorners[before.FirstVertex + index]);
      }
    }
  }
  return isBehind ? everything : glm::vec4(low, high);
}

}  // namespace Quorvel
