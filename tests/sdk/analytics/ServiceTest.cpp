/*
 * Runs the whole analytics service against a web served in the same process and checks what the
 * collector receives. A Run is one life of the program; the folder, the settings and the collector
 * belong to the fixture and outlast it, so a second Run finds what the first one stored. Tests
 * send events, usually flush them, and then call Taken, which runs frames until nothing more
 * arrives. Last decodes the newest event of a type from what was collected, so it has to come
 * after Taken.
 */
#include <gtest/gtest.h>

#include "base/Files.h"
#include "base/Log.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/analytics/AvroReader.h"
#include "sdk/analytics/EventValidator.h"
#include "sdk/analytics/records/AccountEvents.h"
#include "sdk/analytics/records/GameEvents.h"
#include "sdk/analytics/records/PurchaseEvents.h"
#include "sdk/analytics/records/SocialEvents.h"
#include "tests/kit/Complaints.h"
#include "tests/sdk/Nowhere.h"

using namespace Kelvora;
namespace event = kl::analytics::event;
using event::IdType;

namespace {

// Stands for all runs of a program on one device, and for the collector.
struct Analytics : testing::Test {
  Analytics() {
    LoggerManager::SetDefaultLogLevel(LogLevel::None);
    Web.Serve("collector.local", [this](const Quorvel::WebRequest& request, const auto&, const auto& reply) {
      // While away, nothing is recorded, so a box counts once, when it is accepted later.
      if (IsAway) return reply({.Status = 503});
      const auto box = Avro::Decode<event::MessageBox>(request.Body);
      // A box that can't be decoded is a failure unless the test damaged the files itself. The 400
      // then tells the sender to drop it.
      EXPECT_TRUE(box || IsDiskDamaged);
      if (!box) return reply({.Status = 400});
      Boxes.push_back(*box);
      for (const event::Message& message : box->messages) Events.push_back(message);
      reply({.Status = 200});
    });
  }
  ~Analytics() override {
    LoggerManager::SetDefaultLogLevel(LogLevel::Info);
    std::filesystem::remove_all(Folder);
  }

  struct Run {
    // Common is declared before Service, because Service is a reference to what Common creates.
    // The clock reads the fixture's Now on each call, so a test can move time during a run.
    explicit Run(Analytics& test)
        : Common(test.Facts, test.Web, test.Common),
          Service(
              Common.Init<AnalyticsService>(test.Settings, test.Callbacks, [&test] { return test.Now; })) {}
    CommonServices Common;
    AnalyticsService& Service;
  };

  // What the collector got since the last question, as "AppInit ItemAction".
  std::string Taken() {
    // A delivered box may be followed by another, so this goes on until three frames bring nothing
    // new. The position told is kept, so an event is named once over the whole test.
    while (true) {
      const std::size_t before = Boxes.size();
      for (int i = 0; i < 3; ++i) Web.Frame();
      if (Boxes.size() == before) break;
    }
    std::string names;
    for (; told < Events.size(); ++told) {
      const std::string subject = *Events[told].subject;  // "AnalyticsEvent.AppInit-value"
      // 15 is the length of "AnalyticsEvent." and 21 adds the 6 of "-value". For AppInit the
      // subject has 28 letters, which leaves 7 from position 15.
      names += (names.empty() ? "" : " ") + subject.substr(15, subject.size() - 21);
    }
    return names;
  }
  template <class T>
  T Last() const {
    // Searches from the newest message backwards. If none matches or decoding fails, the test
    // fails and gets a default record, so the checks after it still run.
    for (auto message = Events.rbegin(); message != Events.rend(); ++message) {
      if (message->avroSchemaId != T::SchemaId) continue;
      const auto decoded = Avro::Decode<T>(message->avroBytes.Content);
      EXPECT_TRUE(decoded) << T::SchemaName;
      return decoded.value_or(T());
    }
    ADD_FAILURE() << "no " << T::SchemaName;
    return T();
  }

