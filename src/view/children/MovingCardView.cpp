#include "view/children/MovingCardView.h"

namespace Quorvel::View {

COMPONENT(MovingCardView, ChildCardView<>, FIELDS(movingCardRenderer_, (sortingGroup_, MayBeUnbound)))

}  // namespace Quorvel::View
