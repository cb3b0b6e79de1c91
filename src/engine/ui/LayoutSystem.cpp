#include "engine/ui/LayoutSystem.h"

#include "base/Contains.h"
#include "engine/render/DrawSystem.h"
#include "engine/ui/Canvas.h"

namespace Quorvel {

void LayoutSystem::Settle() {
  if (!engine_.HasChanged()) return;
  Scalers.Walk([](CanvasScaler& scaler) { scaler.Fit(); });
  Rects.Walk([](UiRect& rect) { rect.Refresh(); });
  const bool isNewStructure =
      std::exchange(structure_, engine_.StructureVersion()) != engine_.StructureVersion();
  Components.Walk([&](LayoutComponent& component) {
    bool isOld = component.TakeChange();
    if (isNewStructure) {
      if (auto* group = dynamic_cast<LayoutGroup*>(&component)) isOld |= group->CollectMembers();
    }
    if (isOld) LayoutChanged(component.Object());
  });
  // Arranging one group may resize another. Two that chase each other go on in the next frame.
  constexpr int mostRounds = 8;
  for (int round = 0; round < mostRounds && !roots_.empty(); ++round) {
    for (const Handle<UiRect>& handle : std::exchange(roots_, {})) {
      if (!handle || !handle->Object().IsActive()) continue;
      handle->Node().Arrange(0);
      handle->Node().Arrange(1);
    }
  }
}

// Wishes travel up: a longer text changes its row, the column of rows and the content that is fitted to it.
void LayoutSystem::MarkOld(UiRect& rect) {
  const auto arrange = [&](UiRect* root) {
    if (!root->Node().Group() && !root->Node().Fitter()) return;
    if (!Contains(roots_, root, &Handle<UiRect>::Get)) roots_.emplace_back(root);
  };
  UiRect* at = &rect;
  for (;;) {
    LayoutNode& node = at->Node();
    node.Parts = LayoutNode::All;
    UiRect* parent = at->ParentRect();
    if (!parent || node.IgnoresLayout()) break;
    if (!parent->Node().Group()) {
      if (!parent->Node().AsksBelow()) break;
      arrange(at);  // nobody else does, but what lies above it must know first how large it wants to be
    }
    at = parent;
  }
  arrange(at);
}

void LayoutSystem::ReportResize(UiRect& rect, bool width) {
  if (!IsDriving(rect)) return MarkOld(rect);
  // The pass that is under way comes here next. A new width means other heights, up to the outermost group.
  rect.Node().Parts |= width ? LayoutNode::Width | LayoutNode::Height : LayoutNode::Height;
  if (!width) return;
  for (UiRect* at = &rect; at; at = at->ParentRect()) {
    if (at != &rect && !at->Node().Group()) break;
    at->Node().Parts |= LayoutNode::Height | LayoutNode::HeightWish;
  }
}

float LayoutSystem::Zoom() const { return Eye ? Eye->Zoom() : 1; }

Rect LayoutSystem::SafeArea() const {
  const glm::vec2 view(engine_.System<DrawSystem>().ViewSize());
  return correctSafeArea_ ? correctSafeArea_(UncorrectedSafeArea(), view) : UncorrectedSafeArea();
}

Rect LayoutSystem::UncorrectedSafeArea() const {
  const glm::vec2 view(engine_.System<DrawSystem>().ViewSize());
  return safeArea_.value_or(Rect{0, 0, view.x, view.y});
}

void LayoutSystem::SetSafeArea(std::optional<Rect> pixels) {
  safeArea_ = pixels;
  engine_.System<DrawSystem>().ViewChanged.Raise();
}

void LayoutSystem::CorrectSafeArea(std::function<Rect(const Rect&, glm::vec2)> correct) {
  correctSafeArea_ = std::move(correct);
  engine_.System<DrawSystem>().ViewChanged.Raise();
}

void LayoutChanged(SceneObject& object) {
  object.GetEngine().MarkChanged();
  if (UiRect* rect = UiRect::Of(object)) object.GetEngine().System<LayoutSystem>().MarkOld(*rect);
}

}  // namespace Quorvel
