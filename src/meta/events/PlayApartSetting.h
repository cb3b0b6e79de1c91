#pragma once

#include "meta/events/EventSetting.h"

namespace Quorvel {

class PlayApartSetting : public EventSetting {
 public:
  PlayApartSetting(Setting<>* owner, Sync sync, std::string_view name)
      : EventSetting(EventTypes::PlayApartTogether, owner, sync, name) {}

  // When the time for the next free play began: UTC milliseconds, 0 for never.
  Setting<std::int64_t> LastGrantedTimestamp{this, Sync::Yes, "lastGrantedTimestamp"};
  void RefreshTimestamp();
};

}  // namespace Quorvel
