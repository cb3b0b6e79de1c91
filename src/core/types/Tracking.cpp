#include "core/types/Tracking.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(TrackingStatus, Unsupported, NotDetermined, Restricted, Denied, Authorized)
ENUM(IdfaPopups, InGame, System)
ENUM(IdfaActions, Prompted, Allowed, Denied)

}  // namespace Quorvel
