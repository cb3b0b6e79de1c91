/*
 * Checks how consent and the advertising identifier react to answers that come early, late, twice,
 * from another thread or not at all. The fake consent platform stores the callbacks for readiness,
 * failure and answers, so a test decides when each is called. The fixture turns events of the
 * CmpUtils singleton into words in one string, which Take returns and empties. The advertising
 * test likewise holds back the provider's answer and runs the dispatcher's queued action by hand.
 */
#include <gtest/gtest.h>

#include "backend/privacy/AdvertisingId.h"
#include "backend/privacy/CmpUtils.h"
#include "core/Logger.h"
#include "core/services/MainThreadDispatcher.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/PreferencesInMemory.h"

using namespace Quorvel;

namespace {

// Both layers write to the same Response, so it holds the callback of the question asked last.
// Ready, Failed and Response are empty until the code under test hands them over, and calling an
// empty std::function throws.
struct Platform : IConsentPlatform {
  std::function<void(ConsentStatus)> Ready;
  TextCallback Failed;
  ResponseCallback Response;
  std::vector<std::string> Apps = {"consent-region"};
  std::string Told;
  void Initialize(std::function<void(ConsentStatus)> ready, TextCallback failed) override {
    Ready = std::move(ready), Failed = std::move(failed);
  }
  std::vector<std::string> PublishedApps() const override { return Apps; }
  void ShowFirstLayer(const ConsentBanner&, ResponseCallback response) override { Response = response; }
  void ShowSecondLayer(const ConsentBanner&, ResponseCallback response) override { Response = response; }
  void AcceptAll() override { Told += "yes "; }
  void DenyAll() override { Told += "no "; }
  void ClearUserSession(std::function<void()>, TextCallback) override {}
  void GetTcfData(TextCallback answer) override { answer("tc"); }
  std::string ControllerId() const override { return "controller"; }
  Service<IConsentPlatform> Provided{*this};
};

struct ConsentTest : testing::Test {
  ConsentTest() {
    Logger::Start();
    Consent.OnCmpConsent.SubscribeForever([this] { Heard += "consent "; });
    Consent.OnCmpInitializeFail.SubscribeForever([this] { Heard += "fail "; });
  }
  PreferencesInMemory Preferences;
  Engine World{{.Assets = "assets"}};
  CmpUtils& Consent = CmpUtils::Instance();
  std::string Heard;
  std::string Take() { return std::exchange(Heard, ""); }
};

}  // namespace

TEST_F(ConsentTest, IsNotAskedForWithoutAPlatform) {
  Consent.Initialize(true);
  EXPECT_EQ(Take(), "consent ");
  EXPECT_FALSE(Consent.IsCmpRegion());
  EXPECT_TRUE(Consent.MayTellOthers());
}

TEST_F(ConsentTest, IsWhatThePlayerAnswers) {
  Platform platform;
  Consent.Initialize(true);
  platform.Ready({.ShouldCollectConsent = true});
  EXPECT_EQ(Take(), "");
  EXPECT_TRUE(Consent.IsCmpRegion());
  EXPECT_FALSE(Consent.MayTellOthers());
  struct Case {
    ConsentResponse Response;
    bool IsGiven;
  };
  // An entry counts only with an interaction: {a: true} is a no under NoInteraction and a yes
  // under Granular. One refusal among the entries, as for b, refuses the whole. The last row takes
  // back a yes.
  const std::vector<Case> cases = {{{ConsentInteraction::NoInteraction, {{"a", true}}}, false},
                                   {{ConsentInteraction::DenyAll}, false},
                                   {{ConsentInteraction::NoInteraction}, false},
                                   {{ConsentInteraction::Granular, {{"a", true}}}, true},
                                   {{ConsentInteraction::Granular, {{"a", true}, {"b", false}}}, false},
                                   {{ConsentInteraction::AcceptAll}, true},
                                   {{ConsentInteraction::DenyAll}, false}};
  for (const Case& now : cases) {
    platform.Response(now.Response);
    // If it counted, it would turn the accepted rows into a no and add a second "consent " to what
    // Take returns.
    platform.Response({ConsentInteraction::DenyAll});  // a second answer to the same question
    EXPECT_EQ(Consent.MayTellOthers(), now.IsGiven);
    EXPECT_EQ(Take(), "consent ");
    EXPECT_EQ(Preferences.Saved, Preferences.Values) << "the next start knows it";
    // Asks anew, so that the platform holds a fresh callback for the next row.
    Consent.ShowSecondLayer();
  }
}

