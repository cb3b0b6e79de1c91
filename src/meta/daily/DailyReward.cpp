#include "meta/daily/DailyReward.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/AccountRecords.h"
#include "analytics/records/GameRecords.h"
#include "backend/CloudFrontRequest.h"
#include "core/Assert.h"
#include "core/extension/DateTimeExtension.h"
#include "core/Logger.h"
#include "core/services/Localization.h"
#include "framework/config/ConfigSection.h"
#include "meta/daily/DailyLogin.h"
#include "meta/daily/DailyLoginSetting.h"
#include "meta/daily/LoginStreakData.h"
#include "player/Bundles.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"

namespace Quorvel {

RECORD(LoginStreakBonus::Comeback::Day, rewardBundleId, adRewardBundleId, hatLevel)
RECORD(LoginStreakBonus::Comeback, id, numericId, segmentationId, dailyHats, finalRewardBundleId, keysNeeded)
RECORD(LoginStreakBonus, comebacks, firstSessionLevel)

const LoginStreakBonus::Comeback* LoginStreakBonus::GetComebackById(int numericId) const {
  Assert::IsFalse(comebacks.empty(), "there is a streak of daily rewards");
  const auto found = std::ranges::find(comebacks, numericId, &Comeback::numericId);
  return found == comebacks.end() ? nullptr : &*found;
}

namespace {

using Comeback = LoginStreakBonus::Comeback;
constexpr int lastDay = DailyLoginSetting::LastStreakDay - 1;

struct Claim {
  const GameConfigurationWrapper& Configuration = *Lookups::Configuration();
  const LoginStreakBonus& Streaks =
      ConfigSection<LoginStreakBonus>(Configuration, &GameConfigData::loginStreakBonus);
  DailyLoginSetting& Login = *Lookups::Progress().DailyLogin;
  UserConsumables& Wallet = Lookups::Wallet();
  const DateTime Today = CloudFrontRequest::LastRequestDate;
  const std::int64_t LastClaim = Login.LastClaimedTimestamp.Value();
  // Days since the last claim, as the player counts them; none for the first one.
  const std::optional<int> DaysAway = CountDaysAway();

  std::optional<int> CountDaysAway() const {
    if (Login.NeverClaimedBefore()) return {};
    const int days = DaysBetween(Login.LastClaimed(), ToLocalTime(Today));
    if (!Login.LastClaimedLocally.IsModified()) return days;
    // Nobody misses a day by flying east, where it is tomorrow already: the clock he had then counts, too.
    const auto last = FromTicks<LocalDateTime>(Login.LastClaimedLocally.Value());
    return std::min(days, DaysBetween(last, last + (Today - FromTicks(LastClaim))));
  }
  // Nor by taking its gift after midnight.
  static int DaysBetween(LocalDateTime last, LocalDateTime today) {
    const auto daysFrom = [&](std::chrono::hours begin) {
      using std::chrono::days;
      return static_cast<int>(
          (std::chrono::floor<days>(today - begin) - std::chrono::floor<days>(last - begin)).count());
    };
    return std::min(daysFrom(std::chrono::hours(0)), daysFrom(DailyResetHour));
  }

  void ReportComeback() {
    if (DaysAway) {
      const auto away = Today - FromTicks(LastClaim);
      Lookups::Progress().Lapsing.SetOffDuration(
          std::chrono::duration_cast<std::chrono::milliseconds>(away).count());
    }
    const auto report = std::make_shared<AnalyticsComebackData>();
    if (DaysAway) report->SetDaysInactive(static_cast<float>(*DaysAway));
    if (!Streaks.comebacks.empty()) report->SetStreakDays(Login.StreakClaims.Value());
    Lookups::Analytics().FireComebackShown(report);
  }

  static UserConsumables::Record RecordOf(const char* reason) {
    return GrantRecord(reason, "DailyLogin", GrantAction::Bonus);
  }

  // The last one that fits the player, else the first.
  const Comeback& ChooseStreak() const {
    for (auto streak = Streaks.comebacks.rbegin(); streak != Streaks.comebacks.rend(); ++streak) {
      if (streak->segmentationId.empty() || !Configuration.GetSegmentationDataById(streak->segmentationId) ||
          Configuration.IsInSegment(streak->segmentationId))
        return *streak;
    }
    Assert::IsTrue(false, "no streak of daily rewards fits the player");
    return Streaks.comebacks.front();
  }

  void BeginStreak(bool takesKeys) {
    const Comeback& streak = ChooseStreak();
    Login.StreakId.SetValue(streak.numericId);
    Login.StreakClaims.SetValue(0);
    Lookups::Analytics().FireComebackShown(
        std::make_shared<AnalyticsComebackAssignedData>(ToJson(streak, {.OmitDefaults = true})));
    if (!takesKeys) return;
    Login.StreakKeysToCollect.SetValue(streak.keysNeeded);
    if (const int keys = Wallet.CountOf(GoodTypes::LoginStreakKey); keys > 0) {
      Wallet.UpdateVirtualGoods(RecordOf("DailyLoginStreakReset"), Goods{}, {},
                                Goods{{GoodTypes::LoginStreakKey, keys}});
    }
  }

