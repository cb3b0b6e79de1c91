#include <gtest/gtest.h>

#include "base/Clock.h"
#include "core/services/Localization.h"
#include "presentation/notifications/ConfiguredNotifications.h"
#include "presentation/notifications/NotificationSetting.h"

using namespace Quorvel;

namespace {

struct NotificationsTest : testing::Test, ILocalization {
  std::string Translate(std::string_view term) const override {
    return term == "missing" ? "missing" : fmt::format("text of {}", term);
  }
  std::string TranslatePlural(std::string_view term, int) const override { return std::string(term); }
  // "title after minutes", for each notification that a player at that level gets.
  std::string At(int level) const {
    std::string told;
    for (const LocalNotification& notification : ConfiguredNotifications(Document, level)) {
      const auto wait = std::chrono::round<std::chrono::minutes>(notification.FireDate - UtcNow());
      told += fmt::format("{} after {}; ", notification.Title, wait.count());
    }
    return told;
  }

  Service<ILocalization> Texts{*this};
  Json Document = *Json::Parse(R"({
    "timers": [ { "id": "day", "sendAfterHours": 24.0, "sendAfterMinutes": 30 }, { "id": "week", "sendAfterHours": 168 },
                { "id": "never" } ],
    "notifications": [
      { "priority": 2, "timerIDs": [ "day" ], "locTextTitleId": "late", "locTextMessageId": "m" },
      { "priority": 1, "timerIDs": [ "day", "week" ], "locTextTitleId": "town", "locTextMessageId": "m",
        "condition": { "minLevel": 20, "maxLevel": 0 } },
      { "priority": 3, "timerIDs": [ "week" ], "locTextTitleId": "early", "locTextMessageId": "m",
        "condition": { "minLevel": 0, "maxLevel": 5 } } ] })");
};

}  // namespace

TEST_F(NotificationsTest, EachTimeHasTheMostUrgentTextForTheLevel) {
  EXPECT_EQ(At(5), "text of late after 1470; text of early after 10080; ");
  EXPECT_EQ(At(19), "text of late after 1470; ");
  EXPECT_EQ(At(20), "text of town after 1470; text of town after 10080; ");
  EXPECT_TRUE(ConfiguredNotifications(Json(), 1).empty());
}

TEST_F(NotificationsTest, DocumentsThatCannotWorkAreToldApart) {
  EXPECT_EQ(CheckConfiguredNotifications(Document), "");
  EXPECT_EQ(CheckConfiguredNotifications(Json()), "");
  EXPECT_NE(CheckConfiguredNotifications(*Json::Parse(R"({ "timers": [ { "id": "day" } ] })")), "");
  EXPECT_NE(CheckConfiguredNotifications(
                *Json::Parse(R"({ "timers": [ { "id": "day" } ], "notifications": [ {} ] })")),
            "");
}

// The server and old save files know these keys, the odd blank included.
TEST(NotificationSetting, KeepsItsKeys) {
  NotificationSetting reward;
  reward.UpdateData("Garden", Extension::ToDateTime(1'700'000'000'000), false);
  EXPECT_EQ(reward.GetJsonData().Write(),
            R"({"popupLink":"Garden","claimTimestamp ":1700000000000,"clearOnNewSession":false})");
}
