#include "standins/InboxHelper.h"

namespace Quorvel {

COMPONENT(InboxHelper, Component)

}  // namespace Quorvel
