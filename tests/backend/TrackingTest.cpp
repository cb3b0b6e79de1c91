/*
 * Follows the question about tracking from the explaining popup through the device's own question
 * to the gift for a yes, and checks what waits meanwhile: consent, ads and the social network.
 * AskingDevice plays the device and answers at once or when a test calls Answer. TrackedRun plays
 * a whole game on a folder, with the question written into the servers' configuration, and a
 * second run on the same folder shows what outlasts the end of the program. Tests of the popup
 * alone use a menu scene.
 */
#include <gtest/gtest.h>

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/CommerceRecords.h"
#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "backend/privacy/ATTHelper.h"
#include "backend/privacy/CmpUtils.h"
#include "core/extension/Extensions.h"
#include "meta/account/PopupIdfa.h"
#include "meta/rewards/PopupGold.h"
#include "player/UserConsumables.h"
#include "player/UserSettings.h"
#include "presentation/texts/LocalizationManager.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/ChangedConfiguration.h"
#include "tests/kit/Easel.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/WholeGame.h"

namespace Quorvel {
namespace {

// Request stores the answer in any case and runs it at once unless IsSlow is set. Now takes over
// Choice only when the answer runs, so a slow device stays NotDetermined until the test calls
// Answer.
struct AskingDevice : ITrackingAuthorization {
  TrackingStatus Now = TrackingStatus::NotDetermined, Choice = TrackingStatus::Authorized;
  TrackingStatus Status() const override { return Now; }
  void Request(std::function<void(TrackingStatus)> answer) override {
    Answer = [=, this] { answer(Now = Choice); };
    if (!IsSlow) Answer();
  }
  bool IsSlow = false;
  std::function<void()> Answer;
  Service<ITrackingAuthorization> Provided{*this};
};

// Starts only through ActivateApp, so IsStarted tells whether the game has let the network begin.
// Until then a token doesn't count as a login.
struct WatchedNetwork : SocialNetwork {
  bool IsStarted = false;
  bool IsInitialized() const override { return IsStarted; }
  bool IsLoggedIn() const override { return IsStarted && SocialNetwork::IsLoggedIn(); }
  void ActivateApp() override { IsStarted = true; }
};

// The servers' configuration with a question at the start that offers 100 gold for a yes.
WebAnswer WithQuestion(WebAnswer answer, bool asksInstantly) {
  // Inserts right after the opening brace of gameConfiguration, which must occur in the answer and
  // have another member, since the new text ends in a comma. Doubled braces are fmt's way to write
  // single ones.
  std::string& configuration = ConfigurationIn(answer);
  const std::string_view place = R"("gameConfiguration":{)";
  configuration.insert(
      configuration.find(place) + place.size(),
      fmt::format(R"("idfaShowInstantly":{},"idfaConfig":{{"initialPlacement":"OnAppStart",)"
                  R"("platformContentState":"FullyAllowed","incentivizedBundleId":"passFree00"}},)",
                  asksInstantly));
  return answer;
}

struct TrackedRun : WholeGame {
  explicit TrackedRun(const std::filesystem::path& folder, bool asksInstantly = false, bool isNew = false)
      : WholeGame(folder) {
    const auto offer = [asksInstantly](const WebAnswer& answer, const auto& reply) {
      reply(WithQuestion(answer, asksInstantly));
    };
    // Has to precede Start, so that the first configuration fetched already holds the question.
    Network::Current().Local().Disturb("GetConfiguration", offer, 100);
    if (Easel::IsLookedAt()) easel_.emplace(World, glm::ivec2(1242, 2208));
    if (!isNew) HaveLessonsBehind();
    Start();
    if (const char* language = std::getenv("GAME_LANGUAGE"))
      World.System<LocalizationManager>().SetCurrentLanguage(language);
    OpenTitle();
  }
  // Waits until the current popup is a T; for any other kind the cast gives null and the wait goes
  // on. With an easel it takes pictures in two sizes, such as tracking-question-1600 and
  // tracking-question-621. The popup is looked up again for the return, so it must still be the
  // current one after the pauses.
  template <class T>
  T& Await(const std::string& picture) {
    const auto shown = [] { return dynamic_cast<T*>(PopupManager::Instance().GetCurrentPopup()); };
    Expect(shown, picture, 1);
    Rest(2);
    if (easel_) {
      for (const glm::ivec2 size : {glm::ivec2(1600, 900), glm::ivec2(621, 1104)}) {
        easel_->Resize(size);
        Rest(0.5);
        easel_->Take(fmt::format("tracking-{}-{}", picture, size.x));
      }
    }
    return *shown();
  }
  using WholeGame::Expect;
  bool OffersPlay() const { return World.FindFirst<TitleScreen>()->IsReady(); }
  bool OffersSaving() const {
    return World.FindFirst<TitleScreen>()->Object().Find("canvas/safe/saveProgressButton")->IsActive();
  }
  static auto Gold() { return Lookups::Wallet().CountOf(GoodTypes::Gold); }

