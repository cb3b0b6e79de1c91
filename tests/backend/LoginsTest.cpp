#include <gtest/gtest.h>

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "backend/AWSCognitoLambda.h"
#include "backend/DeploymentSettings.h"
#include "backend/local/LocalBackend.h"
#include "backend/logins/AppleSignInHelper.h"
#include "backend/logins/FBHandler.h"
#include "backend/logins/GoogleSignInHelper.h"
#include "backend/Network.h"
#include "base/Files.h"
#include "base/WebInProcess.h"
#include "engine/Engine.h"
#include "engine/platform/Device.h"
#include "engine/render/Sprite.h"
#include "player/Profiles.h"
#include "player/UserDataBehaviour.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/PreferencesInMemory.h"

using namespace Quorvel;

namespace {

struct LoginsTest : testing::Test {
  LoginsTest() { Logger::Start(); }
  Complaints Complaints_;
  PreferencesInMemory Preferences;
  Engine World{{.Assets = "assets"}};
  std::vector<std::string> Log;  // what the game hears and what analytics gets, in order
  AnalyticsDataDispatcher& Analytics = World.CreateObject("analytics").Add<AnalyticsDataDispatcher>();

  template <class T>
  T& Add() {
    const auto hear = [this](const char* name) {
      return [this, name](const AnalyticsLoginData& data, const AnalyticsEventArgs&) {
        Log.push_back(name + (data.ErrorCode() ? " " + *data.ErrorCode() : "") +
                      (data.AutoLogin().value_or(false) ? " by itself" : ""));
      };
    };
    Analytics.ThirdPartyLoginAttempting.Subscribe(nullptr, "a", hear("attempting"));
    Analytics.ThirdPartyLoginSucceeded.Subscribe(nullptr, "b", hear("succeeded"));
    Analytics.ThirdPartyLoginFailed.Subscribe(nullptr, "c", hear("failed"));
    Analytics.ThirdPartyLoginCancelled.Subscribe(nullptr, "d", hear("cancelled"));
    T& login = World.CreateObject("login").template Add<T>();
    login.LoggedInChanged.SubscribeForever([this](bool isLoggedIn, bool onInit) {
      Log.push_back(fmt::format("{}{}", isLoggedIn ? "in" : "out", onInit ? " on init" : ""));
    });
    return login;
  }
  std::function<void()> Note(const char* text) {
    return [this, text] { Log.push_back(text); };
  }
  std::string Take() {
    std::string all;
    for (const std::string& line : std::exchange(Log, {})) all += (all.empty() ? "" : ", ") + line;
    return all;
  }
};

}  // namespace

TEST_F(LoginsTest, AnswerAtOnceWhereTheServicesDoNotExist) {
  auto& social = Add<FBHandler>();
  social.Init(Note("yes"), Note("no"));
  social.Login(Note("success"), Note("offline"), Note("fail"));
  EXPECT_FALSE(World.CreateObject("apple").Add<AppleSignInHelper>().IsSupported());
  World.CreateObject("google").Add<GoogleSignInHelper>().SignIn(
      [&](SignInResult result) { Log.push_back(result == SignInResult::Error ? "error" : "?"); }, false);
  EXPECT_EQ(Take(), "no, attempting, failed This device does not offer the sign-in., fail, error");
}

TEST_F(LoginsTest, EndOnceWhateverTheSocialNetworkAnswers) {
  SocialNetwork network;
  auto& social = Add<FBHandler>();
  struct Case {
    std::optional<FacebookLoginResult> Result;
    std::string Heard;
  };
  const std::vector<Case> cases = {
      {{}, "attempting, failed login result == null, fail"},
      {FacebookLoginResult{.Cancelled = true}, "attempting, cancelled, fail"},
      {FacebookLoginResult{.Error = "x", .Cancelled = true}, "attempting, failed x, cancelled, fail"},
      {FacebookLoginResult{}, "attempting, failed IsLoggedIn == false, fail"},
  };
  for (const Case& now : cases) {
    social.Login(Note("success"), Note("offline"), Note("fail"));
    network.Login(now.Result);
    network.Login(now.Result);  // it may say so twice
    EXPECT_EQ(Take(), now.Heard);
  }
  social.Login(Note("success"), Note("offline"), Note("fail"));
  network.Token = FacebookToken{"7", "secret"};
  network.Login(FacebookLoginResult{.AccessToken = network.Token});
  EXPECT_EQ(Take(), "attempting, success, succeeded, in");
  EXPECT_EQ(network.Paths.at(0), "me?fields=id,first_name,picture.type(large),friends");
  World.System<Device>().Connect({.Reach = [] { return Reachability::None; }});
  social.Logout(Note("offline"));
  EXPECT_EQ(Take(), "offline");
  EXPECT_TRUE(social.IsLoggedIn());
  social.LogOut();
  EXPECT_FALSE(social.IsLoggedIn()) << "the next start would bring him back beside somebody else";
}

