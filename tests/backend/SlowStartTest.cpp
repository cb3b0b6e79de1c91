/*
 * Starts the title screen five times, with outside services that answer in a different manner each
 * time: not at all, late, with refusals, twice or from another thread. The fakes share one Outside
 * and pass answers through its Give, which decides whether, when and on which thread they run;
 * Disturb does the same for the web hosts. A run passes when the title is ready and the game data
 * has started. Answers held back are delivered only after that.
 */
#include <gtest/gtest.h>

#include <thread>

#include "backend/Network.h"
#include "backend/privacy/AdvertisingId.h"
#include "backend/privacy/ConsentPlatform.h"
#include "base/WebInProcess.h"
#include "engine/template/Template.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/GameServices.h"
#include "ui/title/TitleScreen.h"

namespace Quorvel {
namespace {

enum class Manner { Silent, Slow, Refusing, Twice, OnAnotherThread };

// Passes on what all services outside answer, each time in the same manner.
struct Outside {
  Manner How;
  std::vector<std::function<void()>> Late;
  bool IsRefusing() const { return How == Manner::Refusing; }
  // Refusing has no branch here: its answers run at once, and the fakes put the refusal into the
  // content. Because of the join, OnAnotherThread changes the thread an answer runs on but never
  // lets it overlap with the caller.
  void Give(std::function<void()> answer) {
    if (How == Manner::Silent) return;
    if (How == Manner::Slow) return Late.push_back(std::move(answer));
    if (How == Manner::OnAnotherThread) return std::thread(answer).join();
    answer();
    if (How == Manner::Twice) answer();
  }
};

// Has a question for the player, and shows it at once.
struct Consent : IConsentPlatform {
  explicit Consent(Outside& outside) : Way(outside) {}
  Outside& Way;
  void Initialize(std::function<void(ConsentStatus)> ready, TextCallback failed) override {
    // Doesn't go through Give, so even under Silent and Slow the platform is ready at once and the
    // question is reached. What stays away or comes late is the player's answer.
    Way.IsRefusing() ? failed("no") : ready({.ShouldCollectConsent = true});
  }
  std::vector<std::string> PublishedApps() const override { return {}; }
  void ShowFirstLayer(const ConsentBanner&, ResponseCallback response) override {
    Way.Give([=] { response({}); });
  }
  void ShowSecondLayer(const ConsentBanner&, ResponseCallback) override {}
  void AcceptAll() override {}
  void DenyAll() override {}
  void ClearUserSession(std::function<void()>, TextCallback) override {}
  void GetTcfData(TextCallback answer) override {
    Way.Give([=] { answer("tc"); });
  }
  std::string ControllerId() const override { return "controller"; }
  Service<IConsentPlatform> Provided{*this};
};

struct Advertisers : IAdvertisingIdProvider {
  explicit Advertisers(Outside& outside) : Way(outside) {}
  Outside& Way;
  void RequestAdvertisingId(std::function<void(AdvertisingIdAnswer)> answer) override {
    // A refusal still carries an identifier beside the error. The lambda uses this, so the fake
    // must live until answers held back have run.
    Way.Give([=, this] { answer({.Id = "ad", .Error = Way.IsRefusing() ? "no" : ""}); });
  }
  Service<IAdvertisingIdProvider> Provided{*this};
};

struct Social : SocialNetwork {
  explicit Social(Outside& outside) : Way(outside) { Token = {"123", "token"}; }
  Outside& Way;
  // Turns true only when the answer to Initialize runs, so under Silent the network never counts
  // as initialized, although its token is there from the start.
  bool IsReady = false;
  void Initialize(const std::string&, const std::string&, std::string_view,
                  std::function<void()> done) override {
    Way.Give([=, this] {
      IsReady = true;
      done();
    });
  }
  bool IsInitialized() const override { return IsReady; }
  void Get(const std::string&, std::function<void(const FacebookGraphResult&)> answer) override {
    Way.Give([=, this] { answer({.Error = Way.IsRefusing() ? "400" : ""}); });
  }
};

struct Apple : AppleDevice {
  explicit Apple(Outside& outside) : Way(outside) {}
  Outside& Way;
  void QuickLogin(Answer answer) override {
    Way.Give([=, this] { answer(Credential); });
  }
  void GetCredentialState(const std::string&,
                          std::function<void(std::optional<AppleCredentialState>)> answer) override {
    // Only this check shows a refusal; QuickLogin hands out the same credential in every manner.
    Way.Give([=, this] { answer(Way.IsRefusing() ? AppleCredentialState::Revoked : State); });
  }
};

struct Google : GoogleDevice {
  explicit Google(Outside& outside) : Way(outside) {}
  Outside& Way;
  void SignInWithIdToken(const std::string&, SignInAnswer answer) override {
    Way.Give([=, this] { answer(Account); });
  }
  void SignInSilently(const std::string&, SignInAnswer answer) override {
    Way.Give([=, this] { answer(Way.IsRefusing() ? SignInStep{SignInResult::Error, "no"} : Silent); });
  }
};

// All of them, and the servers, which give no sense either.
void Disturb(Outside& way) {
  for (const char* host : {"local", "auth.local", "compliance-main-stg.local", "ccpa.local",
                           "text-filter.local", "collector.local"}) {
    const auto answer = [&way](const WebRequest&, const WebAddress&, const WebInProcess::Reply& reply) {
      // The body "?" is not JSON, so even status 200 brings nothing that can be parsed.
      way.Give([&way, reply] { reply({.Status = way.IsRefusing() ? 500 : 200, .Body = "?"}); });
    };
    static_cast<WebInProcess&>(Network::Current().Web()).Serve(host, answer);
  }
}

}  // namespace

TEST(SlowStart, LeadsToAPlayButtonWhateverTheServicesOutsideDo) {
  Log::SetEcho(false);  // each service that fails is a warning
  for (const Manner manner :
       {Manner::Silent, Manner::Slow, Manner::Refusing, Manner::Twice, Manner::OnAnotherThread}) {
    SCOPED_TRACE(static_cast<int>(manner));
    // The order of declarations matters: the fakes refer to way, and both come before the game, so
    // they exist when it starts and outlive it.
    Outside way{manner};
    const Consent consent(way);
    const Advertisers advertisers(way);
    const Social social(way);
    const Apple apple(way);
    const Google google(way);
    GameServices game;
    Disturb(way);
    GameServices::HaveLessonsBehind();
    for (const char* known : {"AppleUserId", "GoogleUserId"})
      Service<IPreferenceStore>::Get()->SetString(known, "user");
    SceneObject& scene = game.World.LoadScene("Title");
    game.World.SetActiveScene("Title");
    Instantiate("scenes/Title", &scene);
    const TitleScreen& title = *game.World.FindFirst<TitleScreen>();
    const auto hasStarted = [&] {  // texts and pictures come from the services
      return title.IsReady() && DataFramework::Instance()->IsStarted();
    };
    // At most 7200 steps, which with the pause take at least 7.2 seconds if the game never starts.
    for (int frame = 0; frame < 120 * 60 && !hasStarted(); ++frame) {
      game.Step(1);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));  // files take their own time
    }
    EXPECT_TRUE(hasStarted());
    // The exchange empties Late first, because an answer may lead to another request whose answer
    // is added to Late, and that could invalidate the loop's iterators.
    for (const auto& answer : std::exchange(way.Late, {})) answer();
    // Lets the effects of late answers surface while the fakes still live.
    game.Step(60);
  }
  Log::SetEcho(true);
}

}  // namespace Quorvel