 private:
  std::optional<Easel> easel_;
};

}  // namespace

TEST(Tracking, ComesBeforeConsentAndAYesIsPaidOnceThoughTheProgramEndsAtTheGift) {
  const auto folder = GameServices::NewFolder();
  // Lives outside both runs, so its status remains when the first one ends.
  AskingDevice device;
  std::int64_t before = 0;
  {
    WatchedNetwork network;
    TrackedRun run(folder);
    PopupIdfa& question = run.Await<PopupIdfa>("question");
    EXPECT_FALSE(CmpUtils::Instance().Initialized() || Service<IAdProvider>::Get()->Initialized() ||
                 network.IsStarted);
    EXPECT_TRUE(DataFramework::Instance()->IsStarted()) << "nobody else waits";
    before = run.Gold();
    question.OnAccept();
    run.Await<PopupGold>("gift");
    EXPECT_EQ(run.Gold(), before + 100);
    EXPECT_FALSE(run.OffersPlay());
    EXPECT_TRUE(CmpUtils::Instance().Initialized() && network.IsStarted);
  }
  // The first run ended with the gift still open. Its gold was already counted and has to be saved
  // by then, so the total stays at before + 100 and no gift holds up the play button.
  TrackedRun next(folder);
  EXPECT_TRUE(next.OffersPlay());
  EXPECT_EQ(next.Gold(), before + 100);
}

TEST(Tracking, AYesInTheDevicesSettingsIsPaidAtTheNextTitle) {
  const auto folder = GameServices::NewFolder();
  AskingDevice device;
  device.Choice = TrackingStatus::Denied;
  std::int64_t before = 0;
  {
    TrackedRun run(folder);
    PopupIdfa& question = run.Await<PopupIdfa>("question");
    before = run.Gold();
    question.OnAccept();
    run.Rest(3);
    EXPECT_TRUE(run.OffersPlay());
    // The status changes while the game is out of focus, and must be taken over when focus
    // returns. The gold is left for the next title.
    run.World.ReportFocus(false);
    device.Now = TrackingStatus::Authorized;
    run.World.ReportFocus(true);
    EXPECT_EQ(Lookups::Settings().Idfa.TrackingStatus.Value(),
              std::to_underlying(TrackingStatus::Authorized));
    EXPECT_EQ(run.Gold(), before);
  }
  TrackedRun next(folder);
  next.Await<PopupGold>("later-gift").OnCloseButtonClicked();
  next.Rest(6);
  EXPECT_TRUE(next.OffersPlay());
  EXPECT_EQ(next.Gold(), before + 100);
}

TEST(Tracking, TheGiftForALateYesComesBeforeTheFirstLessonOrAfterIt) {
  const auto isInLesson = FTUEManager::IsRunning<FTUE_LevelOne>;
  for (const bool hasBegun : {false, true}) {
    SCOPED_TRACE(hasBegun);
    AskingDevice device;
    device.IsSlow = true;
    TrackedRun run(GameServices::NewFolder(), false, true);
    run.Await<PopupIdfa>("question").OnAccept();
    const auto before = run.Gold();
    // Puts the device's answer either into the lesson or before its beginning.
    hasBegun ? run.Expect(isInLesson, "the lesson begins", 1) : run.Rest(1.5);
    device.Answer();
    run.Rest(6);
    EXPECT_EQ(run.Gold(), before + 100);
    EXPECT_EQ(isInLesson(), hasBegun);
    // The gold comes in both cases, but during the lesson no popup is shown. Before it, the gift
    // comes up and the lesson follows once that is closed.
    EXPECT_EQ(PopupManager::Instance().GetCurrentPopup() == nullptr, hasBegun);
    if (hasBegun) continue;
    run.Await<PopupGold>("gift").OnCloseButtonClicked();
    run.Expect(isInLesson, "the lesson follows", 1);
  }
}

// The device's own question is still open then, and may stay so for good.
TEST(Tracking, WhoSaysNoToItsExplanationOrEndsTheGameAtTheDevicesQuestionIsAskedForHisConsent) {
  // A no starts consent and the network in the same run. After a yes the device's answer never
  // comes, so both wait for the next run, which has to go on without asking although the status is
  // still NotDetermined.
  for (const bool saysNo : {true, false}) {
    SCOPED_TRACE(saysNo);
    const auto folder = GameServices::NewFolder();
    AskingDevice device;
    device.IsSlow = true;
    {
      WatchedNetwork network;
      TrackedRun run(folder);
      PopupIdfa& question = run.Await<PopupIdfa>("question");
      EXPECT_FALSE(CmpUtils::Instance().Initialized());
      saysNo ? question.OnDeny() : question.OnAccept();
      run.Rest(3);
      EXPECT_EQ(CmpUtils::Instance().Initialized(), saysNo) << "one question at a time";
      EXPECT_EQ(network.IsStarted, saysNo) << "he can sign in";
    }
    // Created after the first network is gone. With this token the player counts as logged in once
    // the network starts, so the offer to save progress has to disappear.
    WatchedNetwork knowsHim;
    knowsHim.Token = FacebookToken{"7", "secret"};
    TrackedRun next(folder);
    EXPECT_TRUE(next.OffersPlay() && CmpUtils::Instance().Initialized());
    EXPECT_FALSE(next.OffersSaving()) << "the title waits for no question that it won't ask";
  }
}

TEST(Tracking, NeedsNoPopupWhereTheDeviceKnowsTheAnswerOrAsksInstantly) {
  for (const bool asksInstantly : {false, true}) {
    AskingDevice device;
    // Restricted already is an answer. In the other round the popup is skipped and the device
    // asked directly, which the stored Answer proves.
    if (!asksInstantly) device.Now = TrackingStatus::Restricted;
    TrackedRun run(GameServices::NewFolder(), asksInstantly);
    EXPECT_TRUE(run.OffersPlay() && CmpUtils::Instance().Initialized()) << asksInstantly;
    EXPECT_EQ(device.Answer != nullptr, asksInstantly) << "the device's own question";
  }
}

TEST(Tracking, AYesPaysWhatThePopupPromisesOfARange) {
  AskingDevice device;
  MenuScene menu;
  // Changes the bundle within the configuration, which must contain passFree00. It loses its fixed
  // goods and gets gold multipliers from 1 to 3 instead.
  Bundle& gift = **std::ranges::find_if(Lookups::Configuration()->bundles,
                                        [](const auto& one) { return one->id == "passFree00"; });
  gift.goods = {};
  gift.minGoldMultiplier = 1;
  gift.maxGoldMultiplier = 3;
  const auto data = std::make_shared<IdfaData>();
  data->Configuration = {.platformContentState = PlatformContentStates::FullyAllowed,
                         .incentivizedBundleId = gift.id};
  auto* question = PopupManager::Instance().ShowPopup<PopupIdfa>(data);
  ASSERT_TRUE(question);
  menu.Wait(0.6);
  std::string promised;
  // Collected before the yes, so the amount must be settled when the popup appears and not only
  // when it is paid.
  for (const Label* text : question->Object().AllBelow<Label>()) promised += text->Text() + "\n";
  for (const char* reason : {"incentivized_bullet_1", "incentivized_bullet_2"})
    EXPECT_TRUE(promised.contains(Translate(reason))) << reason;
  const auto before = Lookups::Wallet().CountOf(GoodTypes::Gold);
  question->OnAccept();
  menu.Wait(0.6);
  const auto paid = Lookups::Wallet().CountOf(GoodTypes::Gold) - before;
  EXPECT_GT(paid, 0);
  // The angle brackets of the surrounding markup make the match exact: an amount written as 150 is
  // not found in >1500<.
  EXPECT_TRUE(promised.contains(">" + Extension::AsGoldString(paid) + "<")) << paid << " for " << promised;
}

TEST(Tracking, WhoSaysNoToItsExplanationHearsItAgainSomeLevelsLaterAndTheOperatorHearsEachAnswer) {
  using enum IdfaActions;
  std::vector<IdfaActions> heard;
  AskingDevice device;
  // The device never answers here, so its status stays open and the popup can come a second time.
  device.IsSlow = true;
  MenuScene menu;
  Lookups::Analytics().IdfaAction.Subscribe(nullptr, "Test", [&](const AnalyticsIdfaData& data, const auto&) {
    heard.push_back(data.Action().value());
  });
  const auto data = std::make_shared<IdfaData>();
  data->Configuration = {.platformContentState = PlatformContentStates::LiteAllowed,
                         .cooldown = IdfaCooldown{.levels = 5}};
  // Returns false if no popup came up, which is how the cooldown shows.
  const auto explain = [&](const std::string& answer) {
    PopupManager::Instance().ShowPopup<PopupIdfa>(data);
    menu.Wait(0.6);
    const PopupBase* question = PopupManager::Instance().GetCurrentPopup();
    if (!question) return false;
    Tap(*question->Object().Find("panel/content/buttons/" + answer));
    menu.Wait(0.6);
    return true;
  };
  EXPECT_TRUE(explain("denyButton"));
  EXPECT_FALSE(explain("acceptButton"));
  // Moves ahead by exactly the five levels of the cooldown. The attempt before this showed no
  // popup and so left nothing in heard.
  Lookups::Progress().SetOldLevelIndex(Lookups::Progress().LevelIndex() + 5);
  EXPECT_TRUE(explain("acceptButton"));
  EXPECT_EQ(heard, (std::vector{Prompted, Denied, Prompted, Allowed}));
}

// Whether a question comes at the start is only known once the servers have told.
TEST(Tracking, ConsentAndAdsWaitForNoQuestionThatNobodyAsks) {
  for (const bool hasQuestion : {false, true}) {
    SCOPED_TRACE(hasQuestion);
    AskingDevice device;
    GameServices game;
    std::function<void()> tell;
    Network::Current().Local().Disturb("GetConfiguration", [&](const WebAnswer& answer, const auto& reply) {
      // Copies answer and reply, because the handler has returned before the test calls tell.
      tell = [=] { reply(hasQuestion ? WithQuestion(answer, false) : answer); };
    });
    game.Start();
    game.Step(300);
    ASSERT_TRUE(tell);
    EXPECT_FALSE(CmpUtils::Instance().Initialized());
    tell();
    game.Step(60);
    // Without a question consent starts now. With one it goes on waiting, as this test never
    // answers it.
    EXPECT_EQ(CmpUtils::Instance().Initialized(), !hasQuestion);
  }
}

}  // namespace Quorvel
