#pragma once

#include "core/types/Placements.h"
#include "meta/microevents/MicroEventSetting.h"
#include "presentation/popups/PopupBaseData.h"

namespace Quorvel {

struct MicroEventPopupData : PopupBaseData {
  MicroEventPopupData(std::shared_ptr<const MicroEvent> me, MicroEventSetting& saved, Placements placement)
      : reason(placement), config(std::move(me)), setting(&saved) {}
  Placements reason;
  std::shared_ptr<const MicroEvent> config;
  MicroEventSetting* setting;
};

}  // namespace Quorvel