TEST_F(LoginsTest, AnAccountThatTheServersRefuseIsSignedOut) {
  AppleDevice apple;
  SceneObject& asleep = World.CreateObject("player");
  asleep.SetActive(false);  // nothing is loaded or saved
  auto& player = asleep.Add<UserDataBehaviour>();
  auto& login = Add<AppleSignInHelper>();
  World.Step(0.1);
  login.SignIn(Note("success"), {}, AppleLoginOptions::All);
  EXPECT_TRUE(login.SignedIn());
  player.SocialAccountErrorOccured.Raise({ThirdPartyLoginTypes::SignInWithApple, "", "account Error"});
  EXPECT_FALSE(login.SignedIn());
}

TEST_F(LoginsTest, FriendsComeWithTheirProfilesOfTheGameAndGoWhenHeSignsOut) {
  SocialNetwork network;
  network.Token = FacebookToken{"7", "secret"};
  network.Answer.ResultDictionary =
      *Json::Parse(R"({"id":"7","first_name":"Ada","friends":{"data":[{"id":"8"},{"id":"9"}]}})");
  auto& client = World.CreateObject("lambda").Add<AWSCognitoLambda>();
  auto& social = Add<FBHandler>();
  int updates = 0;
  const Subscription listener = social.FriendsUpdated.Subscribe([&](const auto&) { ++updates; });
  std::string token;
  Network::Current().Local().Offer("GetFriendsProgress", [&](const Json& parameters, const auto&) {
    token = parameters["accessToken"].Text();
    return LocalBackend::Answer(*Json::Parse(
        R"([{"levelIndex":5,"userId":"u9","facebook":{"id":"9"}}, {"facebook":{"id":"10"}}, {}])"));
  });
  const auto play = [&] {
    for (int i = 0; i < 5; ++i) World.Step(1.0 / 60);
  };
  social.UpdateMe();
  play();
  EXPECT_EQ(updates, 0);
  client.HasFinishedGetConfiguration = true;  // before that the servers tell nothing
  play();
  EXPECT_EQ(updates, 1);
  EXPECT_EQ(token, "secret");
  EXPECT_EQ(social.Me().FirstName(), "Ada");
  ASSERT_EQ(social.FriendsCount(), 2);
  EXPECT_EQ(social.Friends()[0]->Profile(), nullptr);
  const FBUser& other = *social.Friends()[1];
  ASSERT_NE(other.Profile(), nullptr);
  EXPECT_EQ(other.GetId(), "u9");
  EXPECT_EQ(other.Profile()->levelIndex, 5);
  EXPECT_EQ(other.Profile()->facebook->name, "Ada");  // this network gives everybody the same name
  social.LogOut();
  play();
  EXPECT_EQ(social.FriendsCount(), 0);
  EXPECT_EQ(updates, 2);
}

