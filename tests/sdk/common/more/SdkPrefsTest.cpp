#include <gtest/gtest.h>

#include "sdk/common/more/SdkPrefs.h"

using namespace Kelvora;

namespace {

struct PickyPrefs {
  int Count = 1;
  bool Validate() const { return Count > 0; }
};

}  // namespace

RECORD(PickyPrefs, Count)

TEST(SdkPrefs, SaveOnceBetweenTheirEvents) {
  std::string heard;
  std::function<void()> inside = [] {};
  SdkPrefs<PickyPrefs> prefs({}, "picky",
                             {.SetDefaults = [&](PickyPrefs&) { heard += 'l'; },
                              .DoSave = [&](const PickyPrefs&) { heard += 's', inside(); }});
  prefs.PreSave.SubscribeForever([&] { heard += '('; });
  prefs.PostSave.SubscribeForever([&] { heard += ')'; });
  const auto saved = [&](int count) {
    heard.clear();
    prefs.Values.Count = count;
    prefs.Save();
    return heard;
  };
  EXPECT_EQ(saved(0), "()");
  inside = [] { throw std::runtime_error("no room"); };
  EXPECT_THROW(saved(2), std::runtime_error);
  EXPECT_EQ(heard, "(s)");
  inside = [&] { prefs.Save(), prefs.Save(); };
  EXPECT_EQ(saved(2), "(s()()l)");
  EXPECT_EQ(prefs.Values.Count, 1) << "nobody wrote it anywhere";
}

TEST(SdkPrefs, AreWrittenWithoutWhatTheEditorKeeps) {
  std::string document = R"({"version": "9", "logServiceSamplePercentage": 50})";
  SdkPrefs<CommonSdkPrefs> prefs(
      {.ReadSettings = [&](const std::string&) { return document; }}, "commonSdk",
      {.DoSave = [&](const auto& values) { document = ResourceOf(values).Write(); }});
  EXPECT_FALSE(prefs.Values.Version);
  prefs.Values.Version = "1";
  prefs.Values.LogCategories[LoggingEnvironment::Qa]["A"] = LogLevel::Warn;
  prefs.Save();
  EXPECT_TRUE(document.starts_with(R"({"logLevels":{"Qa":{"A":"Warn"}},"disablePrefsLogConfig":false,)"))
      << document;
  EXPECT_FALSE(document.contains("version") || document.contains("ultTool"));
  EXPECT_EQ(prefs.Values.LogServiceSamplePercentage, 50);
}
