/*
 * Taps through the account popups: signing in, accepting a policy and the CCPA switch. A sign-in
 * has three stages: a provider is chosen, a question is confirmed, and the provider answers
 * through a fake from LoginFakes. Success closes the panel and runs its callback; after anything
 * else the panel must stay open and take taps again. The other two popups work on a player whose
 * object is asleep, so their tests see only what the popup itself changes in the settings.
 */
#include <gtest/gtest.h>

#include "backend/DeploymentSettings.h"
#include "backend/logins/AppleSignInHelper.h"
#include "backend/logins/FBHandler.h"
#include "backend/logins/GoogleSignInHelper.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/platform/Device.h"
#include "meta/account/PopupCCPA.h"
#include "meta/account/PopupPolicy.h"
#include "meta/account/PopupSignInPanel.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/PopupScene.h"
#include "tests/kit/PreferencesInMemory.h"
#include "tests/kit/Says.h"

using namespace Quorvel;

namespace {

struct SignInTest : testing::Test {
  PreferencesInMemory Preferences;
  PopupScene Scene;
  int SignedIn = 0;
  SignInTest() {
    Logger::Start();
    SceneObject& logins = Scene.World.CreateObject("logins");
    logins.Add<FBHandler>();
    logins.Add<GoogleSignInHelper>();
    logins.Add<AppleSignInHelper>();
  }
  PopupSignInPanel* Open() {
    auto data = std::make_shared<SignInPanelData>();
    // Counts instead of setting a flag, so a callback that runs twice for one success is noticed.
    data->onSignedInCallback = [this] { ++SignedIn; };
    return Scene.Open<PopupSignInPanel>(data);
  }
  // Leaves the confirmation open, as a provider is asked only after a yes; Answer has to follow.
  // The second of waiting lets the question appear.
  void Choose(const char* provider) {
    auto* panel = PopupManager::Instance().GetPopup<PopupSignInPanel>();
    Tap(*panel->Object().Find("panel/content/providers")->Find(provider));
    Scene.Wait(1);
  }
  // Without a question the ASSERT marks the test as failed, but returns from this method only.
  void Answer(bool isYes) {
    auto* question = PopupManager::Instance().GetPopup<PopupSignInConfirmation>();
    ASSERT_TRUE(question);
    Tap(*question->Object().Find("panel/content/buttons")->Find(isYes ? "yesButton" : "noButton"));
    Scene.Wait(1);
  }
};

}  // namespace

// No fake device or network is connected here, so the Google and Apple buttons are hidden and a
// yes to Facebook ends in an error. The panel is locked while the question is up and open to taps
// again once the error is closed.
TEST_F(SignInTest, OffersWhatTheDeviceOffersAndSaysWhatItDoesNot) {
  PopupSignInPanel* panel = Open();
  Scene.Picture("sign-in-one");
  for (const char* missing : {"googleButton", "signInWithAppleButton"})
    EXPECT_FALSE(panel->Object().Find("panel/content/providers")->Find(missing)->IsActive()) << missing;
  Choose("facebookButton");
  EXPECT_FALSE(panel->PopupCanvasGroup()->Interactable());
  Scene.Picture("sign-in-question");
  for (const std::string& words :
       {Extension::FormatWith(Translate("pu_sync_provider"), Translate("sync_facebook")),
        Translate("button_continue"), Translate("button_cancel")})
    EXPECT_TRUE(Says(*PopupManager::Instance().GetCurrentPopup(), words)) << words;
  Answer(true);
  EXPECT_TRUE(PopupManager::Instance().GetPopup<PopupError>());
  Scene.Close();
  EXPECT_TRUE(panel->PopupCanvasGroup()->Interactable());
  EXPECT_EQ(SignedIn, 0);
}

TEST_F(SignInTest, TakesTapsAgainAfterEveryOutcomeButSuccess) {
  GoogleDevice google;
  AppleDevice apple;
  PopupSignInPanel* panel = Open();
  Scene.Picture("sign-in-three");
  // Stays an error for the whole test, so the rounds differ only in what Asked gives.
  google.Silent.Result = SignInResult::Error;
  for (const bool isYes : {false, true}) {
    // After a no, Asked would answer with success. If it were consulted all the same, the panel
    // would close and the check below would fail.
    google.Asked.Result = isYes ? SignInResult::Cancelled : SignInResult::Success;  // nobody may ask it then
    Choose("googleButton");
    Answer(isYes);
    EXPECT_TRUE(panel->IsOpen() && panel->PopupCanvasGroup()->Interactable());
  }
  for (const SignInResult failure : {SignInResult::Error, SignInResult::NetworkError}) {
    google.Asked.Result = failure;
    Choose("googleButton");
    Answer(true);
    EXPECT_TRUE(PopupManager::Instance().GetPopup<PopupError>()) << "he reads why";
    Scene.Close();
    EXPECT_TRUE(panel->IsOpen() && panel->PopupCanvasGroup()->Interactable());
  }
  apple.Credential = std::unexpected(AppleError{.LocalizedDescription = "Try later"});
  Choose("signInWithAppleButton");
  Answer(true);
  EXPECT_TRUE(Says(*PopupManager::Instance().GetCurrentPopup(), "Try later"));
  Scene.Close();
  apple.Credential = AppleCredential{"apple-user", "code"};
  Choose("signInWithAppleButton");
  Answer(true);
  EXPECT_FALSE(panel->IsOpen());
  // Exactly one success after six attempts: a refusal, a cancellation, two Google failures, one
  // Apple failure and the sign-in that worked.
  EXPECT_EQ(SignedIn, 1);
}

