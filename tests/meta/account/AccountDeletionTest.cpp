#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "meta/account/AccountDeletion.h"
#include "meta/account/PopupDeleteAccount.h"
#include "tests/backend/LoginFakes.h"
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
    PopupManager::Instance().Run(Quorvel::DeleteAccount());
    Until([&] {
      if (auto* question = Current<PopupDeleteAccount>()) question->OnGreenButtonClicked();
      return isAsked;
    });
    Rest(3);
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
  GameOnce(folder).DeleteAccount(refuse);
  GameOnce run(folder);
  run.OpenTitle();
  EXPECT_TRUE(run.World.FindFirst<TitleScreen>()->IsReady());
  EXPECT_EQ(Lookups::Progress().LevelIndex(), 12);
  EXPECT_GT(run.Uploads, 0);
  Log::SetEcho(true);
}

}  // namespace Quorvel
