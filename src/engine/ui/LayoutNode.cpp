/*
 * Caches what one rectangle wishes along each axis and passes sizes down through the groups below
 * it. LayoutSystem::Settle calls Arrange for the width and then for the height, since a height
 * wish depends on the width that was given. Parts holds a bit for whatever is out of date: Wish
 * and Arrange clear theirs, LayoutSystem sets them again. Scan looks components up when they are
 * needed, so none has to register.
 */
#include "engine/ui/LayoutNode.h"

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/LayoutSystem.h"

namespace Quorvel {

void LayoutNode::Scan() {
  const SceneObject& object = rect_.Object();
  // The pointers below are raw, so one removal drops them all and the list is read again from its
  // start. Otherwise only components from seenComponents_ on are new.
  if (std::exchange(seenRemovals_, object.RemovedComponents()) != object.RemovedComponents()) {
    seenComponents_ = 0;
    group_ = nullptr;
    fitter_ = nullptr;
    element_ = nullptr;
    sources_.clear();
  }
  const auto& components = object.Components();
  for (; seenComponents_ < components.size(); ++seenComponents_) {
    Component* component = components[seenComponents_].get();
    if (auto* group = dynamic_cast<LayoutGroup*>(component)) group_ = group;
    if (auto* fitter = dynamic_cast<LayoutFitter*>(component)) fitter_ = fitter;
    if (auto* element = dynamic_cast<LayoutElement*>(component)) element_ = element;
    if (auto* source = dynamic_cast<LayoutSource*>(component)) sources_.push_back({component, source});
  }
}

LayoutGroup* LayoutNode::Group() {
  Scan();
  return group_ && group_->Enabled() ? group_ : nullptr;
}
LayoutFitter* LayoutNode::Fitter() {
  Scan();
  return fitter_ && fitter_->Enabled() ? fitter_ : nullptr;
}
bool LayoutNode::IgnoresLayout() {
  Scan();
  return element_ && element_->Enabled() && element_->IgnoresLayout();
}

bool LayoutNode::AsksBelow() {
  Scan();
  return std::ranges::any_of(
      sources_, [](const Source& source) { return source.Owner->Enabled() && source.Wishes->AsksBelow(); });
}

const LayoutWish& LayoutNode::Wish(int axis) {
  const std::uint8_t old = static_cast<std::uint8_t>(WidthWish << axis);
  const float width = rect_.Size().x;
  // A height counts only for the width it was worked out for, so a new width renews it even when
  // its bit is clear.
  if (!(Parts & old) && (axis == 0 || heightIsFor_ == width)) return wishes_[axis];
  Scan();
  Parts = static_cast<std::uint8_t>(Parts & ~old);
  if (axis == 1) heightIsFor_ = width;
  LayoutWish& result = wishes_[axis] = {};
  std::array<int, 3> priorities{};
  for (const Source& source : sources_) {
    if (!source.Owner->Enabled()) continue;
    const LayoutWish wish = axis == 0 ? source.Wishes->WidthWish() : source.Wishes->HeightWish(width);
    const int priority = source.Wishes->LayoutPriority();
    int part = 0;
    for (float LayoutWish::* member : {&LayoutWish::Minimum, &LayoutWish::Preferred, &LayoutWish::Flexible}) {
      int& best = priorities[part++];
      float& value = result.*member;
      // Each of the three values is decided by itself. Preferred 50 at priority 0 and 30 at
      // priority 1 give 30 in either order; at equal priority they give 50. While there is no
      // value yet, even a priority below 0 counts.
      if (wish.*member < 0 || (value >= 0 && priority < best)) continue;
      value = value < 0 || priority > best ? wish.*member : std::max(value, wish.*member);
      best = priority;
    }
  }
  return result;
}

std::optional<float> LayoutNode::FittedSize(int axis) {
  LayoutFitter* fitter = Fitter();
  const FitMode mode = fitter ? fitter->Mode(axis) : FitMode::Free;
  if (mode == FitMode::Free) return std::nullopt;
  const LayoutWish& wish = Wish(axis);
  const float minimum = std::max(0.0f, wish.Minimum);
  // A missing preferred wish is -1, so the minimum, itself at least 0, takes its place.
  return fitter->Limit(axis, mode == FitMode::Minimum ? minimum : std::max(minimum, wish.Preferred));
}

void LayoutNode::Place(int axis, float offset, float size) {
  system_.Drive(rect_, [&] { rect_.SetInset(axis == 0 ? Edge::Left : Edge::Top, offset, size); });
}

float LayoutNode::OwnSize(int axis) {
  if (ownSize_[axis] < 0) ownSize_[axis] = rect_.Size()[axis];
  return ownSize_[axis];
}

void LayoutNode::ReportResize(const glm::vec2& before) {
  const glm::vec2 now = rect_.Size();
  // Sizes set through Drive are not remembered, or OwnSize would return what a group gave.
  for (int axis = 0; axis < 2 && !system_.IsDriving(rect_); ++axis) {
    if (before[axis] != now[axis]) ownSize_[axis] = now[axis];
  }
  system_.ReportResize(rect_, before.x != now.x);
}

void LayoutNode::Arrange(int axis) {
  const std::uint8_t old = static_cast<std::uint8_t>(Width << axis);
  if (!(Parts & old)) return;
  Parts = static_cast<std::uint8_t>(Parts & ~old);
  UiRect* parent = rect_.ParentRect();
  LayoutGroup* outer = parent && !IgnoresLayout() ? parent->Node().Group() : nullptr;
  if (!outer) {  // a group around it has taken the fitter into account
    if (const auto size = FittedSize(axis)) {
      system_.Drive(rect_, [&] { rect_.SetSize(axis, *size); });
    }
  }
  LayoutGroup* group = Group();
  if (!group) return;
  group->Arrange(axis);
  // Members come after the group has placed them, because they arrange their own content inside
  // the size they got.
  for (UiRect* child : group->Members()) child->Node().Arrange(axis);
}

}  // namespace Quorvel