  const std::filesystem::path Folder =
      std::filesystem::temp_directory_path() / fmt::format("analytics-{}", getpid());
  // A request that gets through to Nowhere fails the test.
  Quorvel::WebInProcess Web{std::make_unique<Nowhere>()};
  DeviceFacts Facts{.ApplicationVersion = "1.2", .DataFolder = Folder, .CacheFolder = Folder};
  // The order of these members matters: the common settings are made from Facts, and the analytics
  // settings further down from both.
  CommonSettings Common = [this] {
    CommonSettings settings = CommonSettings::Create("G", Facts);
    settings.AnalyticsGameName = "Garden";
    settings.AnalyticsMarket = AnalyticsMarket::Samsung;
    return settings;
  }();
  AnalyticsSettings Settings = [this] {
    AnalyticsSettings settings = AnalyticsSettings::Create(Facts, Common);
    settings.DeviceIdentity = "DEVICE";
    return settings;
  }();
  AnalyticsCallbacks Callbacks;
  std::int64_t Now = 1'000;
  bool IsAway = false, IsDiskDamaged = false;
  std::vector<event::MessageBox> Boxes;
  std::vector<event::Message> Events;
  std::size_t told = 0;
};

}  // namespace

TEST_F(Analytics, TellsWhenTheApplicationBeginsLeavesAndComesBack) {
  // Starting the service sends the first AppInit by itself, without a flush.
  Run run(*this);
  EXPECT_EQ(Taken(), "AppInit");
  EXPECT_EQ(Last<event::AppInit>().timeline, event::AppInitTimeline::LoadStart);
  const UUID first = run.Service.SessionUuid();
  run.Common.Main.Resume();
  run.Service.AppInitialized();
  // The second call adds nothing: the events expected below contain one ItemAction and one
  // AppInit.
  run.Service.AppInitialized();
  EXPECT_EQ(Taken(), "AppForegroundedAndInit ItemAction AppInit");
  EXPECT_EQ(Last<event::ItemAction>().action, event::Action::NoChange);
  EXPECT_FALSE(Last<event::ItemAction>().itemDeltas);
  // No balances were ever given, so the field is null instead of an empty list.
  EXPECT_FALSE(Last<event::ItemAction>().balances) << "unknown is not nothing";

  run.Common.Main.Pause();
  EXPECT_EQ(Taken(), "AppBackgrounded") << "at once, as the program may not get another frame";
  // A pause of exactly the timeout keeps the session; one millisecond more, as further down,
  // begins a new one.
  Now += Settings.SessionTimeout;
  run.Common.Main.Resume();
  EXPECT_EQ(run.Service.SessionUuid(), first);
  Now += 5'000;
  run.Common.Main.Pause();
  Taken();
  // The duration counts from the last return to the foreground. The time spent in the background
  // before it is left out.
  EXPECT_EQ(Last<event::AppBackgrounded>().sessionDurationMS, 5'000);
  Now += Settings.SessionTimeout + 1;
  run.Common.Main.Resume();
  EXPECT_NE(run.Service.SessionUuid(), first);
}

TEST_F(Analytics, EachEventCarriesItsHeaderAndWhatTheApplicationKnows) {
  Callbacks.PlayerState = [] { return event::PlayerState{.levelId = 7}; };
  // The player's id is taken from here, but "another" must not replace the device id that the
  // settings give.
  Callbacks.Identifiers = [] { return IdentifierMap{{IdType::PlayerId, "me"}, {IdType::Ruvex, "another"}}; };
  const UUID round = UUID::Create(), experiment = UUID::Create();
  {
    // The first run does nothing but store the experiment, which the second has to find again on
    // disk.
    Run run(*this);
    run.Service.SetOptimizationEvaluationUuid(experiment);
  }
  Run run(*this);
  run.Service.AppInitialized();
  // Send returns the id given to the event. The player's state is not set here and is filled in
  // from the callback.
  const UUID id = run.Service.Send(event::RoundStart{.roundUUID = round});
  run.Service.Flush();
  Taken();
  const auto start = Last<event::RoundStart>();
  EXPECT_EQ(start.eventUUID, id);
  EXPECT_EQ(start.roundUUID, round);
  EXPECT_EQ(start.playerState->levelId, 7);
  EXPECT_EQ(start.game.gameName, "Garden");
  EXPECT_EQ(start.game.market, event::Market::Samsung);  // another number than in the settings
  EXPECT_EQ(start.deviceId, (event::Identifier{IdType::Ruvex, "DEVICE"}));
  EXPECT_EQ(start.userId, (event::Identifier{IdType::PlayerId, "me"}));
  EXPECT_EQ(start.optimizationEvaluationUUID, experiment) << "it was stored by the run before";
  EXPECT_EQ(start.sessionUUID, run.Service.SessionUuid());
  EXPECT_EQ(start.appVersion, "1.2");

  // A restricted device id replaces the usual one, removes the player from the header, begins a
  // new session and has the box ask for a masked address.
  run.Service.Sessions().SetRestrictedDeviceId("child", {}, {});
  run.Service.Send(event::RoundStart());
  run.Service.Flush();
  Taken();
  EXPECT_EQ(Last<event::RoundStart>().deviceId,
            (event::Identifier{IdType::CoppaRestrictedDeviceId, "child"}));
  EXPECT_FALSE(Last<event::RoundStart>().userId);
  EXPECT_NE(Last<event::RoundStart>().sessionUUID, start.sessionUUID);
  EXPECT_EQ(Boxes.back().maskIpAddress, true);
}

TEST_F(Analytics, OfAChildNeitherTheAddressNorTheAdvertisingIdIsTold) {
  // The list is static and shared with the other tests, so it is exchanged here and put back at
  // the end. The checks between are EXPECT, which doesn't leave the function; an ASSERT would skip
  // the last line.
  const auto before = std::exchange(AnalyticsIdentifiers::AgeRestrictedIds, {IdType::AppleIdfa});
  Run run(*this);
  run.Service.Identifiers().SetIdentifier(IdType::AppleIdfa, "ad");
  EXPECT_TRUE(run.Service.Identifiers().AdvertisingId());
  // Setting the age sends AgeGateResult and makes the advertising id unavailable, because its type
  // is on the restricted list.
  run.Service.Sessions().SetAgeState(event::AgeClass::Child, {});
  run.Service.Flush();
  EXPECT_EQ(Taken(), "AppInit AgeGateResult");
  EXPECT_EQ(Last<event::AgeGateResult>().reportedAgeClass, event::AgeClass::Child);
  EXPECT_EQ(Boxes.back().maskIpAddress, true);
  EXPECT_FALSE(run.Service.Identifiers().AdvertisingId());
  AnalyticsIdentifiers::AgeRestrictedIds = before;
}

TEST_F(Analytics, AnAcceptedGiftNamesThePlayerUnlessItsSenderIsKnown) {
  Callbacks.Identifiers = [] { return IdentifierMap{{IdType::PlayerId, "me"}}; };
  Run run(*this);
  run.Service.AppInitialized();
  event::ClubGiftRequestLifecycle accepted;
  // The first gift has no user and gets the player's id on sending. The second names its sender
  // and must keep it.
  accepted.acceptedGifts->emplace_back();
  accepted.acceptedGifts->emplace_back().userId = event::Identifier{IdType::FacebookId, "friend"};
  run.Service.Send(accepted);
  run.Service.Flush();
  Taken();
  const auto got = Last<event::ClubGiftRequestLifecycle>();
  ASSERT_EQ(got.acceptedGifts->size(), 2u);
  EXPECT_EQ(got.acceptedGifts->front().userId, (event::Identifier{IdType::PlayerId, "me"}));
  EXPECT_EQ(got.acceptedGifts->back().userId, (event::Identifier{IdType::FacebookId, "friend"}));
}

TEST_F(Analytics, ARoundEndsWithTheGoodsItBeganWith) {
  Run run(*this);
  run.Service.Send(event::RoundEnd());  // no goods are known yet, so this one can't be told
  // The id of an ItemAction also names the goods known from then on. RoundStart remembers this
  // one, so RoundEnd still refers to it after a second ItemAction, while GameProgress takes the
  // newest.
  const UUID before = run.Service.Send(event::ItemAction());
  run.Service.Send(event::RoundStart());
  const UUID after = run.Service.Send(event::ItemAction());
  run.Service.Send(event::RoundEnd());
  run.Service.Send(event::GameProgress());
  run.Service.Flush();
  EXPECT_EQ(Taken(), "AppInit ItemAction RoundStart ItemAction RoundEnd GameProgress");
  EXPECT_EQ(Last<event::RoundEnd>().preBalanceUUID, before);
  EXPECT_EQ(Last<event::GameProgress>().preBalanceUUID, after);
}

TEST_F(Analytics, NothingIsLostWhileTheCollectorIsAwayOrWhenTheProgramEnds) {
  IsAway = true;
  std::set<std::string> sent;
  {
    Run run(*this);
    // The observer is added after the service has started, so it misses the first AppInit.
    const auto all =
        run.Service.AddEventObserver([&](const SentEvent& told) { sent.insert(told.EventUuid.ToString()); });
    for (int i = 0; i < 30; ++i) {
      run.Service.Send(event::RoundStart());
      // Ten of the thirty turns flush, and the last two events are in no box until the pause below
      // closes one.
      if (i % 3 == 0) run.Service.Flush();
      Taken();
    }
    run.Common.Main.Pause();  // the end of a program begins as a pause
  }
  IsAway = false;
  Run run(*this);
  run.Service.Flush();
  Taken();
  std::set<std::string> got;
  // The event's own id comes first in its encoding, so the first 16 bytes are enough, whatever the
  // type.
  for (const event::Message& message : Events)
    got.insert(Avro::Decode<UUID>(message.avroBytes.Content.substr(0, 16))->ToString());
  // Thirty rounds and the AppBackgrounded of the pause.
  EXPECT_EQ(sent.size(), 31u);
  // The collector also got events that the observer did not see, so sent has to be contained in
  // got, not equal to it. Both are sets and thus sorted, as includes requires.
  EXPECT_TRUE(std::ranges::includes(got, sent));
}

TEST_F(Analytics, ADamagedFileCostsItsOwnBox) {
  const auto boxes = [this] {
    return std::filesystem::directory_iterator(Common.ApplicationDataPath / "Kelvora.AnalyticsSdk/boxes");
  };
  // Once the file is cut in half, once it keeps its size but is filled with ff.
  for (const bool isCut : {true, false}) {
    IsAway = true;
    {
      Run run(*this);
      for (int i = 0; i < 3; ++i) {
        run.Service.Send(event::RoundStart());
        run.Service.Flush();
      }
      Taken();
    }  // four boxes, with the one of the start
    // The first file of a folder can be any of the four, so its content tells whether a round or
    // the AppInit is about to be lost.
    const std::filesystem::path damaged = boxes()->path();
    const auto content = Quorvel::Files::Read(damaged).value();
    const bool isRound = content.contains("RoundStart");
    const std::string half = content.substr(0, content.size() / 2), rubbish(content.size(), '\xff');
    ASSERT_TRUE(Quorvel::Files::Write(damaged, isCut ? half : rubbish));
    IsAway = false;
    IsDiskDamaged = true;
    Run run(*this);
    run.Service.Flush();
    const std::string taken = Taken();
    std::size_t rounds = 0;
    for (std::size_t at = 0; (at = taken.find("RoundStart", at)) != std::string::npos; ++at) ++rounds;
    // One of three rounds is missing if its box was damaged; all three arrive if it was the
    // AppInit.
    EXPECT_EQ(rounds, isRound ? 2u : 3u) << taken;
    // The damaged file has to go too, or it would be tried again in the next run.
    EXPECT_TRUE(std::filesystem::is_empty(Common.ApplicationDataPath / "Kelvora.AnalyticsSdk/boxes"));
  }
}

TEST_F(Analytics, TroubleOnTheWayIsToldOnceBehindTheNextEvent) {
  // An event of more than 1,000 bytes exceeds this limit. It is sent nevertheless, and one
  // AnalyticsClientError follows it.
  Settings.MaxBytesPerMessageBox.UnsignedBytes = 600;
  Run run(*this);
  run.Service.Send(event::GameCustom{.eventName = std::string(1'000, 'x')});
  run.Service.Flush();
  EXPECT_EQ(Taken(), "AppInit GameCustom AnalyticsClientError");
  run.Service.Send(event::RoundStart());
  run.Service.Flush();
  // The error was told with the last flush and is not repeated.
  EXPECT_EQ(Taken(), "RoundStart");
}

TEST_F(Analytics, ProvidersNameThePlayerUntilTheProgramSaysOtherwise) {
  Run run(*this);
  auto& ids = run.Service.Identifiers();
  // This provider answers late and the next one throws. Neither may keep the service from working,
  // and until an answer comes there is no player.
  const Promise<IdentifierMap> late(run.Common.Main);
  const auto first = ids.AddIdentifierProvider([&] { return late.GetFuture(); });
  const auto broken =
      ids.AddIdentifierProvider([]() -> Future<IdentifierMap> { throw std::runtime_error("no"); });
  EXPECT_FALSE(ids.UserId());
  late.Set(IdentifierMap{{IdType::PlayerId, "provided"}, {IdType::AppleIdfa, "ad"}});
  EXPECT_EQ(ids.UserId()->value, "provided");
  // An id set by the program goes before one from a provider. Setting nullopt, as below, removes
  // it and lets the provider's id show again.
  ids.SetIdentifier(IdType::PlayerId, "set");
  EXPECT_EQ(ids.UserId()->value, "set");
  EXPECT_EQ(ids.AdvertisingId()->value, "ad");
  ids.SetIdentifier(IdType::PlayerId, std::nullopt);
  EXPECT_EQ(ids.UserId()->value, "provided");

  const Promise<IdentifierMap> later(run.Common.Main);
  // While the new provider has not answered, the known ids stay in force. Once it does, its player
  // id goes before that of the earlier provider.
  auto slow = ids.AddIdentifierProvider([&] { return later.GetFuture(); });
  EXPECT_EQ(ids.UserId()->value, "provided");
  const auto quick = ids.AddIdentifierProvider(
      [&] { return CompletedFuture(run.Common.Main, IdentifierMap{{IdType::KelvoraId, "quick"}}); });
  later.Set(IdentifierMap{{IdType::PlayerId, "later"}});
  EXPECT_EQ(ids.UserId()->value, "later");
  // Three of the four come from the providers: PlayerId, AppleIdfa and KelvoraId.
  EXPECT_EQ(ids.Identifiers().size(), 4u) << "also of the one that came while the others were asked";
  // Letting go of the handle removes the provider together with its ids.
  slow.reset();
  EXPECT_EQ(ids.UserId()->value, "provided") << "who is gone names nobody";
}

TEST_F(Analytics, ADamagedStoredIdentifierIsIgnored) {
  // A string that holds no usable id, broken JSON, a number and null. Each is stored before the
  // run starts and must leave it without an id instead of stopping it.
  for (const char* damage : {"\"YWJj\"", "{", "12", "null"}) {
    StorageDictionary(Common.ApplicationDataPath / "LocalDictionary",
                      "Kelvora.AnalyticsSdk.AnalyticsIdentifiers")
        .Set("OptimizerUuid", damage);
    Run run(*this);
    EXPECT_FALSE(run.Service.Identifiers().OptimizationEvaluationUuid()) << damage;
  }
}

TEST_F(Analytics, TheValidatorReportsItsFindingsAndOneFailure) {
  Quorvel::Complaints heard;
  Web.Serve(
      "analytics-sdk.local", [](const Quorvel::WebRequest& request, const auto& address, const auto& reply) {
        EXPECT_EQ(address.Path, "/event/validate");
        EXPECT_EQ(request.Headers.at("Content-Type"), "x-kelvora-avro/1247");
        reply({.Status = 200, .Body = R"({"total":1,"results":[{"severity":"Warn","message":"no round"}]})"});
      });
  Run run(*this);
  // Declared after run, so it is destroyed before the service it refers to.
  const EventValidator validator(run.Service, Web, Settings.SdkEndpointUri);
  run.Service.Send(event::RoundStart());
  // The frames run in here carry the validator's request and its answer, after which the finding
  // is in the log.
  Taken();
  LoggerManager::RemoveCategory(AnalyticsPrefs::ValidationLogCategory);
  ASSERT_EQ(heard.Lines.size(), 1u);
  // The line holds the severity, the event's name without its prefix, and then the finding as
  // JSON.
  EXPECT_TRUE(heard.Lines[0].contains("Event Validation Warn: RoundStart\n{\"severity\":\"Warn\""));
  heard.TakeAll();
}

TEST(GeoDistance, ComparesPlacesWithoutNamingThem) {
  EXPECT_EQ(PseudoRandom(0).Next(), 1013904223u);
  const AnalyticsGeoDistanceEmbedder embedder("seed");
  // A point taken from set 3 lies at distance 0 from that set, so number 3 of its embedding has to
  // be 0.
  const Coordinate point = embedder.ReferenceSets()[3][1];
  EXPECT_EQ(embedder.Embed(point).size(), 10u);
  EXPECT_NEAR(embedder.Embed(point)[3], 0, 1e-6);
  // Two opposite points on the equator are half a circumference apart, pi times the radius of
  // 6371.009 km, or about 20,015 km.
  EXPECT_NEAR(AnalyticsGeoDistanceEmbedder::Distance({0, 0}, {0, 180}), std::numbers::pi * 6371.009, 1e-6);
  // Two embedders with the same seed agree, so their results can be compared. The digest shows
  // when the seeds differ.
  EXPECT_EQ(embedder.Embed({50, 8}), AnalyticsGeoDistanceEmbedder("seed").Embed({50, 8}));
  EXPECT_NE(embedder.EmbedderDigest(), AnalyticsGeoDistanceEmbedder("other").EmbedderDigest());
}
