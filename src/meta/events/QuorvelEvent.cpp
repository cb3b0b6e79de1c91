#include "meta/events/QuorvelEvent.h"

#include "base/Types.h"

namespace Quorvel {

RECORD_OF(QuorvelEvent, ConfigurableItem, triggers, type)

std::string QuorvelEvent::GetConfigurableType() const { return type ? std::string(NameOf(*type)) : ""; }

}  // namespace Quorvel
