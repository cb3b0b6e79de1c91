#include <gtest/gtest.h>

#include "analytics/AnalyticsDataDispatcher.h"
#include "backend/AWSCognitoLambda.h"
#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "base/Files.h"
#include "base/Random.h"
#include "base/WebInProcess.h"
#include "core/extension/StringExtensions.h"
#include "core/Logger.h"
#include "core/PlayerPrefsExtension.h"
#include "core/services/Localization.h"
#include "core/services/PreferenceStore.h"
#include "engine/platform/Device.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/DevicePreferences.h"
#include "framework/DataFramework.h"
#include "meta/account/PopupSurveyCI.h"
#include "meta/account/ProfilePopups.h"
#include "meta/ads/PayerPredictionSetting.h"
#include "player/configuration/AdsConfiguration.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/device/ScreenObserver.h"
#include "player/EncryptedJsonFileStorage.h"
#include "player/Grant.h"
#include "player/SyncPopups.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/notifications/AWSSimpleNotification.h"
#include "presentation/notifications/LocalNotificationHandler.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "presentation/popups/PopupVersionUpdate.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/ChangedConfiguration.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/PackedFolder.h"
#include "tests/kit/Says.h"
#include "tests/kit/StoppedClock.h"
#include "tutorial/StartGold.h"

using namespace Quorvel;

namespace {

// The whole game without its screens, on a disk that outlives it.
struct OneRun {
  explicit OneRun(const std::filesystem::path& folder, bool hasStarted = true) : Disk(World, folder) {
    if (hasStarted) Rest();
  }
  void Rest() {
    for (int frame = 0; frame < 30; ++frame) World.Step(0.1);
  }
  void Sync() {
    Services.UserData().SyncWithServer();
    Rest();
  }
  int Gold() { return Services.UserData().Consumables().CountOf(GoodTypes::Gold); }

