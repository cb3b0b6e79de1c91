#include "level/Lookups.h"

#include "framework/DataFramework.h"
#include "standins/TriggerManager.h"

namespace Quorvel::Level {

MicroEventsManager& MicroEvents() { return DataFramework::Instance()->TriggerManager().MicroEventsManager(); }

}  // namespace Quorvel::Level
