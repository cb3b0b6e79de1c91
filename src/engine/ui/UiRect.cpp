/*
 * Works out a canvas rectangle from anchors, pivot, position and size, measured against the UiRect
 * of the direct parent, and writes the outcome to the object's local position. Refresh compares
 * the inputs with those last applied and runs Apply when they differ; Apply hands a new size or
 * pivot down to the children. Fresh and Set both refresh first, so a move made directly on the
 * object is taken over into the position before it could be overwritten. Code here that changes a
 * field should go through Set.
 */
#include "engine/ui/UiRect.h"

#include "engine/Engine.h"
#include "engine/ui/LayoutSystem.h"

namespace Quorvel {

ENUM(Edge, Left, Right, Top, Bottom)
COMPONENT(UiRect, Component,
          FIELDS((anchors_, As("anchor")), (pivot_, As("pivot")), (position_, As("pos")), (size_, As("size")),
                 (inset_, As("inset"))))

namespace {

struct NamedAnchors {
  std::string_view Name;
  UiAnchors Anchors;
};
constexpr float half = 0.5f;
// 0 is the left or lower edge of the parent, 1 the right or upper one. Where both points agree on
// an axis the size is fixed, where they differ it follows the parent: "fillTop" takes the parent's
// width and sits at its upper edge.
const NamedAnchors namedAnchors[] = {
    {"center", {{half, half}, {half, half}}},
    {"top", {{half, 1}, {half, 1}}},
    {"bottom", {{half, 0}, {half, 0}}},
    {"left", {{0, half}, {0, half}}},
    {"right", {{1, half}, {1, half}}},
    {"topLeft", {{0, 1}, {0, 1}}},
    {"topRight", {{1, 1}, {1, 1}}},
    {"bottomLeft", {{0, 0}, {0, 0}}},
    {"bottomRight", {{1, 0}, {1, 0}}},
    {"fill", {{0, 0}, {1, 1}}},
    {"fillTop", {{0, 1}, {1, 1}}},
    {"fillMiddle", {{0, half}, {1, half}}},
    {"fillBottom", {{0, 0}, {1, 0}}},
    {"fillLeft", {{0, 0}, {0, 1}}},
    {"fillCenter", {{half, 0}, {half, 1}}},
    {"fillRight", {{1, 0}, {1, 1}}},
};

// Accepts a name from the table, two numbers for a single point, or four numbers: the lower left
// point, then the upper right.
bool ReadAnchors(void* value, const Json& json, Reading& reading) {
  auto& anchors = *static_cast<UiAnchors*>(value);
  if (json.IsText()) {
    const auto* found = std::ranges::find(namedAnchors, json.Text(), &NamedAnchors::Name);
    if (found == std::end(namedAnchors)) {
      reading.Refuse(fmt::format("there is no anchor \"{}\"", json.Text()));
      return false;
    }
    anchors = found->Anchors;
    return true;
  }
  if (json.Size() == 2) {
    if (!FromJson(json, anchors.Min, reading)) return false;
    anchors.Max = anchors.Min;
    return true;
  }
  glm::vec4 numbers(half);
  if (!FromJson(json, numbers, reading)) return false;
  anchors = {{numbers.x, numbers.y}, {numbers.z, numbers.w}};
  return true;
}

// Writes four numbers whatever form was read: "fill" comes back as 0, 0, 1, 1.
Json WriteAnchors(const void* value, const JsonRules& rules) {
  const auto& anchors = *static_cast<const UiAnchors*>(value);
  return ToJson(glm::vec4(anchors.Min, anchors.Max), rules);
}

}  // namespace

ValueType ValueTraits<UiAnchors>::Describe() {
  static constexpr CustomAccess access{ReadAnchors, WriteAnchors};
  ValueType type{.Kind = ValueKind::Custom, .Size = sizeof(UiAnchors), .Cpp = &typeid(UiAnchors)};
  type.Custom = &access;
  return type;
}

UiRect::UiRect() = default;
// Defined where LayoutNode is complete, which the unique pointer needs to delete it.
UiRect::~UiRect() = default;

LayoutNode& UiRect::Node() {
  if (!node_) node_ = std::make_unique<LayoutNode>(*this, GetEngine().System<LayoutSystem>());
  return *node_;
}

UiRect* UiRect::Of(const SceneObject& object) {
  const ClassInfo* own = &StaticClass();
  for (const auto& component : object.Components()) {
    // Compares the exact class, so the cast needs no check, but a class derived from UiRect would
    // not be found.
    if (&component->Class() == own) return static_cast<UiRect*>(component.get());
  }
  return nullptr;
}

UiRect* UiRect::ParentRect() const {
  const SceneObject* parent = Object().Parent();
  return parent ? Of(*parent) : nullptr;
}

// Asking for the parent's size refreshes the parent first. Without a UiRect there the size is 0,
// and the anchors have no effect.
glm::vec2 UiRect::ParentSize() const {
  const UiRect* parent = ParentRect();
  return parent ? parent->Size() : glm::vec2(0);
}

// The point in the parent's space from which the position counts. In a parent of 200x100 with its
// pivot in the middle, anchors at the upper right give (100, 50).
glm::vec3 UiRect::Base() const {
  const UiRect* parent = ParentRect();
  if (!parent) return glm::vec3(0);
  return glm::vec3(parent->Size() * (glm::mix(anchors_.Min, anchors_.Max, pivot_) - parent->pivot_), 0);
}

void UiRect::Refresh() {
  if (!isApplied_) {
    Apply();  // where the object lay before doesn't count
    return;
  }
  // Before Apply, which would put the object back where it was. A parent's new size isn't looked
  // for here; it arrives through the parent's own Apply.
  if (Object().PositionWrites() != moves_) FollowObject();
  if (inset_ || parent_ != Object().Parent() || Now() != applied_) Apply();
}

void UiRect::FollowObject() {
  // Under the same parent the old base counts, even if the parent has grown since, because the
  // object was moved in relation to it. With a base of 100 and the object now at 150 the position
  // is 50; once the base is 200, Apply puts it at 250.
  position_ = Object().LocalPosition() - (parent_ == Object().Parent() ? base_ : Base());
  // Noted as applied, so that a mere move doesn't lead to an Apply.
  applied_.Position = position_;
  moves_ = Object().PositionWrites();
}

void UiRect::Apply() {
  const glm::vec2 before = realSize_, pivotBefore = applied_.Pivot;
  for (int axis = 0; axis < 2; ++axis) {
    // A template may leave the size out: a fixed axis gets 100, a stretched one exactly the span
    // of its anchors.
    if (size_[axis] == unsaid) size_[axis] = anchors_.Min[axis] == anchors_.Max[axis] ? 100.0f : 0.0f;
  }
  // Used once, then forgotten, so later changes of size or position hold. Margins of 10 and 30
  // with a pivot of 0.5 give the size -40 and the position -10; in a parent of 200 that is 160
  // wide, from -90 to 70. Fixed axes ignore it.
  if (const auto inset = std::exchange(inset_, std::nullopt)) {
    for (int axis = 0; axis < 2; ++axis) {
      if (anchors_.Min[axis] == anchors_.Max[axis]) continue;
      const float low = (*inset)[axis], high = (*inset)[axis + 2];
      size_[axis] = -low - high;
      position_[axis] = low + size_[axis] * pivot_[axis];
    }
  }
  const bool isFirst = !std::exchange(isApplied_, true);
  applied_ = Now();
  parent_ = Object().Parent();
  realSize_ = ParentSize() * (anchors_.Max - anchors_.Min) + size_;
  base_ = Base();
  const glm::vec3 place = base_ + position_;
  if (place != Object().LocalPosition()) Object().SetLocalPosition(place);
  // Counts its own write, which Refresh would otherwise take for a move from outside.
  moves_ = Object().PositionWrites();
  // Children depend on the size and pivot alone; a mere move carries them along.
  if (before == realSize_ && pivotBefore == pivot_) return;
  GetEngine().MarkChanged();
  // All remembered values are set by now, so whoever hears of the resize can read this rectangle.
  if (!isFirst && before != realSize_) Node().ReportResize(before);
  for (const auto& child : Object().Children()) {
    UiRect* rect = Of(*child);
    if (!rect) continue;
    // A move of the child since its last Apply has to be read against the old base, before the
    // next line replaces it.
    if (rect->isApplied_ && child->PositionWrites() != rect->moves_) rect->FollowObject();
    rect->Apply();
  }
}

void UiRect::RefreshBelow(SceneObject& root) {
  root.Walk([](SceneObject& object) {
    if (UiRect* rect = Of(object)) rect->Refresh();
  });
}

void UiRect::OnEnabled() {
  Refresh();
  // The parent may have changed its size while the object lay in a pool.
  if (realSize_ != ParentSize() * (anchors_.Max - anchors_.Min) + size_) Apply();
  GetEngine().System<LayoutSystem>().Rects.Add(*this);
}
void UiRect::OnDisabled() { GetEngine().System<LayoutSystem>().Rects.Remove(*this); }

// Reading can therefore write: an outdated rectangle moves its object and its children here, and
// reports its new size.
const UiRect& UiRect::Fresh() const {
  const_cast<UiRect*>(this)->Refresh();  // only brings up to date what is remembered
  return *this;
}

template <class Change>
void UiRect::Set(Change&& change) {
  // Brings the position up to date before `change` reads or replaces it. Several fields changed in
  // one call cost one Apply, and equal values none.
  Refresh();
  change();
  if (Now() != applied_) Apply();
}

void UiRect::SetAnchorMin(const glm::vec2& anchor) {
  Set([&] { anchors_.Min = anchor; });
}
void UiRect::SetAnchorMax(const glm::vec2& anchor) {
  Set([&] { anchors_.Max = anchor; });
}
void UiRect::SetAnchors(const UiAnchors& anchors) {
  Set([&] { anchors_ = anchors; });
}
// Keeps the position, so the rectangle itself shifts: 100 wide at position 0, it spans 0 to 100
// with the pivot 0 and -100 to 0 with the pivot 1.
void UiRect::SetPivot(const glm::vec2& pivot) {
  Set([&] { pivot_ = pivot; });
}

void UiRect::SetAnchoredPosition(const glm::vec2& position) {
  Set([&] { position_ = glm::vec3(position, position_.z); });
}
glm::vec3 UiRect::AnchoredPosition3D() const { return Fresh().position_; }
void UiRect::SetAnchoredPosition3D(const glm::vec3& position) {
  Set([&] { position_ = position; });
}
glm::vec2 UiRect::SizeDelta() const { return Fresh().size_; }
void UiRect::SetSizeDelta(const glm::vec2& size) {
  Set([&] { size_ = size; });
}

void UiRect::Fill(float inset) {
  Set([&] {
    anchors_ = {glm::vec2(0), glm::vec2(1)};
    size_ = glm::vec2(-2 * inset);
    // An inset of 10 gives the size -20; the position is then 10 for a pivot of 0 and 0 for one of
    // 0.5.
    position_ = glm::vec3(inset + size_ * pivot_, position_.z);
  });
}

glm::vec2 UiRect::OffsetMin() const { return AnchoredPosition() - size_ * pivot_; }
glm::vec2 UiRect::OffsetMax() const { return AnchoredPosition() + size_ * (1.0f - pivot_); }
void UiRect::SetOffsetMin(const glm::vec2& offset) {
  Set([&] {
    // The opposite corner stays. From -50 to 50 with a pivot of 0.5, a new lower offset of -30
    // makes the size 80 and the position 10, so the upper end is still at 50.
    const glm::vec2 change = offset - (glm::vec2(position_) - size_ * pivot_);
    size_ -= change;
    position_ += glm::vec3(change * (1.0f - pivot_), 0);
  });
}
void UiRect::SetOffsetMax(const glm::vec2& offset) {
  Set([&] {
    const glm::vec2 change = offset - (glm::vec2(position_) + size_ * (1.0f - pivot_));
    size_ += change;
    position_ += glm::vec3(change * pivot_, 0);
  });
}

glm::vec2 UiRect::Size() const { return Fresh().realSize_; }
void UiRect::SetSize(int axis, float size) {
  // Takes off what the anchors already contribute: stretched across a parent of 200, a width of
  // 150 is stored as -50.
  Set([&] { size_[axis] = size - ParentSize()[axis] * (anchors_.Max[axis] - anchors_.Min[axis]); });
}
void UiRect::SetSize(const glm::vec2& size) {
  Set([&] { size_ = size - ParentSize() * (anchors_.Max - anchors_.Min); });
}
void UiRect::SetInset(Edge edge, float inset, float size) {
  const int axis = edge == Edge::Left || edge == Edge::Right ? 0 : 1;
  const bool isFar = edge == Edge::Right || edge == Edge::Top;
  Set([&] {
    anchors_.Min[axis] = anchors_.Max[axis] = isFar ? 1.0f : 0.0f;
    size_[axis] = size;
    // From the right edge, an inset of 10 and a size of 50 with the pivot 0.5 give -35, which
    // spans -60 to -10. The other axis keeps its anchors.
    position_[axis] = isFar ? -inset - size * (1 - pivot_[axis]) : inset + size * pivot_[axis];
  });
}

Rect UiRect::LocalRect() const {
  const glm::vec2 size = Size(), corner = -pivot_ * size;
  return {corner.x, corner.y, size.x, size.y};
}
glm::vec4 UiRect::Box() const {
  const Rect rect = LocalRect();
  return {rect.Min(), rect.Max()};
}
std::array<glm::vec3, 4> UiRect::WorldCorners() const {
  const glm::vec4 box = Box();
  const auto at = [&](float x, float y) { return Object().TransformPoint({x, y, 0}); };
  // Callers rely on this order: lower left, upper left, upper right, lower right.
  return {at(box.x, box.y), at(box.x, box.w), at(box.z, box.w), at(box.z, box.y)};
}
// Transforms the centre and only scales the extents, so a rotation doesn't show in it.
Rect UiRect::WorldRect() const {
  const Rect rect = LocalRect();
  return Rect::Around(glm::vec2(Object().TransformPoint(glm::vec3(rect.Center(), 0))),
                      rect.Size() * glm::vec2(Object().Scale()));
}
bool UiRect::Contains(const glm::vec3& worldPoint) const {
  // The point in terms of the rectangle's two axes, which need not be square to each other in the world.
  const glm::mat4& world = Object().WorldMatrix();
  const glm::vec3 x(world[0]), y(world[1]), away = worldPoint - glm::vec3(world[3]);
  // Solves for the two local coordinates by dot products, which drops any distance from the plane.
  // With axes (2, 0, 0) and (0, 3, 0), a point (4, 3, 9) away from the origin has an area of 36
  // and comes out as (2, 1).
  const float xx = glm::dot(x, x), yy = glm::dot(y, y), xy = glm::dot(x, y), area = xx * yy - xy * xy;
  if (area <= 0) return false;  // scaled to nothing
  const float alongX = glm::dot(away, x), alongY = glm::dot(away, y);
  return LocalRect().Contains({(alongX * yy - alongY * xy) / area, (alongY * xx - alongX * xy) / area});
}

}  // namespace Quorvel
