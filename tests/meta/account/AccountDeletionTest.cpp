#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "base/WebInProcess.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "meta/account/AccountDeletion.h"
#include "meta/account/HelpshiftBehaviour.h"
#include "meta/account/PopupDeleteAccount.h"
#include "meta/account/PopupSettings.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/Says.h"
#include "tests/kit/WholeGame.h"

namespace Quorvel {
namespace {

// One run of the program, which ends without a word.
struct GameOnce : WholeGame {
  explicit GameOnce(const std::filesystem::path& folder) : WholeGame(folder) {
    const auto count = [this](const WebAnswer& answer, const auto& reply) {
      ++Uploads;
      reply(answer);
    };
    Network::Current().Local().Disturb("SyncUser", count, 1000);
  }
  // The files of popups take their own time.
  template <class F>
  void Until(F&& isTrue) {
    Expect(isTrue, "what the test waits for", 1);
  }
  // Somebody who has won 12 levels deletes his account. The servers do so, and this becomes of their answer.
  void DeleteAccount(LocalBackend::Disturbance answer) {
    DataFramework::Instance();
    BeginAt(12, 500);
    OpenTitle();
    bool isAsked = false;
    const auto take = [&, answer = std::move(answer)](const WebAnswer& given, const auto& reply) {
      isAsked = true;
      answer(given, reply);
    };
    Network::Current().Local().Disturb("ThirdPartyLogin", take, 1000);
    SayYesUntil([&] { return isAsked; });
    Rest(3);
  }
  template <class F>
  void SayYesUntil(F&& isTrue) {
    PopupManager::Instance().Run(Quorvel::DeleteAccount());
    Until([&] {
      if (auto* question = Current<PopupDeleteAccount>()) question->OnGreenButtonClicked();
      return isTrue();
    });
  }
  template <class T>
  static T* Current() {
    return dynamic_cast<T*>(PopupManager::Instance().GetCurrentPopup());
  }
  int Uploads = 0;
};

}  // namespace

TEST(AccountDeletion, IsFinishedByTheNextStartBeforeAnythingIsUploaded) {
  const std::filesystem::path folder = GameServices::NewFolder();
  GameOnce(folder).DeleteAccount([](const auto&, const auto&) {});
  {
    GameOnce run(folder);
    run.Start();
    SocialNetwork network;
    network.Token = FacebookToken{"7", "token"};  // whoever plays next would be linked to it
    run.OpenTitle();
    run.Until([&] { return run.Current<PopupDeleteAccount>() != nullptr; });  // says that he is gone
    run.Rest(30);
    EXPECT_FALSE(run.World.FindFirst<TitleScreen>()->IsReady());
    EXPECT_EQ(run.Uploads, 0);
    EXPECT_FALSE(network.Token);
  }
  GameOnce run(folder);
  run.OpenTitle();
  EXPECT_EQ(Lookups::Progress().LevelIndex(), 0);
  EXPECT_GT(run.Uploads, 0);
}

TEST(AccountDeletion, IsNotRepeatedAtTheNextStartForWhoHasReadThatItTakesLonger) {
  Log::SetEcho(false);  // each failure is a warning
  const std::filesystem::path folder = GameServices::NewFolder();
  const auto refuse = [](const auto&, const auto& reply) { reply({.Status = 503}); };
  {
    GameOnce run(folder);
    run.DeleteAccount(refuse);
    const auto* popup = run.Current<PopupBase>();
    EXPECT_TRUE(popup && Says(*popup, Translate("pu_delete_account_waiting")));
  }
  GameOnce run(folder);
  run.OpenTitle();
  EXPECT_TRUE(run.World.FindFirst<TitleScreen>()->IsReady());
  EXPECT_EQ(Lookups::Progress().LevelIndex(), 12);
  EXPECT_GT(run.Uploads, 0);
  Log::SetEcho(true);
}

// The device's sheet offers whoever it belongs to.
TEST(AccountDeletion, AsksOnlyWhoIsSignedInToSignInAgainAndDeletesNobodyElse) {
  struct Case {
    std::string SignedIn, FromSheet;
    std::vector<std::string> Heard;  // by the servers
  };
  const Case cases[] = {{"", "mother", {"deletion"}},
                        {"child", "child", {"child", "deletion"}},
                        {"child", "mother", {"child"}}};
  for (const Case& now : cases) {
    SCOPED_TRACE(now.SignedIn + " " + now.FromSheet);
    AppleDevice device;
    GameOnce run(GameServices::NewFolder());
    DataFramework& services = *DataFramework::Instance();
    std::vector<std::string> heard;
    const auto hear = [&](const Json& parameters, const auto&) {
      const bool isDeletion = parameters["removeLinkedAccount"].Bool();
      heard.push_back(isDeletion ? "deletion" : parameters["thirdPartyId"].Text());
      return LocalBackend::Answer(*Json::Parse(R"({"hasThirdPartyId":false})"));
    };
    Network::Current().Local().Offer("ThirdPartyLogin", hear);
    static_cast<WebInProcess&>(Network::Current().Web())
        .Serve("revocation.local",
               [](const auto&, const auto&, const auto& reply) { reply({.Status = 200}); });
    run.BeginAt(12, 500);
    run.OpenTitle();
    if (!now.SignedIn.empty()) {
      device.Credential = AppleCredential{now.SignedIn, "code"};
      services.AppleSignInHelper().SignIn({}, {}, AppleLoginOptions::All);
      run.Rest(3);
    }
    device.Credential = AppleCredential{now.FromSheet, "code"};
    const bool isDeleted = now.Heard.back() == "deletion";
    run.SayYesUntil(
        [&] { return (!heard.empty() && heard.back() == "deletion") || GameOnce::Current<PopupError>(); });
    run.Rest(3);
    EXPECT_EQ(heard, now.Heard);
    EXPECT_EQ(Lookups::Progress().LevelIndex(), isDeleted ? 0 : 12);
    EXPECT_EQ(services.AppleSignInHelper().UserId(), isDeleted ? "" : now.SignedIn);
  }
}

TEST(AccountDeletion, NeedsTheSupportsYesWhereItHasAChatAndThenHisOwn) {
  struct : ISupportSdk {
    void Install(const std::string&, const std::string&, const Json&) override {}
    void ShowFAQs(const Json&) override {}
    void ShowConversation(const Json&) override { ++Conversations; }
    int Conversations = 0;
    Service<ISupportSdk> Provided{*this};
  } chat;
  const std::filesystem::path folder = GameServices::NewFolder();
  const auto say = [](const char* text) {
    DataFramework::Instance()->Helpshift().userRepliedToConversation(text);
  };
  const auto request = [&](GameOnce& run) {
    run.SayYesUntil([&, before = chat.Conversations] { return chat.Conversations > before; });
    DataFramework::Instance()->Helpshift().newConversationStarted("");
    run.Rest(10);
  };
  const auto isAsked = [] {
    if (GameOnce::Current<PopupDeleteAccount>()) return true;
    PopupBase* popup = PopupManager::Instance().GetCurrentPopup();
    if (popup && popup->IsClosable()) popup->OnCloseButtonClicked();
    return false;
  };
  {
    GameOnce run(folder);
    run.HaveLessonsBehind();
    run.BeginAt(12, 500);
    run.PassTitle();
    run.GoHome();
    say("Here are 100 gold");  // nobody has asked for anything
    request(run);
    say("Hello! May we ask why?");
    run.Rest(10);
    EXPECT_FALSE(isAsked());
  }
  {
    GameOnce run(folder);
    run.Start();
    say("1 - your account will be deleted now");
    say("1");
    DataFramework::Instance()->Helpshift().conversationEnded();
    run.PassTitle();
    run.Until(isAsked);  // and closes the game
  }
  {
    GameOnce run(folder);
    run.PassTitle();
    for (const bool hasAskedElsewhere : {false, true}) {
      if (hasAskedElsewhere) {
        Lookups::Progress().AwaitingAccountDeletionConfirmation.SetValue(true);  // came with his game
        PopupManager::Instance().ShowPopup<PopupSettings>();
        run.Until([] { return GameOnce::Current<PopupSettings>() != nullptr; });
        say("1");
      }
      const std::string me =
          std::exchange(Lookups::Configuration()->myLinkedCognitoId, "who plays meanwhile");
      run.GoHome();
      run.Rest(10);
      EXPECT_FALSE(isAsked());
      Lookups::Configuration()->myLinkedCognitoId = me;
      run.Until(isAsked);
      GameOnce::Current<PopupDeleteAccount>()->OnRedButtonClicked();
      run.GoHome();
    }
    say("1");
    run.Rest(10);
    EXPECT_FALSE(isAsked());
    EXPECT_EQ(Lookups::Progress().LevelIndex(), 12);
    request(run);
    say("1");
    run.Until(isAsked);
    bool isServerAsked = false;
    Network::Current().Local().Disturb(
        "ThirdPartyLogin", [&](const auto&, const auto&) { isServerAsked = true; }, 1000);
    GameOnce::Current<PopupDeleteAccount>()->OnGreenButtonClicked();
    run.Until([&] { return isServerAsked; });  // and ends the game
  }
  Log::SetEcho(false);  // the failure is a warning
  GameOnce run(folder);
  Network::Current().Local().Disturb(
      "ThirdPartyLogin", [](const auto&, const auto& reply) { reply({.Status = 503}); }, 3);
  run.PassTitle();
  for (int i = 0; i < 10 && Lookups::Progress().LevelIndex() > 0; ++i, run.Rest(1)) EXPECT_FALSE(isAsked());
  run.Until([] { return Lookups::Progress().LevelIndex() == 0; });
  Log::SetEcho(true);
}

}  // namespace Quorvel
