#pragma once

#include "core/types/Placements.h"
#include "meta/microevents/MicroEventSetting.h"
#include "presentation/flow/Busy.h"
#include "presentation/popups/PopupBaseData.h"

namespace Quorvel {

struct MicroEventPopupData : PopupBaseData {
  MicroEventPopupData(std::shared_ptr<const MicroEvent> me, MicroEventSetting& saved, Placements placement)
      : reason(placement), config(std::move(me)), setting(&saved) {}
  Placements reason;
  std::shared_ptr<const MicroEvent> config;
  MicroEventSetting* setting;
  BusyFlag away;  // while the player is where the quest has led him; whoever showed it waits for him
};

}  // namespace Quorvel
