#include "engine/render/DrawList.h"

#include "base/Log.h"

namespace Quorvel {
namespace {

// How the square of `inner` lies in that of `outer`: {x, y, half width, half height}; none when it is turned.
std::optional<glm::vec4> PlaceIn(const ClipArea& outer, const ClipArea& inner) {
  const auto row = [](const glm::mat4& m, int r) { return glm::vec4(m[0][r], m[1][r], m[2][r], m[3][r]); };
  glm::vec4 place;
  for (int axis = 0; axis < 2; ++axis) {
    const glm::vec4 a = row(outer.ToUnit, axis), b = row(inner.ToUnit, axis);
    const float length = glm::dot(glm::vec3(b), glm::vec3(b));
    if (length == 0) return std::nullopt;
    const float factor = glm::dot(glm::vec3(a), glm::vec3(b)) / length;
    if (glm::length(glm::vec3(a) - glm::vec3(b) * factor) > 1e-4f * glm::length(glm::vec3(a)))
      return std::nullopt;
    place[axis] = a.w - b.w * factor;
    place[axis + 2] = std::abs(factor);
  }
  return place;
}

// The part of `inner` that lies in `outer`, as one area.
std::optional<ClipArea> Join(const ClipArea& outer, const ClipArea& inner) {
  if (outer.Mask || inner.Mask) return std::nullopt;
  const auto place = PlaceIn(outer, inner);
  if (!place) return std::nullopt;
  glm::mat4 toPart(1);
  for (int axis = 0; axis < 2; ++axis) {
    const float low = std::max(-1.0f, (*place)[axis] - (*place)[axis + 2]);
    const float high = std::min(1.0f, (*place)[axis] + (*place)[axis + 2]);
    const float half = std::max((high - low) / 2, 1e-6f);  // an empty one shows next to nothing
    toPart[axis][axis] = 1 / half;
    toPart[3][axis] = -(low + high) / 2 / half;
  }
  return ClipArea{toPart * outer.ToUnit, nullptr, {}};
}

}  // namespace

bool ClipArea::Contains(const glm::vec3& world) const {
  const glm::vec4 unit = ToUnit * glm::vec4(world, 1);
  return std::abs(unit.x) <= 1 && std::abs(unit.y) <= 1;
}

DrawList::DrawList() { Clear(); }

void DrawList::Clear() {
  passes_.clear();
  calls_.clear();
  vertices_.Clear();
  indices_.Clear();
  clips_.assign(1, {});
  fills_.assign(1, {});
  textures_.clear();
  Use(0, {});
  lastTexture_ = nullptr;
}

void DrawList::BeginPass(DrawPass pass) {
  passes_.push_back(std::move(pass));
  lastTexture_ = nullptr;
}

void DrawList::BeginCall() {
  calls_.push_back({.Pass = static_cast<int>(passes_.size()) - 1,
                    .FirstIndex = static_cast<std::uint32_t>(indices_.Size()),
                    .FirstVertex = static_cast<std::uint32_t>(vertices_.Size()),
                    .Clip = clip_,
                    .Fill = fill_});
}

std::uint32_t DrawList::Open(const TextureRef& given, std::size_t vertexCount) {
  const TextureRef& texture = given ? given : Texture::White();
  if (passes_.empty()) BeginPass({});
  const auto fits = [&](const DrawCall& call) {
    return call.Pass + 1 == static_cast<int>(passes_.size()) && call.Clip == clip_ && call.Fill == fill_ &&
           vertices_.Size() - call.FirstVertex + vertexCount <= 65536;
  };
  if (calls_.empty() || !fits(calls_.back())) {
    BeginCall();
  } else if (texture.get() == lastTexture_) {
    return lastSlot_;
  }
  const auto find = [&] {
    const DrawCall& call = calls_.back();
    int slot = 0;
    while (slot < call.TextureCount && call.Textures[slot] != texture.get()) ++slot;
    return slot;
  };
  int slot = find();
  if (slot == DrawCall::MaxTextures) {
    BeginCall();
    slot = 0;
  }
  DrawCall& call = calls_.back();
  if (slot == call.TextureCount) {
    call.Textures[call.TextureCount++] = texture.get();
    call.HasGlyphs |= texture->PixelFormat() == Texture::Format::Distance;
    textures_.push_back(texture);
  }
  lastTexture_ = texture.get();
  lastSlot_ = static_cast<std::uint32_t>(slot) << 24;
  return lastSlot_;
}

std::uint32_t DrawList::Tinted(std::uint32_t color) const {
  if (!isTinted_) return color;
  std::uint32_t tinted = 0;
  for (int part = 0; part < 4; ++part) {
    tinted |= (((color >> (8 * part) & 255) * tint_[static_cast<std::size_t>(part)] + 127) / 255)
              << (8 * part);
  }
  return tinted;
}

void DrawList::Quad(const TextureRef& texture, const std::array<DrawVertex, 4>& corners) {
  const std::uint32_t slot = Open(texture, 4);
  DrawCall& call = calls_.back();
  const std::size_t base = vertices_.Size() - call.FirstVertex;
  DrawVertex* vertex = vertices_.Append(4);
  for (const DrawVertex& corner : corners) {
    *vertex = corner;
    vertex->Color = Tinted(corner.Color);
    vertex->Effect = (corner.Effect & 0xffffff) | slot;
    call.Effects |= corner.Effect;
    ++vertex;
  }
  std::uint16_t* index = indices_.Append(6);
  for (const std::size_t corner : {0, 1, 2, 0, 2, 3}) *index++ = static_cast<std::uint16_t>(base + corner);
  call.IndexCount += 6;
}

void DrawList::Mesh(const TextureRef& texture, std::span<const DrawVertex> vertices,
                    std::span<const std::uint16_t> triangles) {
  if (vertices.empty() || triangles.empty() || vertices.size() > 65536) return;
  const std::uint32_t slot = Open(texture, vertices.size());
  DrawCall& call = calls_.back();
  const std::size_t base = vertices_.Size() - call.FirstVertex;
  DrawVertex* vertex = vertices_.Append(vertices.size());
  for (const DrawVertex& corner : vertices) {
    *vertex = corner;
    vertex->Color = Tinted(corner.Color);
    vertex->Effect = (corner.Effect & 0xffffff) | slot;
    call.Effects |= corner.Effect;
    ++vertex;
  }
  std::uint16_t* index = indices_.Append(triangles.size());
  for (const std::uint16_t corner : triangles) *index++ = static_cast<std::uint16_t>(base + corner);
  call.IndexCount += static_cast<std::uint32_t>(triangles.size());
}

int DrawList::AddClip(int outer, const ClipArea& area) {
  ClipState state = clips_[outer];
  const auto joined = state.Count > 0 ? Join(state.Areas[state.Count - 1], area) : std::nullopt;
  if (joined) {
    state.Areas[state.Count - 1] = *joined;
  } else if (state.Count < MaxClips) {
    state.Areas[state.Count++] = area;
  } else {
    Log::Warning("more than {} clip areas inside each other: the outermost is ignored", MaxClips);
    std::rotate(state.Areas.begin(), state.Areas.begin() + 1, state.Areas.end());
    state.Areas.back() = area;
  }
  clips_.push_back(std::move(state));
  return static_cast<int>(clips_.size()) - 1;
}

void DrawList::Use(int clip, const Color& tint) {
  tints_.clear();
  clip_ = clip;
  fill_ = 0;
  baseTint_ = tint;
  RefreshTint();
}

void DrawList::PushTint(const Color& tint) {
  tints_.push_back((tints_.empty() ? baseTint_ : tints_.back()) * tint);
  RefreshTint();
}

void DrawList::PopTint() {
  if (!tints_.empty()) tints_.pop_back();
  RefreshTint();
}

void DrawList::RefreshTint() {
  const std::uint32_t packed = PackColor(tints_.empty() ? baseTint_ : tints_.back());
  for (int part = 0; part < 4; ++part) tint_[part] = packed >> (8 * part) & 255;
  isTinted_ = packed != 0xffffffff;
}

void DrawList::PushFill(const GlyphFill& fill) {
  fill_ = static_cast<int>(fills_.size());
  fills_.push_back(fill);
}

}  // namespace Quorvel