TEST_F(ConsentTest, IsWhatThePlatformStillKnowsWhenTheGameDoesNot) {
  Platform platform;
  for (const bool isGiven : {true, false}) {
    Consent.Initialize(true);
    platform.Ready({.ShouldCollectConsent = false, .Consents = {{"a", isGiven}}});
    EXPECT_EQ(Consent.MayTellOthers(), isGiven);
  }
}

TEST_F(ConsentTest, ReachesThePlatformAlsoWhenItIsGivenBeforeThatIsReady) {
  Platform platform;
  // This test never calls Initialize, so the platform has to be started on the way here, or Ready
  // below would be empty.
  Consent.AcceptAll();
  EXPECT_EQ(platform.Told, "");
  platform.Ready({.ShouldCollectConsent = true});
  EXPECT_EQ(platform.Told, "yes ");
  EXPECT_TRUE(Consent.MayTellOthers());
  Consent.DenyAll();
  EXPECT_EQ(platform.Told, "yes no ");
  EXPECT_FALSE(Consent.MayTellOthers());
}

TEST_F(ConsentTest, DoesNotHoldUpTheGameWhenThePlatformFails) {
  Platform platform;
  Consent.Initialize(true);
  platform.Failed("no network");
  EXPECT_EQ(Take(), "fail ");
}

TEST_F(ConsentTest, DoesNotHoldUpTheGameWhenThePlatformKeepsSilent) {
  Platform platform;
  Consent.Initialize(true);
  // 99 steps of 0.1 make 9.9 and bring no event, 198 make 19.8 and bring the failure, so the time
  // limit lies in between.
  for (int i = 0; i < 99; ++i) World.Step(0.1);
  EXPECT_EQ(Take(), "");
  for (int i = 0; i < 99; ++i) World.Step(0.1);
  EXPECT_EQ(Take(), "fail ");
  EXPECT_FALSE(Consent.MayTellOthers());
  platform.Failed("late");
  // After the limit a late Ready still updates the region and the need for a question, but raises
  // no event and opens no layer.
  platform.Ready({.ShouldCollectConsent = true});
  EXPECT_EQ(Take(), "");
  EXPECT_TRUE(Consent.IsCmpRegion() && Consent.ShouldShowConsent());
  EXPECT_FALSE(platform.Response);  // no question over a level
  EXPECT_FALSE(Consent.MayTellOthers());

  Consent.DenyAll();
  EXPECT_FALSE(Consent.CmpConsent());
  EXPECT_EQ(Take(), "consent ");
}

TEST(AdvertisingId, TakesAnswersFromOtherThreadsOnTheMainThread) {
  Logger::Start();
  struct Provider : IAdvertisingIdProvider {
    std::function<void(AdvertisingIdAnswer)> Answer;
    void RequestAdvertisingId(std::function<void(AdvertisingIdAnswer)> answer) override { Answer = answer; }
    Service<IAdvertisingIdProvider> Provided{*this};
  } provider;
  struct Dispatcher : IMainThreadDispatcher {
    std::vector<std::function<void()>> Actions;
    void Enqueue(std::function<void()> action) override { Actions.push_back(std::move(action)); }
    Service<IMainThreadDispatcher> Provided{*this};
  } dispatcher;
  // Asks the provider on construction, so provider and dispatcher have to exist before it.
  AdvertisingId id;
  // The join lets the answer finish first, so that only the queued action still stands between it
  // and a ready identifier.
  std::thread([&] { provider.Answer({.Id = "a"}); }).join();
  EXPECT_FALSE(id.IsReady());
  dispatcher.Actions.at(0)();
  EXPECT_EQ(id.Id(), "a");
}
