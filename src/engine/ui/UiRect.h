#pragma once

#include "base/Rect.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// Two corners in the parent's rectangle, as fractions of its size. In documents a name ("top", "topLeft",
// "fill", "fillTop": as wide as the parent and at its top) or numbers: [x, y] or [minX, minY, maxX, maxY].
struct UiAnchors {
  glm::vec2 Min{0.5f}, Max{0.5f};
  friend bool operator==(const UiAnchors&, const UiAnchors&) = default;
};

template <>
struct ValueTraits<UiAnchors> {
  static ValueType Describe();
};

class LayoutNode;

enum class Edge { Left, Right, Top, Bottom };

// A rectangle of the user interface. It drives its object's local position, counted in UI units: a canvas is
// scaled by 0.01, so that 100 units are 1 world unit. The object's origin is the pivot.
//
// In templates: "rect": { "anchor": "top", "pos": [0, -120], "size": [400, 90] } or "rect": "fill".
// The pivot stays in the middle unless the template moves it.
//
// Whoever moves the object itself moves the rectangle with it: the anchored position follows.
class UiRect : public Component {
  COMPONENT_BODY(UiRect)
 public:
  UiRect();
  ~UiRect() override;

  // The rectangle of an object, or none; faster than Get<UiRect>().
  static UiRect* Of(const SceneObject& object);
  UiRect* ParentRect() const;

  const glm::vec2& AnchorMin() const { return anchors_.Min; }
  const glm::vec2& AnchorMax() const { return anchors_.Max; }
  void SetAnchorMin(const glm::vec2& anchor);
  void SetAnchorMax(const glm::vec2& anchor);
  void SetAnchors(const UiAnchors& anchors);
  const glm::vec2& Pivot() const { return pivot_; }
  void SetPivot(const glm::vec2& pivot);

  // The pivot's place relative to the anchors.
  glm::vec2 AnchoredPosition() const { return glm::vec2(AnchoredPosition3D()); }
  void SetAnchoredPosition(const glm::vec2& position);
  glm::vec3 AnchoredPosition3D() const;
  void SetAnchoredPosition3D(const glm::vec3& position);
  // The size beyond the distance between the anchors; where they coincide, the size itself.
  glm::vec2 SizeDelta() const;
  void SetSizeDelta(const glm::vec2& size);
  void Fill(float inset = 0);  // the parent's whole rectangle
  // The lower left corner relative to the lower left anchor, and the upper right one likewise.
  glm::vec2 OffsetMin() const;
  glm::vec2 OffsetMax() const;
  void SetOffsetMin(const glm::vec2& offset);
  void SetOffsetMax(const glm::vec2& offset);

  glm::vec2 Size() const;
  // Along one axis (0 for width, 1 for height), whatever the anchors are.
  void SetSize(int axis, float size);
  void SetSize(const glm::vec2& size);
  // Moves both anchors of the axis onto that edge of the parent.
  void SetInset(Edge edge, float inset, float size);

  // In the object's own coordinates.
  Rect LocalRect() const;
  glm::vec4 Box() const;  // the same as left, bottom, right, top
  // Lower left, upper left, upper right, lower right.
  std::array<glm::vec3, 4> WorldCorners() const;
  Rect WorldRect() const;  // as if the object were not turned
  bool Overlaps(const UiRect& other, bool allowInverse = false) const {
    return WorldRect().Overlaps(other.WorldRect(), allowInverse);
  }
  bool Contains(const glm::vec3& worldPoint) const;

  // Brings the object's pose in line with the fields. Setters do so themselves, and the layout phase does it
  // for fields that templates and clips wrote.
  void Refresh();
  // The same for everything below an object that was just built and may still be inactive.
  static void RefreshBelow(SceneObject& root);

  LayoutNode& Node();  // for the layout

 protected:
  void OnWake() override { Refresh(); }
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  struct Place {
    UiAnchors Anchors;
    glm::vec2 Pivot{0.5f}, Size{0};
    glm::vec3 Position{0};
    // By its bits: a place that is no number must not look changed for ever.
    friend bool operator==(const Place& a, const Place& b) { return std::memcmp(&a, &b, sizeof(Place)) == 0; }
  };
  Place Now() const { return {anchors_, pivot_, size_, position_}; }
  template <class Change>
  void Set(Change&& change);
  const UiRect& Fresh() const;
  void FollowObject();
  void Apply();
  glm::vec3 Base() const;  // where the anchored position counts from, in the parent's coordinates
  glm::vec2 ParentSize() const;

  // Until the first use: then 0 along axes on which the anchors differ, otherwise 100.
  static constexpr float unsaid = std::numeric_limits<float>::lowest();

  UiAnchors anchors_;
  glm::vec2 pivot_{0.5f};
  glm::vec3 position_{0};
  glm::vec2 size_{unsaid};
  std::optional<glm::vec4> inset_;  // left, bottom, right, top; turned into position and size at once

  Place applied_;
  glm::vec2 realSize_{0};
  glm::vec3 base_{0};
  std::unique_ptr<LayoutNode> node_;
  const SceneObject* parent_ = nullptr;
  std::uint32_t moves_ = 0;  // the object's PositionWrites last seen
  bool isApplied_ = false;
};

}  // namespace Quorvel
