#include <gtest/gtest.h>

#include "player/ProfileSettings.h"

using namespace Quorvel;

TEST(ProfileSettings, StoresNamesEscaped) {
  ProfileSettings profile;
  for (const auto& [name, stored] : std::initializer_list<std::pair<std::string, std::string>>{
           {"Ann Lee", "Ann+Lee"}, {"a&b", "a%26b"}, {"é", "%c3%a9"}, {"100%", "100%25"}}) {
    profile.SetUrlReadyProfileName(name);
    EXPECT_EQ(profile.UserName.Value(), stored);
    EXPECT_EQ(profile.UrlReadyProfileName(), name);
  }
  profile.SetUrlReadyProfileName("Ann\u200B7");
  EXPECT_EQ(profile.UrlReadyProfileName(), "Ann");
  EXPECT_EQ(UnescapeName("5%"), "5%");
  EXPECT_EQ(UnescapeName("%zz%4"), "%zz%4");
}

TEST(ProfileSettings, KnowsTheFrameOfTheLeagues) {
  ProfileSettings profile;
  EXPECT_EQ(profile.UserLeaguesFrameId(), std::nullopt);
  profile.SharedLeaguesFrames.SetParsedValue({{SharedLeagues::UserLeagues, 3}});
  EXPECT_EQ(profile.UserLeaguesFrameId(), 3);
  EXPECT_EQ(profile.GetJsonData().Write(), "{}") << "it stays on the device";
}
