#include <gtest/gtest.h>

#include "backend/records/ClubRecords.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteLibrary.h"
#include "meta/account/PopupDeleteAccount.h"
#include "meta/account/ProfilePopups.h"
#include "player/SyncPopups.h"
#include "player/UserSettings.h"
#include "tests/kit/game/TestPlayer.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/PopupScene.h"
#include "tests/kit/Says.h"

using namespace Quorvel;

namespace {

struct PlayerPopups : testing::Test {
  PlayerPopups() {
    Player.SetPaths({{100, 300}});
    Player.Progress().SetOldLevelIndex(41);
    Player.Consumables()[GoodTypes::Gold].SetValue(12'345);
    Player.Config.clubProfile = std::make_shared<PrivateClubProfile>();
    Player.Config.clubProfile->clubData.clubName = "Hedgehogs <size=200%>";
  }
  void TapIn(const char* button) {  // of the popup on top
    Tap(*PopupManager::Instance().GetCurrentPopup()->Object().Find("panel/content")->Find(button));
    Scene.Wait(0.6);
  }
  struct SignedIn : TestPlayer {
    std::optional<std::string> LoginIdOf(ThirdPartyLoginTypes account) const override {
      return Accounts.contains(account) ? std::optional<std::string>("id") : std::nullopt;
    }
    std::set<ThirdPartyLoginTypes> Accounts;
  };
  PopupScene Scene;
  SignedIn Player;
};

TEST_F(PlayerPopups, AsksWhichGameToKeepUntilThereIsAnAnswer) {
  const auto cloud = std::make_shared<PlayerData>();
  cloud->SetFromSyncedJson(*Json::Parse(R"({"levelIndex": 63, "goods": {"Gold": 780}})"));
  const auto data = std::make_shared<SyncData>(
      ProgressConflict{.Local = &Player, .Cloud = cloud, .CloudClubName = "The Night Owls"});
  auto* popup = Scene.Open<PopupSync>(data);
  Scene.Picture("sync");
  EXPECT_TRUE(Says(*popup, Translate("pu_sync_otherGame")));
  const auto expect = [&](const char* side, const char* title, int level, int gold, const std::string& club) {
    std::string told;
    for (const Label* label : popup->Object().Find("panel/content")->Find(side)->AllBelow<Label>())
      told += label->Text();
    for (const std::string& text :
         {Translate(title), Extension::AsAssetString(level, SpriteAsset::Level, true),
          Extension::AsGoldCoinString(gold), club})
      EXPECT_TRUE(told.contains(text)) << text << " isn't in " << told;
  };
  expect("local", "pu_sync_loadInfoCurrent", 42, 12'345, "Hedgehogs");
  expect("cloud", "pu_sync_loadInfoSaved", 64, 780, "The Night Owls");
  Scene.Close();  // the back key
  EXPECT_TRUE(popup->IsOpen());
  TapIn("cloud/cloudButton");
  EXPECT_FALSE(popup->IsOpen());
  ASSERT_TRUE(data->TakesCloud.HasCome());
  EXPECT_TRUE(*data->TakesCloud.Get());

  for (const bool isYes : {false, true}) {
    const Answer<bool> isSure;
    auto* question = Scene.Open<PopupSyncConfirm>(PopupSyncConfirm::QuestionFor(data->Conflict, isSure));
    Scene.Picture("sync-confirm");
    EXPECT_TRUE(Says(*question, Translate("pu_sync_loadHeader")));
    EXPECT_TRUE(Says(*question, Extension::FormatWith(Translate("pu_sync_loadInfo"), 64)));
    TapIn(isYes ? "buttons/yesButton" : "buttons/noButton");
    ASSERT_TRUE(isSure.HasCome());
    EXPECT_EQ(*isSure.Get(), isYes);
  }
}

TEST_F(PlayerPopups, SaysByWhichAccountTheOtherGameWasFoundUnlessItMayBeOneOfSeveral) {
  using enum ThirdPartyLoginTypes;
  const auto found = [](const char* account) {
    return Extension::FormatWith(Translate("pu_sync_accountExists"), Translate(account));
  };
  const std::pair<std::set<ThirdPartyLoginTypes>, std::string> cases[] = {
      {{SignInWithApple}, found("sync_apple")},
      {{SignInWithGoogle}, found("sync_google")},
      {{Facebook}, found("sync_facebook")},
      {{SignInWithApple, SignInWithGoogle}, Translate("pu_sync_otherGame")}};
  for (const auto& [accounts, text] : cases) {
    Player.Accounts = accounts;
    const auto data = std::make_shared<SyncData>(
        ProgressConflict{.Local = &Player, .Cloud = std::make_shared<PlayerData>()});
    EXPECT_TRUE(Says(*Scene.Open<PopupSync>(data), text));
    TapIn("local/localButton");
    EXPECT_TRUE(data->TakesCloud.HasCome() && !*data->TakesCloud.Get());
  }
}

TEST_F(PlayerPopups, DeletesAnAccountOnlyAfterATick) {
  int deleted = 0;
  const auto data = std::make_shared<DeleteAccountData>();
  data->messageText = "Delete your account?";
  data->longMessageText = "Your progress, your gold and everything you bought are lost on all devices.";
  data->greenButtonAction = [&] { ++deleted; };
  data->redButtonAction = [] {};
  data->withConfirmation = true;
  auto* popup = Scene.Open<PopupDeleteAccount>(data);
  Scene.Picture("delete-account");
  for (const std::string& text : {data->messageText, data->longMessageText}) EXPECT_TRUE(Says(*popup, text));
  const SceneObject& content = *popup->Object().Find("panel/content");
  SceneObject& green = *content.Find("buttons/greenButton");
  Tap(green);
  EXPECT_EQ(deleted, 0);
  Tap(*content.Find("confirmation"));
  Tap(green);
  popup->OnGreenButtonClicked();
  EXPECT_EQ(deleted, 1);
  Scene.Wait(0.6);
  EXPECT_FALSE(popup->IsOpen());
}

TEST_F(PlayerPopups, KeepsANameAndAPictureOnlyWhenTheyAreConfirmed) {
  ProfileSettings& profile = Player.Settings().Profile;
  auto* popup = Scene.Open<PopupEditProfile>();
  auto* field = popup->Object().GetBelow<UiInputField>();
  Scene.Picture("profile");
  field->Select();
  EXPECT_EQ(field->Text(), "") << "the guest's name is no beginning";
  field->SetText("Ann\nLee \U0001F98A");
  EXPECT_EQ(field->Text(), "Ann Lee ");

  TapIn("change/avatarSelectionButton");
  auto* pictures = PopupManager::Instance().GetPopup<PopupPlayerAvatarSelection>();
  ASSERT_TRUE(pictures);
  Scene.Picture("avatars");
  Tap(pictures->Object().AllBelow<AvatarSelectionItem>().at(5)->Object());
  TapIn("changeButton");
  EXPECT_EQ(profile.PictureSpriteId.Value(), 0);
  TapIn("buttons/okayButton");
  EXPECT_FALSE(popup->IsOpen());
  EXPECT_EQ(profile.PictureSpriteId.Value(), 5);
  EXPECT_EQ(profile.UrlReadyProfileName(), "Ann Lee ");
  EXPECT_TRUE(Player.Progress().PlayedFTUEs().contains("FTUE_ExplainProfile"));
}

TEST_F(PlayerPopups, AProfileStaysAsItWasForWhoeverOnlyLooksAtIt) {
  ProfileSettings& profile = Player.Settings().Profile;
  profile.SetUrlReadyProfileName("Ann");
  profile.PictureSpriteId.SetValue(5);
  profile.BorderSpriteId.SetValue(1);
  Scene.Open<PopupEditProfile>();
  TapIn("change/avatarSelectionButton");
  TapIn("changeButton");
  TapIn("buttons/okayButton");
  EXPECT_EQ(profile.UrlReadyProfileName(), "Ann");
  EXPECT_EQ(profile.PictureSpriteId.Value(), 5);
  EXPECT_EQ(profile.BorderSpriteId.Value(), 1);
}

TEST_F(PlayerPopups, ANameThatNobodyCanSeeIsNone) {
  ProfileSettings& profile = Player.Settings().Profile;
  profile.SetUrlReadyProfileName("Ann");
  const std::string guest = BaseProfile::GetGuestString();
  for (const auto& [typed, kept] : {std::pair("\U0001F469\u200D\U0001F33E", guest),  // a farmer
                                    {"\u3000", guest},
                                    {"\u200BBo", "Bo"}}) {
    auto* popup = Scene.Open<PopupEditProfile>();
    popup->Object().GetBelow<UiInputField>()->SetText(typed);
    TapIn("buttons/okayButton");
    EXPECT_EQ(profile.UrlReadyProfileName(), kept) << typed;
  }
}

}  // namespace
