#include "meta/daily/DailyLogin.h"

#include "backend/CloudFrontRequest.h"
#include "core/extension/DateTimeExtension.h"
#include "framework/config/ConfigSection.h"
#include "meta/daily/DailyLoginSetting.h"
#include "meta/daily/LoginStreakData.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"

namespace Quorvel {
namespace {

// None before the first answer.
std::optional<LocalDateTime> ServerTime() {
  const DateTime last = CloudFrontRequest::LastRequestDate;
  return ToTicks(last) > 0 ? std::optional(ToLocalTime(last)) : std::nullopt;
}

LocalDateTime NextReset(LocalDateTime now) {
  const LocalDateTime today = Extension::FloorTo(now, std::chrono::days(1));
  return today + DailyResetHour + std::chrono::days(now - today < DailyResetHour ? 0 : 1);
}

}  // namespace

void UpdateDailyLogin() {
  DailyLoginSetting& login = *Lookups::Progress().DailyLogin;
  if (const auto now = ServerTime()) {
    const LocalDateTime next = NextReset(*now);
    if (ServerConfirmedDaily()) {
      const bool isFirst = login.Timestamp.Value() == 0;
      login.Timestamp.SetValue(ToTicks(next));
      login.Claimed.SetValue(isFirst);
    } else if (login.Timestamp.Value() > ToTicks(next + std::chrono::days(2))) {
      // Some clock ran ahead, by more than time zones explain. There would be no reward until it is that day.
      login.Timestamp.SetValue(ToTicks(next));
    }
  }
  if (login.NeverClaimedBefore() && CanShowDaily() && !FirstDailyNewSessionOnly())
    login.Claimed.SetValue(false);
}

bool ShouldHaveDaily() { return Lookups::Progress().DailyLogin->Timestamp.Value() < ToTicks(LocalNow()); }

bool ServerConfirmedDaily() {
  const auto now = ServerTime();
  return now && Lookups::Progress().DailyLogin->Timestamp.Value() < ToTicks(*now);
}

bool CanShowDaily() {
  if (!Lookups::Progress().DailyLogin->NeverClaimedBefore()) return true;
  const auto config = Lookups::Configuration();
  const int ofStreak = config ? ConfigSection<LoginStreakBonus>(*config, &GameConfigData::loginStreakBonus)
                                    .firstSessionLevel.value_or(1)
                              : 1;
  const int level =
      Lookups::Player().GetConfigValue(&ConfigurationDelta::minLevelComeback).value_or(ofStreak);
  const int gold = Lookups::Player()
                       .GetConfigValue(&ConfigurationDelta::maxGoldBalanceComeback)
                       .value_or(std::numeric_limits<int>::max());
  return Lookups::Progress().CurrentLevelNumber() >= level &&
         Lookups::Wallet().CountOf(GoodTypes::Gold) < gold;
}

bool FirstDailyNewSessionOnly() {
  return Lookups::Player().GetConfigValue(&ConfigurationDelta::newSessionComeback).value_or(false);
}

bool IsDailyBlocked() {
  const DailyLoginSetting& login = *Lookups::Progress().DailyLogin;
  if (!login.NeverClaimedBefore()) return false;
  return !CanShowDaily() || (FirstDailyNewSessionOnly() && login.Claimed.Value());
}

}  // namespace Quorvel