TEST_F(LoginsTest, WhoSignsInAfterAnExpiredTokenSeesNoFriendsOfTheOneBefore) {
  SocialNetwork network;
  network.Token = FacebookToken{"7", "secret"};
  network.Answer.ResultDictionary = *Json::Parse(R"({"id":"7","friends":{"data":[{"id":"8"}]}})");
  auto& social = Add<FBHandler>();
  social.UpdateMe();
  ASSERT_EQ(social.FriendsCount(), 1);
  std::vector<std::size_t> told;
  const Subscription listener =
      social.FriendsUpdated.Subscribe([&](const auto& friends) { told.push_back(friends.size()); });
  network.Answer = {.Error = "status 400"};
  social.FBAPICall("7", {});
  EXPECT_NE(Complaints_.Take(), "");
  network.Answer = {.ResultDictionary = *Json::Parse(R"({"id":"12"})")};
  social.Login({}, {}, {});
  network.Token = FacebookToken{"12", "secret"};
  network.Login(FacebookLoginResult{.AccessToken = network.Token});
  EXPECT_EQ(social.FriendsCount(), 0);
  EXPECT_EQ(told, std::vector<std::size_t>{0});
}

TEST(FBUser, IsSortedByFirstNameAsPeopleDo) {
  std::vector<std::string> names{"Peter", "Frank", "Özlem", "Émile", "ann"};
  std::ranges::sort(names, [](const std::string& a, const std::string& b) {
    FBUser one, other;
    one.SetFirstName(a);
    other.SetFirstName(b);
    return one.CompareTo(other) < 0;
  });
  EXPECT_EQ(names, (std::vector<std::string>{"ann", "Émile", "Frank", "Özlem", "Peter"}));
}

TEST_F(LoginsTest, ATokenThatHasExpiredLogsOutButTheSameDigitsInAnIdentifierDoNot) {
  SocialNetwork network;
  network.Token = FacebookToken{"7", "secret"};
  auto& social = Add<FBHandler>();
  network.Answer.Error = "object 104005 timed out";
  social.FBAPICall("7", {});
  EXPECT_TRUE(social.IsLoggedIn());
  network.Answer.Error = "status 400";
  social.FBAPICall("8", {});
  EXPECT_TRUE(social.IsLoggedIn()) << "a friend who can't be read";
  social.FBAPICall("7", {}, {}, [&](const std::string&) { Log.push_back("error"); });
  EXPECT_EQ(Take(), "out, error");
  EXPECT_FALSE(social.IsLoggedIn());
  EXPECT_NE(Complaints_.Take(), "");
}

TEST_F(LoginsTest, NamesAndPicturesAreAskedForOnce) {
  const auto folder = std::filesystem::temp_directory_path() / fmt::format("logins-{}", ::getpid());
  Files::SetPersistentFolder(folder);
  SocialNetwork network;
  Picture picture(2, 2);
  std::ranges::fill(picture.Pixels, 255);
  network.Answer = {.ResultDictionary = *Json::Parse(R"({"first_name":"Ada"})"),
                    .Picture = MakeSprite("p", picture)};
  std::string name;
  SpriteRef shown;
  for (int run = 0; run < 2; ++run) {
    auto& social = World.CreateObject("run").Add<FBHandler>();
    social.GetFirstName("12", [&](const std::string& answer) { name = answer; });
    social.GetPicture("12", [&](const SpriteRef& answer) { shown = answer; });
    social.GetPicture("../12", [&](const SpriteRef&) {});  // never becomes the name of a file
    social.Object().Destroy();
    World.Step(0.1);
    EXPECT_EQ(name, "Ada");
    EXPECT_EQ(shown->Size, glm::vec2(2, 2));
  }
  EXPECT_EQ(network.Paths,
            (std::vector<std::string>{"12?fields=first_name", "12/picture?type=large",
                                      "../12/picture?type=large", "../12/picture?type=large"}));
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "cachedPictures"), {}), 1);
  auto& last = World.CreateObject("run").Add<FBHandler>();
  last.ForgetEverybody();
  last.GetPicture("13", [&](const SpriteRef&) {});  // an answer that comes late
  last.Object().Destroy();
  World.Step(0.1);
  EXPECT_FALSE(std::filesystem::exists(folder / "cachedPictures"));
  std::filesystem::remove_all(folder);
  Files::SetPersistentFolder("");
}