  // None when the configuration doesn't know it, or the day has none.
  std::optional<Bundle> FindBundle(const std::string& id) const {
    const auto bundle = id.empty() ? nullptr : Configuration.GetBundleById(id);
    Assert::IsTrue(id.empty() || bundle, [&] { return "Daily reward bundle " + id + " not found!"; });
    return bundle ? std::optional(UpdatedGoldCopy(*bundle, 0)) : std::nullopt;
  }

  void PayStreak(DailyRewardData& paid) {
    if (!Login.IsStreakCached()) BeginStreak(true);
    if (DaysAway.value_or(0) >= 2) {
      BeginStreak(false);
      Login.TotalStreakClaims.SetValue(0);
    }
    const int day = Login.StreakClaims.Value();
    const Comeback* streak = Streaks.GetComebackById(Login.StreakId.Value());
    if (!streak) {  // it isn't configured any more
      BeginStreak(false);
      return PayStreak(paid);
    }
    const bool hasDay = static_cast<std::size_t>(day) < streak->dailyHats.size();
    auto bundle =
        FindBundle(hasDay ? streak->dailyHats[static_cast<std::size_t>(day)].rewardBundleId : std::string());
    if (day == lastDay) {
      if (!bundle) bundle.emplace();
      bundle->goods[GoodTypes::LoginStreakKey] += 1;
    }
    Login.TotalStreakClaims.SetValue(std::max(Login.TotalStreakClaims.Value(), day));
    if (bundle) {
      const auto record = RecordOf("DailyLoginStreak");
      record->SetDailyStreakWeekly(day);
      record->SetDailyStreakTotal(Login.TotalStreakClaims.Value());
      Wallet.UpdateVirtualGoods(record, *bundle);
    }
    paid.streakClaims = day;
    paid.streakId = Login.StreakId.Value();
    paid.streakKeysToCollect = Login.StreakKeysToCollect.Value();
    paid.keysAcquired = Wallet.CountOf(GoodTypes::LoginStreakKey);
    paid.receivedBundle = std::move(bundle);
    Login.TotalStreakClaims.Add(1);
    if (day < lastDay) return Login.StreakClaims.SetValue(day + 1);

    const bool opensChest = paid.keysAcquired >= paid.streakKeysToCollect;
    paid.finalReward = opensChest ? FindBundle(streak->finalRewardBundleId) : std::nullopt;
    if (paid.finalReward) Wallet.UpdateVirtualGoods(RecordOf("DailyLoginStreakComplete"), *paid.finalReward);
    BeginStreak(opensChest);
  }

  void PayBase(DailyRewardData& paid) {
    Bundle& bundle = paid.receivedBundle.emplace();
    bundle.goods[GoodTypes::Gold] = Configuration.GetCurrentReward().comeback.baseAmount.value_or(0);
    const int missedDays = std::clamp(DaysAway.value_or(0) - 1, 0, 3);
    if (missedDays > 0 && Wallet.CountOf(GoodTypes::FreePlay) < Configuration.maxOwnFreeplaysForComeback)
      bundle.goods[GoodTypes::FreePlay] = missedDays;
    Wallet.UpdateVirtualGoods(RecordOf("DailyLoginBase"), bundle);
  }

  void Pay(DailyRewardData& paid) {
    if (Login.StreakClaims.Value() > lastDay) {
      Logger::Log(LogCode::None, "StreakClaims overflow", fmt::format("{}", Login.StreakClaims.Value()));
      Login.StreakClaims.SetValue(lastDay);
    }
    ReportComeback();
    Streaks.comebacks.empty() ? PayBase(paid) : PayStreak(paid);
  }
};

}  // namespace

bool CanPayDailyReward() {
  return ToTicks(CloudFrontRequest::LastRequestDate) > 0 && Lookups::Progress().LevelIndex() > 0;
}

std::shared_ptr<DailyRewardData> ClaimDailyReward() {
  if (!CanPayDailyReward()) return nullptr;
  Claim claim;
  const auto paid = std::make_shared<DailyRewardData>();
  paid->headerText = Translate("inbox_daily_login");
  const auto isOpen = [&] { return !claim.Login.Claimed.Value(); };
  const auto mark = [&] {
    claim.Login.Claimed.SetValue(true);
    claim.Login.LastClaimedTimestamp.SetValue(ToTicks(claim.Today));
    claim.Login.LastClaimedLocally.SetValue(ToTicks(ToLocalTime(claim.Today)));
  };
  return PayOnce(isOpen, mark, [&] { claim.Pay(*paid); }) ? paid : nullptr;
}

}  // namespace Quorvel
