#include "view/children/LateEnd.h"

#include "engine/Engine.h"

namespace Quorvel::View {

COMPONENT(LateEnd, Component, FIELDS(Remaining))

void LateEnd::OnFrame() {
  Remaining -= GetEngine().DeltaTime();
  if (Remaining <= 0) Object().Destroy();
}

void DestroyAfter(SceneObject& object, double seconds) { object.GetOrAdd<LateEnd>().Remaining = seconds; }

}  // namespace Quorvel::View
