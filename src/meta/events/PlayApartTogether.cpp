#include "meta/events/PlayApartTogether.h"

#include "base/Clock.h"
#include "base/Types.h"
#include "framework/settings/SettingPart.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/events/PlayApartSetting.h"
#include "meta/events/PopupPlayApartTogether.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"

namespace Quorvel {

RECORD_OF(PlayApartTogether, QuorvelEvent, freeplayTimeoutInSeconds, maxFreeplays)
SETTING_PART(PlayApartSetting)

const ClassInfo* PlayApartTogether::GetEntryPopupType() const {
  return &PopupPlayApartTogether::StaticClass();
}

void PlayApartSetting::RefreshTimestamp() { LastGrantedTimestamp.SetValue(Clock::UtcNow()); }

// --- the player's

namespace {

PlayApartSetting& Mine() { return *Lookups::Progress().PlayApart; }

double SecondsSinceGrant() {
  return static_cast<double>(Clock::UtcNow() - Mine().LastGrantedTimestamp.Value()) / 1000;
}

}  // namespace

bool IsPlayApartActive() { return IsEventActive(Mine()); }

std::optional<PlayApartRefill> GetPlayApartRefill() {
  const auto event = GetActiveEvent<PlayApartTogether>(Mine());
  if (!event || event->freeplayTimeoutInSeconds <= 0 ||
      Lookups::Wallet().CountOf(GoodTypes::FreePlay) >= event->maxFreeplays)
    return std::nullopt;
  const double progress = std::clamp(SecondsSinceGrant() / event->freeplayTimeoutInSeconds, 0.0, 1.0);
  return PlayApartRefill{progress, (1 - progress) * event->freeplayTimeoutInSeconds};
}

void CheckPlayApart() {
  const auto event = GetActiveEvent<PlayApartTogether>(Mine());
  if (!event || event->freeplayTimeoutInSeconds <= 0) return;
  // A moment that is still to come was noted by a clock that ran ahead.
  if (!Mine().LastGrantedTimestamp.IsModified() || SecondsSinceGrant() < 0) Mine().RefreshTimestamp();
  const int missing = event->maxFreeplays - Lookups::Wallet().CountOf(GoodTypes::FreePlay);
  if (missing <= 0) return Mine().RefreshTimestamp();
  const double timeouts = SecondsSinceGrant() / event->freeplayTimeoutInSeconds;
  if (timeouts <= 1) return;
  Mine().RefreshTimestamp();
  Grant(Goods{{GoodTypes::FreePlay, static_cast<int>(std::min<double>(timeouts, missing))}}, "EventReward",
        "PlayApartTogetherEvent");
}

}  // namespace Quorvel
