/*
 * Checks that the two analytics logging switches are kept as log levels in the common SDK
 * settings, where a switch that is on becomes Debug and one that is off becomes None.
 */
#include <gtest/gtest.h>

#include "sdk/analytics/AnalyticsSettings.h"

using namespace Kelvora;

TEST(AnalyticsPrefs, SaveTheirSwitchesAsLevelsOfDevelopment) {
  std::optional<std::string> document;
  // Only commonSdk reads back what DoSave wrote last; another key reads as missing, so the
  // analytics settings start without stored values.
  const DeviceFacts facts{
      .ReadSettings = [&](const std::string& key) { return key == "commonSdk" ? document : std::nullopt; }};
  SdkPrefs<CommonSdkPrefs> common(
      facts, "commonSdk", {.DoSave = [&](const auto& values) { document = ResourceOf(values).Write(); }});
  auto analytics = AnalyticsPrefs::Open(facts, common);
  const auto levelOf = [&](std::string_view category) {
    return common.Values.LogCategories[LoggingEnvironment::Development][std::string(category)];
  };
  EXPECT_EQ(levelOf(AnalyticsPrefs::ValidationLogCategory), LogLevel::Warn)
      << "missing levels are saved at once";
  analytics.Values.EventLogging = true;
  analytics.Values.ValidationLogging = false;
  analytics.Save();
  EXPECT_EQ(levelOf(AnalyticsPrefs::EventLogCategory), LogLevel::Debug);
  EXPECT_EQ(levelOf(AnalyticsPrefs::ValidationLogCategory), LogLevel::None);
  EXPECT_TRUE(analytics.Values.EventLogging && !analytics.Values.ValidationLogging);
}
