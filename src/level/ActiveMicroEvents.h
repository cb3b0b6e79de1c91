#pragma once

#include <cstdint>
#include <string>

#include "base/OrderedMap.h"
#include "standins/MicroEvents.h"

namespace Quorvel {

// One effect that runs now, as the level, the shop and the map see it.
struct ActiveMicroEventData {
  MicroEvent::LevelFilter levelFilter = MicroEvent::LevelFilter::None;  // on which levels it holds
  float effectValue = 0, upgradeEffectValue = 0;
  std::int64_t endTimestamp = 0;  // UTC milliseconds
  OrderedMap<std::string, std::string> bonusBundles, upgradedBonusBundles;

  float EffectValue(const MicroEventSetting& setting) const {
    return setting.IsUpgraded ? upgradeEffectValue : effectValue;
  }
  const OrderedMap<std::string, std::string>& BonusBundle(const MicroEventSetting& setting) const {
    return setting.IsUpgraded ? upgradedBonusBundles : bonusBundles;
  }
};

using ActiveMicroEvents = MicroEventsManager::ActiveEvents;

}  // namespace Quorvel