TEST_F(LoginsTest, PicturesOfThePlayerAndHisFriendsComeFromTheirAddresses) {
  SocialNetwork network;
  network.Token = FacebookToken{"7", "secret"};
  network.Answer.ResultDictionary = *Json::Parse(
      R"({"picture":{"data":{"url":"https://pictures.local/7"}},"friends":{"data":[{"id":"8"}]}})");
  static_cast<WebInProcess&>(Network::Current().Web())
      .Serve("pictures.local", [](const auto&, const auto&, const auto& reply) {
        reply({.Status = 200, .Body = Picture(3, 2).EncodePng()});
      });
  auto& social = Add<FBHandler>();
  social.UpdateMe();
  ASSERT_EQ(social.FriendsCount(), 1);
  const FBUser* both[] = {&social.Me(), social.Friends()[0]};
  const auto hasPicture = [](const FBUser* user) { return user->Picture() != nullptr; };
  for (int i = 0; i < 20'000 && !std::ranges::all_of(both, hasPicture); ++i) {
    World.Step(0.001);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  for (const FBUser* user : both) {
    ASSERT_TRUE(user->Picture());
    EXPECT_EQ(user->Picture()->Size, glm::vec2(3, 2));
  }
}

TEST_F(LoginsTest, AppleRemembersWhoSignedInUntilThatIsTakenBack) {
  AppleDevice device;
  auto& apple = Add<AppleSignInHelper>();
  World.Step(0.1);
  EXPECT_EQ(Take(), "");
  const auto error = [&](const std::string& text) { Log.push_back(text); };
  device.Credential = std::unexpected(AppleError{1001, "stopped"});
  apple.SignIn(Note("success"), error, AppleLoginOptions::All);
  EXPECT_EQ(Take(), "attempting, cancelled, stopped");
  device.Credential = AppleCredential{"apple-user", "code"};
  apple.SignIn(Note("success"), error, AppleLoginOptions::All);
  apple.SignIn(Note("success"), error, AppleLoginOptions::All);  // is signed in
  EXPECT_EQ(Take(), "attempting, succeeded, success, in");

  apple.CheckCredentials();
  EXPECT_EQ(Take(), "succeeded by itself, in on init");
  device.State = AppleCredentialState::Revoked;
  apple.CheckCredentials();
  EXPECT_EQ(Take(), "succeeded by itself, in on init");  // by a quick login
  std::string body;
  static_cast<WebInProcess&>(Network::Current().Web())
      .Serve("revocation.local", [&](const WebRequest& request, const auto&, const auto& reply) {
        body = request.Body;
        reply({.Status = 200});
      });
  apple.CallNewServiceWithSIWATokenToRevoke(Note("revoked"), error);
  World.Step(0.1);
  EXPECT_EQ(body, fmt::format(R"({{"bundleId":"{}","authCode":"code"}})",
                              DeploymentSettings::Get().PackageIdentifier));
  EXPECT_EQ(apple.AuthorizationCode(), "");
  device.Revoked();
  EXPECT_FALSE(apple.SignedIn());
  EXPECT_EQ(apple.UserId(), "");
  EXPECT_EQ(Take(), "revoked");
}

TEST_F(LoginsTest, WhoHasSignedInIsSignedInAtTheNextStart) {
  AppleDevice appleDevice;
  GoogleDevice googleDevice;
  for (const bool isBack : {false, true}) {
    auto& apple = World.CreateObject("apple").Add<AppleSignInHelper>();
    auto& google = World.CreateObject("google").Add<GoogleSignInHelper>();
    for (int i = 0; i < 5; ++i) World.Step(0.1);
    EXPECT_EQ(apple.SignedIn(), isBack);
    EXPECT_EQ(google.SignedIn(), isBack);
    if (!isBack) apple.SignIn({}, {}, AppleLoginOptions::All);
    if (!isBack) google.SignIn([](SignInResult) {}, false);
    apple.Object().Destroy();
    google.Object().Destroy();
  }
  struct : SocialNetwork {
    void Initialize(const std::string&, const std::string&, std::string_view,
                    std::function<void()> done) override {
      IsReady = true;
      done();
    }
    bool IsInitialized() const override { return IsReady; }
    bool IsReady = false;
  } network;
  network.Token = FacebookToken{"7", "secret"};
  auto& social = Add<FBHandler>();
  social.StartRoutine(social.Start());
  for (int i = 0; i < 5; ++i) World.Step(0.1);
  EXPECT_EQ(Take(), "succeeded by itself, in on init");
  EXPECT_FALSE(network.Paths.empty()) << "he has friends";
}

TEST_F(LoginsTest, SigningOutCancelsWhatIsOnItsWay) {
  struct : AppleDevice {
    std::function<void(std::optional<AppleCredentialState>)> Late;
    void GetCredentialState(const std::string&, decltype(Late) answer) override { Late = answer; }
  } appleDevice;
  struct : GoogleDevice {
    SignInAnswer Late;
    void SignInWithIdToken(const std::string&, SignInAnswer answer) override { Late = answer; }
  } googleDevice;
  Preferences.Values["AppleUserId"] = "apple-user";
  auto& apple = World.CreateObject("apple").Add<AppleSignInHelper>();
  apple.CheckCredentials();
  apple.LogOut();
  EXPECT_EQ(apple.UserId(), "") << "the next start would sign him in";
  appleDevice.Late(AppleCredentialState::Authorized);
  EXPECT_FALSE(apple.SignedIn());

  auto& google = World.CreateObject("google").Add<GoogleSignInHelper>();
  std::optional<SignInResult> result;
  google.SignIn([&](SignInResult answer) { result = answer; }, false);
  google.SignOut();
  googleDevice.Late({SignInResult::Success, "user"});
  EXPECT_EQ(result, SignInResult::Cancelled);
  EXPECT_FALSE(google.SignedIn());
  EXPECT_EQ(google.UserId(), "");
}

TEST_F(LoginsTest, ASlowCheckSignsNobodyOutWhoHasSignedInMeanwhile) {
  struct : GoogleDevice {
    SignInAnswer Late;
    void SignInSilently(const std::string& client, SignInAnswer answer) override {
      Late ? GoogleDevice::SignInSilently(client, answer) : Late.swap(answer);
    }
  } device;
  Preferences.Values["GoogleUserId"] = "user";
  auto& google = World.CreateObject("google").Add<GoogleSignInHelper>();
  google.CheckCredentials();
  google.SignIn([](SignInResult) {}, false);
  device.Late({SignInResult::Error, "too slow"});
  EXPECT_TRUE(google.SignedIn());
}

TEST_F(LoginsTest, NobodySeesTheFriendsOfWhoeverWasLoggedInBefore) {
  struct : SocialNetwork {
    std::function<void(const FacebookGraphResult&)> Late;
    void Get(const std::string&, decltype(Late) answer) override { Late = answer; }
  } network;
  auto& social = Add<FBHandler>();
  for (const bool isSomebodyElseThere : {false, true}) {
    network.Token = FacebookToken{"7", "secret"};
    social.UpdateMe();
    const auto late = network.Late;
    social.Logout();
    if (isSomebodyElseThere) network.Token = FacebookToken{"8", "secret"};
    late({.ResultDictionary = *Json::Parse(R"({"first_name":"Ada","friends":{"data":[{"id":"9"}]}})")});
    EXPECT_EQ(social.FriendsCount(), 0);
    EXPECT_EQ(social.Me().FirstName(), "");
  }
}

TEST_F(LoginsTest, GoogleAsksThePlayerOnlyWhenHeWantsToSignIn) {
  GoogleDevice device;
  device.Silent = {SignInResult::Error, "nobody"};
  Preferences.Values["GoogleUserId"] = "user";
  auto& google = Add<GoogleSignInHelper>();
  const auto signIn = [&](bool silent) {
    google.SignIn([&](SignInResult result) { Log.push_back(std::to_string(static_cast<int>(result))); },
                  silent);
    return Take();
  };
  google.CheckCredentials();
  EXPECT_EQ(Take(), "attempting, failed nobody");
  EXPECT_EQ(signIn(false), "attempting, succeeded by itself, in, 0");
  Preferences.Save();
  google.SignOut();
  EXPECT_EQ(Take(), "out");
  EXPECT_TRUE(Preferences.Saved.empty()) << "after a crash he would be signed in again";
  device.Asked.Result = SignInResult::Cancelled;
  EXPECT_EQ(signIn(false), "attempting, cancelled, 3");
}
