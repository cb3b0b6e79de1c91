#pragma once

#include "meta/microevents/MicroEvent.h"

namespace Quorvel {

// One effect that runs now, as the level, the shop and the map see it.
struct ActiveMicroEventData {
  MicroEvent::LevelFilter levelFilter = MicroEvent::LevelFilter::None;  // on which levels it holds
  float effectValue = 0, upgradeEffectValue = 0;
  std::int64_t endTimestamp = 0;  // UTC milliseconds
  MicroEvent::BonusBundles bonusBundles, upgradedBonusBundles;

  // An upgrade counts from the moment in which it comes.
  float EffectValue(const MicroEventSetting& setting) const;
  const MicroEvent::BonusBundles& BonusBundle(const MicroEventSetting& setting) const;
};

// In the order in which they were asked for.
using ActiveMicroEvents = OrderedMap<MicroEvent::Effect, std::pair<ActiveMicroEventData, MicroEventSetting*>>;

}  // namespace Quorvel
