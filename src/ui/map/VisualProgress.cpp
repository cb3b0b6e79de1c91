#include "ui/map/VisualProgress.h"

#include "core/Assert.h"

namespace Quorvel {

COMPONENT(BaseVisualProgress, Component, FIELDS(scoreTarget_))

void BaseVisualProgress::OnWake() { Assert::IsNotNull(scoreTarget_, "scoreTarget != null"); }

}  // namespace Quorvel
