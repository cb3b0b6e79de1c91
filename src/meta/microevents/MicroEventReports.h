#pragma once

#include <optional>

#include "core/types/Placements.h"

namespace Quorvel {

class MicroEvent;
class MicroEventSetting;
enum class ItemEndReason;

// What the operator hears of a quest.
void FireMicroEventStarted(const MicroEvent& me, const MicroEventSetting& setting, Placements placement,
                           int activationCount);
void FireMicroEventSeen(const MicroEvent& me, const MicroEventSetting& setting, Placements placement);
void FireMicroEventGoalCompleted(const MicroEvent& me, const MicroEventSetting& setting);
void FireMicroEventEnded(const MicroEvent& me, const MicroEventSetting& setting,
                         std::optional<Placements> shownReason, ItemEndReason endReason);

}  // namespace Quorvel
