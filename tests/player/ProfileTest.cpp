#include <gtest/gtest.h>

#include "core/services/Localization.h"
#include "engine/Engine.h"
#include "player/AvatarsProvider.h"
#include "player/Profiles.h"
#include "player/ProfileSettings.h"
#include "tests/kit/PackedFolder.h"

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

TEST(ProfileSettings, WhoHasNoNameIsAGuestInHisOwnLanguage) {
  struct German : ILocalization {
    std::string Translate(std::string_view term) const override {
      return term == BaseProfile::GuestLocTag ? "Gast" : "";
    }
    std::string TranslatePlural(std::string_view, int) const override { return ""; }
  } german;
  const Service<ILocalization> texts(german);
  ProfileSettings profile;
  EXPECT_EQ(profile.UrlReadyProfileName(), "Gast");
  EXPECT_EQ(profile.GetJsonData().Write(), "{}");
  BaseProfile shown;
  shown.name = profile.UserName.Value();
  EXPECT_TRUE(shown.IsDefault());
  profile.SetUrlReadyProfileName("Ann");
  EXPECT_EQ(profile.UrlReadyProfileName(), "Ann");
  profile.SetUrlReadyProfileName("Gast");  // confirmed as the field showed it
  EXPECT_EQ(profile.UserName.Value(), "Guest") << "he is one in every language";
  profile.UserName.SetValue(std::string("%e2%80%8d"));  // once an emoji
  EXPECT_EQ(profile.UrlReadyProfileName(), "Gast") << "nobody could see that name";
}

TEST(ProfileSettings, KnowsTheFrameOfTheLeagues) {
  ProfileSettings profile;
  EXPECT_EQ(profile.UserLeaguesFrameId(), std::nullopt);
  profile.SharedLeaguesFrames.SetParsedValue({{SharedLeagues::UserLeagues, 3}});
  EXPECT_EQ(profile.UserLeaguesFrameId(), 3);
  EXPECT_EQ(profile.GetJsonData().Write(), "{}") << "it stays on the device";
}

TEST(AvatarsProvider, ShowsTheNearestPictureOfUnknownIds) {
  Engine engine({.Assets = "assets", .Packed = PackedFolder});
  const auto avatars = engine.System<TemplateSystem>().LoadData<AvatarsProvider>("AvatarsProvider");
  ASSERT_TRUE(avatars);
  const auto choices = avatars->GetPlayerAvatars();
  const int count = static_cast<int>(choices.size());
  EXPECT_EQ(avatars->GetPlayerAvatar(99), avatars->GetPlayerAvatar(count - 1));
  EXPECT_EQ(avatars->GetPlayerAvatar(-5), avatars->GetPlayerAvatar(0));
  EXPECT_FALSE(avatars->HasPlayerAvatar(count));
  EXPECT_FALSE(avatars->HasPlayerAvatar(AvatarsProvider::FacebookPlayerAvatarId));
  EXPECT_NE(avatars->GetPlayerFrame(LeagueType::Platinum), avatars->GetPlayerFrame(LeagueType::Golden));
  EXPECT_TRUE(std::ranges::is_sorted(choices, {}, &AvatarsProvider::Choice::GroupId));
}
