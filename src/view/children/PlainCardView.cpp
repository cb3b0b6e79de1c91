/*
 * Lists the one renderer that both takes the content's sprite and is handed out as the picture.
 */
#include "view/children/PlainCardView.h"

namespace Quorvel::View {

COMPONENT(PlainCardView, ChildCardView<>, FIELDS(frontRenderer_))

}  // namespace Quorvel::View
