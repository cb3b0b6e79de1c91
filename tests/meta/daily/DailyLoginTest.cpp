#include <gtest/gtest.h>

#include "backend/CloudFrontRequest.h"
#include "core/extension/DateTimeExtension.h"
#include "meta/daily/DailyLogin.h"
#include "meta/daily/DailyLoginSetting.h"
#include "tests/kit/game/TestPlayer.h"
#include "tests/kit/StoppedClock.h"
#include "tests/kit/TimeZone.h"

using namespace Quorvel;

namespace {

struct DailyLoginTest : testing::Test, TestPlayer {
  DailyLoginTest() {
    SetPaths({{100, 300}});
    CloudFrontRequest::LastRequestDate = FromTicks(0);  // of whatever played before
  }
  ~DailyLoginTest() override { CloudFrontRequest::LastRequestDate = FromTicks(0); }
  // As the server's answer would say it, at that time on the device's clock.
  static void SetServerTime(int day, int hour) {
    CloudFrontRequest::LastRequestDate = ToUtc(Local(day, hour));
  }
  static LocalDateTime Local(int day, int hour) {
    return LocalDateTime(std::chrono::local_days(std::chrono::year(2024) / 5 / day).time_since_epoch() +
                         std::chrono::hours(hour));
  }
  DailyLoginSetting& Login = *Progress().DailyLogin;
};

TEST_F(DailyLoginTest, BeginsADayAtThreeInTheMorningByTheServersClock) {
  struct Case {
    int ServerDay, ServerHour, StoredDay, ExpectedDay;
    bool IsDue;
  };
  for (const Case& c : {Case{10, 2, 9, 10, true}, Case{10, 3, 10, 10, false}, Case{10, 4, 10, 11, true}}) {
    Login.Timestamp.SetValue(ToTicks(Local(c.StoredDay, 3)));
    Login.Claimed.SetValue(true);
    Login.LastClaimedTimestamp.SetValue(1);
    SetServerTime(c.ServerDay, c.ServerHour);
    UpdateDailyLogin();
    EXPECT_EQ(Login.Timestamp.Value(), ToTicks(Local(c.ExpectedDay, 3)));
    EXPECT_EQ(Login.Claimed.Value(), !c.IsDue);
  }
}

TEST_F(DailyLoginTest, TellsTheTimeUntilItsNextDayAlsoWhenClocksChangeInBetween) {
  TimeZone zone;
  zone.MoveTo("CET-1CEST,M3.5.0,M10.5.0/3");
  using namespace std::chrono;
  for (const auto& [date, hours] : {std::pair(March / 30, 5), {May / 10, 6}, {October / 26, 7}}) {
    const LocalDateTime evening(local_days(date / 2024).time_since_epoch() + 21h);
    Login.Timestamp.SetValue(ToTicks(evening + 6h));
    const StoppedClock clock(Extension::ToUnixMS(ToUtc(evening)));
    EXPECT_EQ(Login.TimeUntilReset(), std::chrono::hours(hours));
  }
}

TEST_F(DailyLoginTest, GoesOnAfterAClockThatRanYearsAhead) {
  Login.Timestamp.SetValue(ToTicks(Local(10, 3) + std::chrono::days(3650)));
  Login.Claimed.SetValue(true);
  Login.LastClaimedTimestamp.SetValue(1);
  SetServerTime(10, 12);
  UpdateDailyLogin();
  EXPECT_TRUE(Login.Claimed.Value()) << "today's reward has been taken";
  SetServerTime(11, 4);
  UpdateDailyLogin();
  EXPECT_FALSE(Login.Claimed.Value());
}

TEST_F(DailyLoginTest, OffersTheFirstRewardToWhoeverIsFarEnoughAndPoorEnough) {
  Values.minLevelComeback = 5;
  Values.maxGoldBalanceComeback = 1'000;
  EXPECT_FALSE(ServerConfirmedDaily()) << "no answer yet";
  UpdateDailyLogin();
  EXPECT_TRUE(Login.Claimed.Value());
  EXPECT_TRUE(IsDailyBlocked());
  Progress().SetOldLevelIndex(4);
  UpdateDailyLogin();
  EXPECT_FALSE(Login.Claimed.Value());
  EXPECT_FALSE(IsDailyBlocked());
  Consumables()[GoodTypes::Gold].SetValue(1'000);
  EXPECT_TRUE(IsDailyBlocked());
}

}  // namespace
