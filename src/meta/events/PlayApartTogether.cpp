#include "meta/events/PlayApartTogether.h"

#include "base/Clock.h"
#include "base/Types.h"
#include "framework/settings/SettingPart.h"
#include "meta/events/PlayApartSetting.h"
#include "meta/events/PopupPlayApartTogether.h"

namespace Quorvel {

RECORD_OF(PlayApartTogether, QuorvelEvent, freeplayTimeoutInSeconds, maxFreeplays)
SETTING_PART(PlayApartSetting)

const ClassInfo* PlayApartTogether::GetEntryPopupType() const {
  return &PopupPlayApartTogether::StaticClass();
}

void PlayApartSetting::RefreshTimestamp() { LastGrantedTimestamp.SetValue(Clock::UtcNow()); }

}  // namespace Quorvel
