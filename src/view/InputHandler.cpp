#include "view/InputHandler.h"

namespace Quorvel::View {

Event<>& RunToEndHandler() {
  static Event<> event;
  return event;
}

}  // namespace Quorvel::View