  struct Folders {
    Folders(Engine& world, const std::filesystem::path& folder) {
      world.System<Device>().SetFolders(folder, folder / "cache");
      Files::SetPersistentFolder(folder);
    }
  };
  Engine World{{.Assets = "assets", .Packed = PackedFolder}};
  Folders Disk;  // before any service looks for its files
  BuiltInTexts Texts{World.Options().Packed};
  DevicePreferences Preferences{World.System<Device>()};
  DataFramework& Services = *DataFramework::Instance();
};

// Has a hand in each configuration that the servers give from now on.
void Configure(std::function<void(Json& documents)> change) {
  constexpr int always = 1000;
  const auto rewrite = [change = std::move(change)](std::string& answer) {
    Json content = *Json::Parse(answer);
    change(*content.Find("result"));
    answer = content.Write();
  };
  ChangeConfiguration(rewrite, always);
}

struct Start : testing::Test {
  Start() { Logger::Start(); }
  ~Start() override {
    SaveFile::WaitForWrites();
    std::filesystem::remove_all(folder);
    Files::SetPersistentFolder(".");
  }
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / fmt::format("start-test-{}", ::getpid());
};

TEST_F(Start, GivesANewPlayerHisGoldOnceWithHisFirstWin) {
  int startGold = 0;
  {
    OneRun first(folder);
    startGold = first.Services.GameConfig().StartGold();
    EXPECT_GT(startGold, 0);
    first.Sync();
    EXPECT_EQ(first.Gold(), 0);
    for (int i = 0; i < 2; ++i) StartGold::Credit();
    EXPECT_EQ(first.Gold(), startGold);
    EXPECT_TRUE(first.Services.UserData().Progress().PlayedFTUEs().contains("FTUE_LevelOne"));
    first.World.Quit();
  }
  OneRun second(folder);
  second.Sync();
  StartGold::Credit();
  EXPECT_EQ(second.Gold(), startGold);
}

TEST_F(Start, SaysThatItGoesOnFromAnOlderState) {
  const auto save = folder / "data.json";
  {
    OneRun first(folder);
    for (const int level : {5, 6}) {
      first.Services.UserData().Progress().SetOldLevelIndex(level);
      first.World.ReportFocus(false);
    }
    first.World.Quit();
    ASSERT_TRUE(Files::Write(save, "?"));
  }
  Complaints complaints;
  OneRun second(folder);
  EXPECT_NE(complaints.Take(), "");
  EXPECT_EQ(second.Services.UserData().Progress().LevelIndex(), 6) << "quitting saved it once more";
  const auto* notice = PopupManager::Instance().GetPopup<PopupMessage>();
  ASSERT_TRUE(notice);
  EXPECT_TRUE(Says(notice->Object(), Translate("pu_save_restored")));
}

TEST_F(Start, BringsTheServersCopyBackWhenEveryFileIsDamaged) {
  {
    OneRun first(folder);
    first.Services.UserData().Progress().SetOldLevelIndex(5);
    first.Services.UserData().Consumables()[GoodTypes::Gold].SetValue(777);
    first.Sync();
    first.World.Quit();
    for (const char* name : {"data.json", "data.json.previous"})
      ASSERT_TRUE(Files::Write(folder / name, "?"));
  }
  Complaints complaints;
  OneRun second(folder);
  EXPECT_NE(complaints.Take(), "");
  EXPECT_EQ(second.Services.UserData().Progress().LevelIndex(), 0);
  second.Sync();
  EXPECT_EQ(second.Services.UserData().Progress().LevelIndex(), 5);
  EXPECT_EQ(second.Gold(), 777);
  EXPECT_TRUE(PopupManager::Instance().IsPopupOpen<PopupMessage>());
}

TEST_F(Start, TellsWhoeverHasNoRoomOnTheDiskThatNothingIsSaved) {
  OneRun game(folder);
  SaveFile::WaitForWrites();
  std::filesystem::create_symlink("/dev/full", EncryptedJsonFileStorage::FilePath().string() + ".new");
  Complaints complaints;
  game.Services.UserData().Progress().SetOldLevelIndex(5);
  for (int frame = 0; frame < 5; ++frame) {
    game.World.Step(0.1);
    SaveFile::WaitForWrites();
  }
  EXPECT_NE(complaints.Take(), "");
  const auto* notice = PopupManager::Instance().GetPopup<PopupError>();
  ASSERT_TRUE(notice);
  EXPECT_TRUE(Says(notice->Object(), Translate(EncryptedJsonFileStorage::OutOfDiskSpaceLocTag)));
}

TEST_F(Start, WithoutServersWhatTheyHaveConfiguredLastStillHolds) {
  const auto expectConfigured = [](OneRun& game) {
    GameConfigBehaviour& configuration = game.Services.GameConfig();
    EXPECT_EQ(configuration.StartGold(), 77);
    EXPECT_EQ(configuration.GetConfigValue(&ConfigurationDelta::useNewFunnel), true);
    EXPECT_EQ(configuration.AdsConfiguration().GetRewardedPlacementProbability(RewardedPlacement::FreeGold),
              0.25f);
  };
  {
    OneRun first(folder, false);
    Configure([](Json& documents) {
      documents.Find("gameConfiguration")->Set("startGold", 77);
      documents.Set("experimentConfiguration",
                    *Json::Parse(R"({ "experiments": [ { "experimentName": "funnel", "experimentGroup": "new",
                                        "configurationDelta": { "useNewFunnel": true } } ] })"));
      documents.Set("adsConfiguration",
                    *Json::Parse(R"({ "RewardedPlacementProbabilities": { "FreeGold": 0.25 } })"));
    });
    first.Rest();
    expectConfigured(first);
    first.World.Quit();
  }
  OneRun second(folder, false);
  Network::Current().Local().Disturb("GetConfiguration", [](const auto&, const auto&) {}, 1000);
  second.Rest();
  expectConfigured(second);
}

TEST_F(Start, HearsFromTheServersWhoHasPaidAndWhoSeesNoAds) {
  OneRun game(folder, false);
  Configure([](Json& documents) {
    Json& configuration = *documents.Find("gameConfiguration");
    configuration.Find("userInterface")->Find("shop")->Set("tier", 3);
    configuration.Set("serverAdjustments", *Json::Parse(R"({ "1": { "hasNoAdsPurchased": true } })"));
  });
  game.Rest();
  UserSettings& player = game.Services.UserData().Settings();
  EXPECT_TRUE(player.IsPayer.Value());
  EXPECT_EQ(player.Segmentation.TotalPaymentCount.Value(), 1);
  EXPECT_TRUE(player.Segmentation.BoughtNoAds());
}

