#include "engine/ui/LayoutSystem.h"

#include "engine/ui/LayoutSource.h"

namespace Quorvel {

void LayoutSystem::Step(double) {
  Rects.Walk([](UiRect& rect) { rect.Refresh(); });
}

void LayoutChanged(SceneObject& object) { object.GetEngine().MarkChanged(); }

}  // namespace Quorvel
