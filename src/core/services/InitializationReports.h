#pragma once

#include <string>
#include <string_view>

#include "base/OrderedMap.h"
#include "core/services/Service.h"
#include "core/types/InitializationState.h"

namespace Quorvel {

// Tells analytics at once how far a part of the game has come, so that a start that hangs can be found.
class IInitializationReports {
 public:
  virtual ~IInitializationReports() = default;
  virtual void FireStateChanged(std::string_view object, InitializationState state,
                                const OrderedMap<std::string, std::string>& customData) = 0;
};

// `object` is the simple name of the class that reports.
inline void FireStateChanged(std::string_view object, InitializationState state,
                             const OrderedMap<std::string, std::string>& customData = {}) {
  if (auto* reports = Service<IInitializationReports>::Get())
    reports->FireStateChanged(object, state, customData);
}

}  // namespace Quorvel
