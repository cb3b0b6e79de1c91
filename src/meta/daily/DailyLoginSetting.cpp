#include "meta/daily/DailyLoginSetting.h"

#include "framework/settings/SettingPart.h"

namespace Quorvel {

SETTING_PART(DailyLoginSetting)

}  // namespace Quorvel
