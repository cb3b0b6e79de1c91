#include "tests/view/LevelScene.h"

namespace Quorvel::View {

COMPONENT(PlainBoard, BoardLayout)
COMPONENT(PlainStock, CardContainerCore)
COMPONENT(PlainWaste, CardContainerCore)
COMPONENT(PlainCombo, ViewCore)

}  // namespace Quorvel::View