TEST_F(Start, OffersTheUpdateOfWhichTheServersSpeak) {
  for (const auto& [order, message] : {std::pair("Update recommended", "pu_versionupdate_message"),
                                       {"Update required", "pu_versionupdate_message_mandatory"},
                                       {"Not live yet", ""}}) {
    OneRun game(folder, false);
    Configure([order](Json& documents) {
      Json& update = documents.Set("updateInfo");
      update.Set("name", "update Version Error");
      update.Set("message", order);
    });
    game.Rest();
    const auto* offer = PopupManager::Instance().GetPopup<PopupVersionUpdate>();
    EXPECT_EQ(offer != nullptr, *message != 0) << order;
    if (offer) EXPECT_TRUE(Says(offer->Object(), Translate(message)));
  }
}

TEST_F(Start, InvitesToTheSurveyOfWhichTheServersSpeak) {
  OneRun game(folder, false);
  game.Services.ScreenObserver().SetCurrentSceneName("Menu");
  Configure([](Json& documents) {
    documents.Set("surveyInfo",
                  *Json::Parse(R"({ "surveyId": "spring", "surveyLink": "https://survey.example" })"));
  });
  game.Rest();
  EXPECT_TRUE(PopupManager::Instance().IsPopupOpen<PopupSurveyCI>());
}

TEST_F(Start, KnowsWhoHasBoughtSomethingAndForHowLong) {
  StoppedClock clock(Clock::UtcNow());
  OneRun game(folder);
  UserSettings& player = game.Services.UserData().Settings();
  EXPECT_FALSE(player.PayerPrediction->IsPayer());
  player.UpdatePayerState(5);
  EXPECT_TRUE(player.PayerPrediction->IsPayer());
  game.Services.GameConfig().GameConfiguration()->offersExtraGoldSinceLastPurchase = {{3, 1.5f}, {7, 1.2f}};
  clock.Now += 5 * StoppedClock::Day;
  EXPECT_FLOAT_EQ(player.CalculateGoldFactor(), 1.2f);
}

// As older versions kept him.
void KeepInBackupOfPreferences(const UserDataBehaviour& player) {
  Preferences kept;
  player.Progress().SaveToDictionary(kept);
  player.Consumables().SaveToDictionary(kept);
  player.Settings().SaveToDictionary(kept);
  ASSERT_TRUE(Files::Write(PlayerPrefsExtension::BackupPath(), ToJson(kept).Write()));
}

TEST_F(Start, BringsBackWhoeverComesFromAVersionThatHadNoSaveFile) {
  {
    OneRun first(folder);
    UserDataBehaviour& player = first.Services.UserData();
    player.Progress().SetOldLevelIndex(12);
    player.Consumables()[GoodTypes::Gold].SetValue(777);
    player.Settings().Profile.UserName.SetValue(std::string("Bea"));
    player.Settings().Segmentation.Reset();  // it came later, and took over what it knows
    player.Settings().TotalPaymentCount.SetValue(2);
    player.Settings().BoughtBundleId.SetValue(fmt::format(R"(["{}"])", SegmentationSetting::NoAdsBundle));
    KeepInBackupOfPreferences(player);
    first.World.Quit();
  }
  SaveFile::WaitForWrites();
  for (const char* file : {"data.json", "data.json.previous"}) std::filesystem::remove(folder / file);
  Complaints told;
  OneRun second(folder);
  EXPECT_NE(told.Take(), "");
  EXPECT_EQ(second.Services.UserData().Progress().LevelIndex(), 12);
  EXPECT_EQ(second.Gold(), 777);
  UserSettings& settings = second.Services.UserData().Settings();
  EXPECT_EQ(settings.Profile.UserName.Value(), "Bea");
  EXPECT_EQ(settings.Segmentation.TotalPaymentCount.Value(), 2);
  EXPECT_TRUE(settings.Segmentation.BoughtNoAds());
}

TEST_F(Start, AsksNobodyForTheUpdateThatHeHasJustInstalled) {
  for (const bool isInstalled : {false, true}) {
    {
      OneRun first(folder);
      first.Services.UserData().Settings().UpdateRequired.SetValue(true);
      if (isInstalled)
        Service<IPreferenceStore>::Get()->SetString(UserDataBehaviour::LastSavedApplicationVersionPref,
                                                    "0.1");
      first.World.Quit();
    }
    OneRun second(folder, false);
    second.World.System<Device>().Connect({.Reach = [] { return Reachability::None; }});
    Network::Current().Local().Disturb("GetConfiguration", [](const auto&, const auto&) {}, 1000);
    second.Rest();
    EXPECT_EQ(PopupManager::Instance().IsPopupOpen<PopupVersionUpdate>(), !isInstalled);
  }
}

TEST_F(Start, GoesOnWithTheGameThatThePlayerChooses) {
  for (const bool takesServers : {true, false}) {
    SCOPED_TRACE(takesServers);
    OneRun game(folder);
    game.Services.ScreenObserver().SetCurrentSceneName("Menu");
    UserProgress& progress = game.Services.UserData().Progress();
    progress.SetOldLevelIndex(20);
    std::int64_t kept = 0;  // by the servers
    Network::Current().Local().Offer("SyncUser", [&](const Json& parameters, const auto&) {
      if (!parameters["forceOverride"].Bool())
        return *Json::Parse(R"({ "result": { "success": false, "userData": { "levelIndex": 22 } } })");
      kept = parameters["userData"]["levelIndex"].Int();
      return *Json::Parse(R"({ "result": { "success": true, "protectedGoods": {} } })");
    });
    game.Sync();
    const auto tap = [&](const char* button) {
      PopupBase* question = PopupManager::Instance().GetCurrentPopup();
      ASSERT_TRUE(question);
      question->Object().Find("panel/content")->Find(button)->Get<UiButton>()->Click();
      game.Rest();
    };
    if (takesServers) {
      tap("cloud/cloudButton");
      tap("buttons/yesButton");
    } else {
      tap("local/localButton");
    }
    EXPECT_EQ(progress.LevelIndex(), takesServers ? 22 : 20);
    EXPECT_EQ(kept, progress.LevelIndex());
    game.World.Quit();
  }
}

TEST_F(Start, SendsWhatWasPlayedWithoutANetworkAsSoonAsThereIsOne) {
  OneRun game(folder);
  Reachability reach = Reachability::LocalNetwork;
  game.World.System<Device>().Connect({.Reach = [&] { return reach; }});
  const auto wait = [&] {
    for (int i = 0; i < 12; ++i) game.Rest();
  };
  wait();
  reach = Reachability::None;
  wait();
  game.Services.UserData().Progress().SetOldLevelIndex(20);
  std::int64_t kept = 0;  // by the servers
  Network::Current().Local().Offer("SyncUser", [&](const Json& parameters, const auto&) {
    kept = parameters["userData"]["levelIndex"].Int();
    return *Json::Parse(R"({ "result": { "success": true, "protectedGoods": {} } })");
  });
  reach = Reachability::LocalNetwork;
  wait();
  EXPECT_EQ(kept, 20);
}

TEST_F(Start, RemindsWhoeverHasWonALevelToComeBack) {
  OneRun game(folder);
  auto& handler = game.Services.LocalNotificationHandler();
  const auto scheduled = [&] {
    game.World.ReportFocus(false);
    const auto& service = dynamic_cast<const LocalNotificationServiceDesktop&>(handler.Service());
    // Who has won nothing yet hears nothing, and all others one message a day at most.
    EXPECT_EQ(service.Scheduled().size(), game.Services.UserData().Progress().LevelIndex() > 0 ? 6u : 0u);
    return std::ranges::count_if(service.Scheduled(), [](const LocalNotification& notification) {
      // By then the garden is ripe, too, which the icon counts.
      return notification.Title == Translate("notification_comeback_header") &&
             notification.ApplicationIconBadgeNumber == 1;
    });
  };
  EXPECT_EQ(scheduled(), 0);
  game.Services.UserData().Progress().SetOldLevelIndex(2);
  EXPECT_EQ(scheduled(), 0) << "no gift waits for him yet";
  game.Services.UserData().Progress().SetOldLevelIndex(3);
  EXPECT_EQ(scheduled(), 1);
}

// The device may take its time for the token, and change it; or the servers take theirs.
TEST_F(Start, AsksAboutMessagesOnceAndTellsTheServersEachToken) {
  struct Messages : IPushMessages {
    InitState State() const override { return InitState::Ready; }
    void RequestPermission(std::function<void()> onEnd) override {
      ++Questions;
      onEnd();
    }
    int Questions = 0;
    Service<IPushMessages> Provided{*this};
  } messages;
  struct Case {
    int LevelsWon, Questions, Tokens;  // he wins them after the start
  };
  for (const Case& day : {Case{2, 0, 0}, {3, 0, 0}, {3, 1, 1}, {3, 1, 1}}) {
    OneRun game(folder, false);
    std::function<void()> configuration;
    Network::Current().Local().Disturb("GetConfiguration", [&](const WebAnswer& answer, const auto& reply) {
      configuration = [=] { reply(answer); };
    });
    int tokens = 0;
    Network::Current().Local().Disturb("SendSNSToken", [&](const WebAnswer& answer, const auto& reply) {
      ++tokens;
      reply(answer);
    });
    game.Services.AnalyticsDataDispatcher().HandleDeviceToken("token", "token");
    game.Rest();
    ASSERT_TRUE(configuration);
    configuration();
    game.Rest();
    EXPECT_EQ(messages.Questions, day.Questions);
    EXPECT_EQ(tokens, day.Tokens);
    game.Services.UserData().Progress().SetOldLevelIndex(day.LevelsWon);
    game.World.Quit();
  }
}

TEST_F(Start, AsksForNoOtherGameInsideALevel) {
  OneRun game(folder);
  UserDataBehaviour& player = game.Services.UserData();
  const auto syncsOnReturn = [&](const char* screen, bool isPlaying) {
    game.Services.ScreenObserver().SetCurrentSceneName(screen);
    player.Progress().MustBeWithinLevel.SetValue(isPlaying);
    game.World.ReportFocus(false);
    game.World.ReportFocus(true);
    const bool isSyncing = player.IsSyncing();
    for (int frame = 0; frame < 10; ++frame) game.World.Step(0.1);
    return isSyncing;
  };
  EXPECT_TRUE(syncsOnReturn("Title", true)) << "the program was closed inside the level";
  EXPECT_FALSE(syncsOnReturn("Game", true));
  EXPECT_TRUE(syncsOnReturn("Game", false)) << "it has ended";
}

// He may go on with another device, and somebody else may sign in here.
TEST_F(Start, WhatThePlayerGetsOnTheMapGoesToTheServers) {
  OneRun game(folder);
  LocalBackend& servers = Network::Current().Local();
  std::vector<std::int64_t> uploads;  // the gold in each
  servers.Offer("SyncUser", [&](const Json& parameters, const auto&) {
    uploads.push_back(parameters["userData"]["goods"]["Gold"].Int());
    return *Json::Parse(R"({"result":{"success":true,"protectedGoods":{"Gold":1000}}})");
  });
  const auto wait = [&](double seconds) {
    for (double time = 0; time < seconds; time += 0.1) game.World.Step(0.1);
    return std::exchange(uploads, {});
  };
  const auto hold = [&](const char* function, std::vector<std::function<void()>>& answers) {
    servers.Disturb(function, [&](const WebAnswer& answer, const auto& reply) {
      answers.push_back([=] { reply(answer); });
    });
  };
  const auto get = [](int gold) { Grant({{GoodTypes::Gold, gold}}, "Test", "Test"); };
  using Uploads = std::vector<std::int64_t>;
  game.Sync();
  wait(10);  // the network is reported, too
  EXPECT_EQ(game.Gold(), 1000);
  get(1);
  EXPECT_EQ(wait(5), Uploads()) << "a win, or the map behind the level, does that";
  game.Services.ScreenObserver().SetCurrentSceneName("Menu");
  EXPECT_EQ(wait(60), Uploads{1001}) << "the servers' own number is no news";

  std::vector<std::function<void()>> late;
  hold("SyncUser", late);
  get(10);
  EXPECT_EQ(wait(1), Uploads{1010});
  for (int i = 0; i < 5; ++i) get(10);
  EXPECT_EQ(wait(5), Uploads());
  late.front()();
  EXPECT_EQ(wait(5), Uploads{1050}) << "one upload for all of them";

  servers.Disturb("SyncUser", [](const auto&, const auto& reply) { reply({.Status = 503}); });
  Complaints complaints;
  get(5);
  EXPECT_EQ(wait(20), Uploads{1005});
  EXPECT_EQ(wait(20), Uploads{1005}) << "later, once more";

  // The servers would give him back a price that is still in the upload.
  std::vector<std::function<void()>> purchase;
  hold("BuyWithVC", purchase);
  game.Services.AwsLambda().BuyWithVCAsync("product", {});
  game.World.ReportFocus(false);
  game.World.ReportFocus(true);
  get(7);
  EXPECT_EQ(wait(5), Uploads());
  purchase.front()();
  EXPECT_EQ(wait(5), Uploads{1007});
  complaints.Take();

  game.Services.UserData().StopSyncing();
  get(1);
  EXPECT_EQ(wait(60), Uploads());
}

// By it the game learns that somebody else plays now.
TEST_F(Start, AsksForTheConfigurationBehindASignInUntilItComes) {
  AppleDevice device;
  OneRun game(folder);
  game.Sync();
  game.Services.UserData().CheckAutoLogins();
  Network::Current().Local().Disturb("GetConfiguration",
                                     [](const auto&, const auto& reply) { reply({.Status = 503}); });
  int answers = 0;
  const Subscription loaded = game.Services.GameConfig().ConfigLoader().ServerConfigurationsLoaded.Subscribe(
      [&answers] { ++answers; });
  Complaints complaints;
  game.Services.AppleSignInHelper().SignIn({}, {}, AppleLoginOptions::All);
  for (int frame = 0; frame < 400; ++frame) game.World.Step(0.1);
  EXPECT_EQ(answers, 1);
  complaints.Take();
}

TEST_F(Start, SignsThePlayerBeforeOutOfHisAccountsWhenSomebodyElseSignsIn) {
  GoogleDevice google;
  AppleDevice apple;
  OneRun game(folder);
  game.Sync();
  game.Services.UserData().CheckAutoLogins();
  game.Services.GoogleSignInHelper().SignIn([](SignInResult) {}, false);
  game.Rest();
  ASSERT_TRUE(game.Services.GoogleSignInHelper().SignedIn());
  Configure(
      [](Json& documents) { documents.Find("gameConfiguration")->Set("myLinkedCognitoId", "another"); });
  game.Services.AppleSignInHelper().SignIn({}, {}, AppleLoginOptions::All);
  game.Rest();
  EXPECT_TRUE(game.Services.AppleSignInHelper().SignedIn());
  EXPECT_FALSE(game.Services.GoogleSignInHelper().SignedIn());
}

// With the next sync.
void BringOrder(const char* order) {
  Network::Current().Local().Disturb("SyncUser", [order](WebAnswer answer, const auto& reply) {
    answer.Body = fmt::format(
        R"({{"result":{{"success":false,"userData":{{"levelIndex":59,"shouldForceGet":true,{}}}}}}})", order);
    reply(answer);
  });
}

// The cross is what everybody taps who doesn't want to decide.
TEST_F(Start, WhoeverClosesAQuestionOfTheSupportKeepsHisGame) {
  OneRun game(folder);
  game.Services.ScreenObserver().SetCurrentSceneName("Menu");
  game.Services.UserData().Progress().SetOldLevelIndex(59);
  for (const char* order : {R"("clearIdentity":true)", R"("debugTargetLevel":"3")"}) {
    BringOrder(order);
    game.Sync();
    auto* question = PopupManager::Instance().GetPopup<PopupYesNo>();
    ASSERT_TRUE(question && question->IsOpen()) << order;
    question->OnCloseButtonClicked();
    game.Rest();
    EXPECT_EQ(game.Services.UserData().Progress().LevelIndex(), 59) << order;
  }
}

TEST_F(Start, WhoeverSaysYesToAQuestionOfTheSupportGetsWhatItAsks) {
  struct Case {
    const char* Order;
    std::string Topic;  // of the question
    int Level;          // at the next start
  };
  const Case cases[] = {{R"("clearIdentity":true)", "clearIdentity", 0},
                        {R"("debugTargetLevel":"3")", "changeLevel", 3}};
  for (const auto& [order, topic, level] : cases) {
    SCOPED_TRACE(order);
    {
      OneRun game(folder);
      game.Services.ScreenObserver().SetCurrentSceneName("Menu");
      game.Services.UserData().Progress().SetOldLevelIndex(59);
      KeepInBackupOfPreferences(game.Services.UserData());
      BringOrder(order);
      game.Sync();
      auto* question = PopupManager::Instance().GetPopup<PopupYesNo>();
      ASSERT_TRUE(question);
      EXPECT_TRUE(Says(question->Object(), Translate(topic + "_header")));
      EXPECT_TRUE(Says(question->Object(), Extension::FormatWith(Translate(topic + "_text"), level)));
      question->Object().Find("panel/content/buttons/yesButton")->Get<UiButton>()->Click();
      game.Rest();
      EXPECT_TRUE(game.World.IsQuitting());
    }
    EXPECT_EQ(OneRun(folder).Services.UserData().Progress().LevelIndex(), level);
  }
}

// Who raised the version of the data by mistake has taken it back.
TEST_F(Start, IsNoLongerTooOldOnceTheServersTakeItsData) {
  OneRun game(folder);
  const auto& version = game.Services.UserData().Settings().BackendDataVersion;
  Network::Current().Local().Disturb("SyncUser", [](WebAnswer answer, const auto& reply) {
    answer.Body = R"({"handledError":{"identifier":206,"data":{"backendDataVersion":3}}})";
    reply(answer);
  });
  Complaints refused;
  game.Sync();
  EXPECT_NE(refused.Take(), "");
  EXPECT_EQ(version.Value(), 3);
  EXPECT_TRUE(PopupManager::Instance().IsPopupOpen<PopupVersionUpdate>());
  game.Sync();
  EXPECT_EQ(version.Value(), 0);
}

TEST_F(Start, TakesTheNameThatTheServersHaveCleaned) {
  OneRun game(folder);
  Network::Current().Local().Offer("SyncUser", [](const auto&, const auto&) {
    return *Json::Parse(R"({ "result": { "success": true, "protectedGoods": {}, "filteredName": "Bea" } })");
  });
  game.Sync();
  EXPECT_EQ(game.Services.UserData().Settings().Profile.UserName.Value(), "Bea");
}

TEST_F(Start, KeepsAConfirmedNameWhenItsPopupIsClosedBeforeTheServersAnswer) {
  OneRun game(folder);
  auto* popup = PopupManager::Instance().ShowPopup<PopupEditProfile>();
  for (int frame = 0; frame < 10; ++frame) game.World.Step(0.1);
  popup->Object().GetBelow<UiInputField>()->SetText("Bea");
  game.Services.UserData().SyncWithServer();
  popup->OnOkayButtonClicked();
  popup->OnCloseButtonClicked();
  const ProfileSettings& profile = game.Services.UserData().Settings().Profile;
  EXPECT_EQ(profile.UserName.Value(), "Guest");
  for (int frame = 0; frame < 50; ++frame) game.World.Step(0.1);
  EXPECT_EQ(profile.UserName.Value(), "Bea");
}

TEST_F(Start, KeepsTheNameThatWasConfirmedLastInWhateverOrderTheAnswersCome) {
  OneRun game(folder);
  std::vector<WebInProcess::Reply> waiting;
  dynamic_cast<WebInProcess&>(Network::Current().Web())
      .Serve("text-filter.local",
             [&](const auto&, const auto&, const WebInProcess::Reply& reply) { waiting.push_back(reply); });
  for (const char* name : {"Bea", "Ida"}) {
    auto* popup = PopupManager::Instance().ShowPopup<PopupEditProfile>();
    for (int frame = 0; frame < 10; ++frame) game.World.Step(0.1);
    popup->Object().GetBelow<UiInputField>()->SetText(name);
    popup->OnOkayButtonClicked();
    popup->OnCloseButtonClicked();
    for (int frame = 0; frame < 20; ++frame) game.World.Step(0.1);
  }
  ASSERT_EQ(waiting.size(), 2u);
  for (const auto& reply : {waiting[1], waiting[0]}) {
    reply({.Status = 200, .Body = R"({"result":"Valid"})"});
    for (int frame = 0; frame < 20; ++frame) game.World.Step(0.1);
  }
  EXPECT_EQ(game.Services.UserData().Settings().Profile.UserName.Value(), "Ida");
}

// Answers late, twice, never, damaged or with somebody else's game: the player can always go on.
TEST_F(Start, StaysOpenWhateverTheServersAnswer) {
  OneRun game(folder);
  Random random(3);
  UserDataBehaviour& player = game.Services.UserData();
  auto& popups = PopupManager::Instance();
  std::vector<std::function<void()>> late;
  const auto play = [&](int frames) {
    for (; frames > 0; --frames) {
      game.World.Step(0.1);
      PopupBase* popup = frames % 5 == 0 ? popups.GetCurrentPopup() : nullptr;
      if (auto* choice = dynamic_cast<PopupSync*>(popup)) {
        random.Next(2) ? choice->OnCloudButtonClicked() : choice->OnLocalButtonClicked();
      } else if (auto* question = dynamic_cast<PopupYesNo*>(popup)) {
        random.Next(2) ? question->OnYesButtonClicked() : question->OnNoButtonClicked();
      } else if (popup) {
        popup->OnCloseButtonClicked();
      }
    }
  };
  const std::string copies[] = {
      "{}",
      R"({"levelIndex":70,"stars":5,"goods":{"Gold":3}})",
      R"({"levelIndex":4})",
      R"({"levelIndex":"x","goods":[]})",
      R"({"levelIndex":2147483647,"goods":{"Gold":-2147483648},"clubName":"<size=900%>x"})",
      R"({"levelIndex":3,"shouldForceGet":true,"cognitoIdOfLastUpdate":"somebody"})"};
  Complaints complaints;
  for (int round = 0; round < 150; ++round) {
    player.Progress().SetOldLevelIndex(random.Next(1, 60));
    const std::string& copy = copies[random.Next(std::size(copies))];
    const int way = random.Next(6);
    Network::Current().Local().Disturb("SyncUser", [&, copy, way](WebAnswer answer, const auto& reply) {
      if (way < 4) answer.Body = R"({"result":{"success":false,"userData":)" + copy + "}}";
      if (way == 5) answer.Body = "?";
      if (way == 3) return late.push_back([reply, answer] { reply(answer); });
      reply(answer);
      if (way == 2) reply(answer);
    });
    player.SyncWithServer(random.Next(3) == 0);
    play(random.Next(1, 40));
    if (!late.empty() && random.Next(3) == 0) std::exchange(late, {}).front()();
  }
  complaints.Take();
  Network::Current().Local().Disturb("SyncUser", {}, 0);
  for (const auto& reply : late) reply();
  play(400);
  EXPECT_FALSE(player.IsSyncing());
  EXPECT_FALSE(game.Services.ShowSpinner());
  EXPECT_EQ(popups.GetCurrentPopup(), nullptr);
  std::optional<UserDataBehaviour::SyncProgressResult> result;
  const auto isDone = [&] { return result == UserDataBehaviour::SyncProgressResult::Success; };
  for (int i = 0; i < 10 && !isDone(); ++i) {  // it may ask which game to keep
    player.SyncWithServer([&](auto heard) { result = heard; }, false, false);
    play(50);
  }
  EXPECT_TRUE(isDone());
  complaints.Take();
}

}  // namespace