TEST_F(SignInTest, EndsWithTheSocialNetworksYes) {
  SocialNetwork network;
  PopupSignInPanel* panel = Open();
  for (const bool isCancelled : {true, false}) {
    Choose("facebookButton");
    Answer(true);
    if (!isCancelled) network.Token = FacebookToken{"7", "secret"};
    // The network answers only when the test says so, after the question is confirmed. A token is
    // set just for the second round, and the check below covers both: ready for taps after a
    // cancellation, not after a success.
    network.Login(FacebookLoginResult{.Cancelled = isCancelled, .AccessToken = network.Token});
    Scene.Wait(1);
    EXPECT_EQ(panel->IsOpen() && panel->PopupCanvasGroup()->Interactable(), isCancelled);
  }
  EXPECT_EQ(SignedIn, 1);
}

TEST_F(SignInTest, WhoeverHasNoNetworkReadsItAndMayTryAgain) {
  const SocialNetwork network;
  // The network fake is there and could answer; only the device reports that nothing can be
  // reached, so the error must come from that.
  Scene.World.System<Device>().Connect({.Reach = [] { return Reachability::None; }});
  const PopupSignInPanel* panel = Open();
  Choose("facebookButton");
  Answer(true);
  EXPECT_TRUE(PopupManager::Instance().GetPopup<PopupError>());
  Scene.Close();
  EXPECT_TRUE(panel->IsOpen() && panel->PopupCanvasGroup()->Interactable());
}

TEST_F(SignInTest, IsNotHeldByAProviderThatKeepsSilentAndForgetsItOnceClosed) {
  SocialNetwork network;
  PopupSignInPanel* panel = Open();
  Choose("facebookButton");
  Answer(true);
  // Answer has already waited one second since the yes, so the first check falls 4 seconds before
  // the limit and the second, 5 seconds later, 1 second after it.
  Scene.Wait(PopupSignInPanel::LongestSilence - 5);
  EXPECT_FALSE(panel->PopupCanvasGroup()->Interactable());
  Scene.Wait(5);
  EXPECT_TRUE(panel->PopupCanvasGroup()->Interactable());
  Scene.Close();
  Open();
  network.Token = FacebookToken{"7", "secret"};
  // The token is good, but the question came from the show that was closed. If the panel still
  // listened to it, the new show would end without the player having chosen anything.
  network.Login(FacebookLoginResult{.AccessToken = network.Token});  // asked for by an earlier show
  EXPECT_TRUE(panel->IsOpen());
  EXPECT_EQ(SignedIn, 0);
}

TEST(PopupPolicy, IsAcceptedByEveryWayOut) {
  Logger::Start();
  PopupScene scene;
  SceneObject& asleep = scene.World.CreateObject("player");
  asleep.SetActive(false);  // nothing is loaded or saved
  UserSettings& settings = asleep.Add<UserDataBehaviour>().Settings();
  auto data = std::make_shared<PolicyData>();
  EXPECT_FALSE(PopupPolicy::IsNeeded(data->policy, settings));
  // From here on only the version of the tos moves. Closing the popup accepts version 3, so
  // nothing is needed until it becomes 4.
  data->policy = {.privacy = {0, "https://a"}, .tos = {3, "https://b"}};
  EXPECT_TRUE(PopupPolicy::IsNeeded(data->policy, settings));
  scene.Open<PopupPolicy>(data);
  scene.Picture("policy");
  scene.Close();
  EXPECT_FALSE(PopupPolicy::IsNeeded(data->policy, settings));
  data->policy.tos.versionId = 4;
  EXPECT_TRUE(PopupPolicy::IsNeeded(data->policy, settings));
}

TEST(PopupCCPA, KeepsTheChoiceOnlyWhenItIsConfirmed) {
  Logger::Start();
  PopupScene scene;
  SceneObject& asleep = scene.World.CreateObject("player");
  asleep.SetActive(false);
  Setting<bool>& isOptted = asleep.Add<UserDataBehaviour>().Progress().CCPAOptted;
  // The starting value is read and not assumed, and all later checks are made against it or its
  // opposite.
  const bool before = isOptted.Value();
  std::string opened;
  scene.World.System<Device>().Connect({.OpenAddress = [&opened](const std::string& address) {
    opened = address;
    return true;
  }});
  PopupCCPA* popup = scene.Open<PopupCCPA>();
  EXPECT_TRUE(popup->IsClosable());
  const SceneObject& content = *popup->Object().Find("panel/content");
  const auto isShownOn = [&content] { return content.Find("choice/switch/switchON")->IsActive(); };
  Tap(*content.Find("link"));
  EXPECT_TRUE(opened.starts_with(DeploymentSettings::Get().PrivacyPage)) << "he can read what it means";
  EXPECT_EQ(isShownOn(), before);
  Tap(*content.Find("choice/switch"));
  EXPECT_EQ(isShownOn(), !before);
  EXPECT_FALSE(popup->IsClosable()) << "the back key would undo it";
  scene.Picture("ccpa");
  scene.Close();
  // Closed without the okay button, the popup must leave the setting alone, and the next show has
  // to start from the stored value again instead of the abandoned one.
  EXPECT_EQ(isOptted.Value(), before);
  popup = scene.Open<PopupCCPA>();
  EXPECT_EQ(isShownOn(), before);
  // content still refers to what was found on the first show, so this relies on the second Open
  // showing the same object again.
  Tap(*content.Find("choice/switch"));
  Tap(*content.Find("buttons/okayButton"));
  EXPECT_EQ(isOptted.Value(), !before);
  scene.Wait(1);
  EXPECT_FALSE(popup->IsOpen());
}
