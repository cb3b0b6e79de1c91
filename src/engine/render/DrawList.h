#pragma once

#include "engine/render/Drawable.h"
#include "engine/render/Texture.h"

namespace Quorvel {

// Rectangles that cut what is drawn inside them, and pictures whose alpha does (round player photos).
struct ClipArea {
  glm::mat4 ToUnit{1};                          // from the world to the area's own square of -1..1
  TextureRef Mask;                              // none cuts by the square only
  glm::vec4 MaskUv{0, 1, 1, 0};                 // left, bottom, right, top
  bool Contains(const glm::vec3& world) const;  // by the square only
};

// A picture in the fill of glyphs.
struct GlyphFill {
  TextureRef Picture;
  glm::vec4 Uv{0, 1, 1, 0};  // left, bottom, right, top
  glm::mat4 ToUnit{1};       // from the world to the picture's square of -1..1
};

// What one camera draws.
struct DrawPass {
  glm::mat4 ToClip{1};             // from the world to the device's cube of -1..1
  glm::vec4 Viewport{0, 0, 1, 1};  // left, bottom, width, height as parts of the target
  bool Clears = false;
  Color Background;
  TextureRef Target;  // none is the window
};

struct DrawCall {
  static constexpr int MaxTextures = 4;
  int Pass = 0;
  std::uint32_t FirstIndex = 0, IndexCount = 0, FirstVertex = 0;
  std::array<const Texture*, MaxTextures> Textures{};
  int TextureCount = 0;
  int Clip = 0;  // into DrawList::Clips
  int Fill = 0;  // into DrawList::Fills; 0 is none
  bool HasGlyphs = false;
  std::uint32_t Effects = 0;  // of all its corners together: 0 needs only textures and colours
};

// The quads of one picture, sorted and joined into as few draw calls as possible. A call ends when more
// textures are needed than a device can bind, or the clip area, the camera or the picture in the glyphs
// changes.
class DrawList {
 public:
  DrawList();

  // Corners in the order bottom left, top left, top right, bottom right. No texture is plain white.
  void Quad(const TextureRef& texture, const std::array<DrawVertex, 4>& corners);
  void Mesh(const TextureRef& texture, std::span<const DrawVertex> vertices,
            std::span<const std::uint16_t> triangles);
  // Multiplies the colour of everything appended until PopTint: canvas groups fade their subtree with it.
  void PushTint(const Color& tint);
  void PopTint();
  // Glyphs appended until PopFill show the picture, times their own colour. One at a time.
  void PushFill(const GlyphFill& fill);
  void PopFill() { fill_ = 0; }

  // --- for the draw system and the back ends ---
  static constexpr int MaxClips = 4;
  struct ClipState {
    std::array<ClipArea, MaxClips> Areas;
    int Count = 0;
  };
  void Clear();
  void BeginPass(DrawPass pass);
  // The new state's place in Clips; 0 cuts nothing. Areas inside each other all cut.
  int AddClip(int outer, const ClipArea& area);
  void Use(int clip, const Color& tint);  // for everything appended from now on; forgets what was pushed
  const std::vector<DrawPass>& Passes() const { return passes_; }
  const std::vector<DrawCall>& Calls() const { return calls_; }
  std::span<const DrawVertex> Vertices() const { return vertices_.All(); }
  std::span<const std::uint16_t> Indices() const { return indices_.All(); }
  const std::vector<ClipState>& Clips() const { return clips_; }
  const std::vector<GlyphFill>& Fills() const { return fills_; }

 private:
  // Keeps its memory, and does not clear what is about to be written.
  template <class T>
  class Store {
   public:
    T* Append(std::size_t count) {
      if (size_ + count > items_.size()) items_.resize(std::max(size_ + count, items_.size() * 2));
      return &items_[std::exchange(size_, size_ + count)];
    }
    std::size_t Size() const { return size_; }
    std::span<const T> All() const { return {items_.data(), size_}; }
    void Clear() { size_ = 0; }

   private:
    std::vector<T> items_;
    std::size_t size_ = 0;
  };

  std::uint32_t Open(const TextureRef& texture, std::size_t vertexCount);  // the texture's place in the call
  void BeginCall();
  std::uint32_t Tinted(std::uint32_t color) const;

  std::vector<DrawPass> passes_;
  std::vector<DrawCall> calls_;
  Store<DrawVertex> vertices_;
  Store<std::uint16_t> indices_;
  std::vector<ClipState> clips_;
  std::vector<GlyphFill> fills_;
  std::vector<TextureRef> textures_;  // keeps alive what the calls name
  std::vector<Color> tints_;
  void RefreshTint();
  Color baseTint_;
  std::array<std::uint32_t, 4> tint_{255, 255, 255, 255};
  bool isTinted_ = false;
  int clip_ = 0, fill_ = 0;
  const Texture* lastTexture_ = nullptr;
  std::uint32_t lastSlot_ = 0;
};

}  // namespace Quorvel
