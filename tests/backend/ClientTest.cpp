/*
 * Calls server functions through the client and checks what the caller hears, what analytics notes
 * and what is logged. Calls go to the local backend inside the process, where Disturb replaces the
 * next answers of one function, unless CallServersAt names another host. Answers are delivered
 * while frames are stepped, so a test calls, steps and then takes what its Ear has collected.
 * Tests that begin with another function than GetConfiguration first set
 * HasFinishedGetConfiguration, as the client refuses such calls until then.
 */
#include <gtest/gtest.h>

#include "backend/AWSCognitoLambda.h"
#include "backend/CredentialsObject.h"
#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "backend/records/ClubRecords.h"
#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Gzip.h"
#include "base/Records.h"
#include "core/AppVersion.h"
#include "core/Logger.h"
#include "core/services/LambdaAnalytics.h"
#include "engine/platform/Device.h"
#include "player/Profiles.h"
#include "player/UserDataBehaviour.h"
#include "presentation/texts/LocalizationManager.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/HttpServer.h"
#include "tests/kit/StoppedClock.h"

using namespace Quorvel;

namespace {

// Notes events as short texts in the order of their arrival, so a test can compare a whole course
// of calls at once. The getters give fixed values, which the client puts into its requests.
struct Analytics : ILambdaAnalytics {
  std::vector<std::string> Events;
  std::set<LogCode> Logged;
  void FireLambdaStarted(const LambdaEvent&) override { Events.push_back("started"); }
  void FireLambdaSkipped(const LambdaEvent& event) override { Events.push_back("skipped: " + *event.Error); }
  void FireLambdaEnded(const LambdaEvent& event) override {
    Events.push_back(*event.Success ? "ended" : "failed");
  }
  void FireLambdaLog(const LambdaLogEvent& event) override {
    Events.push_back(event.Type + " " + event.Message);
  }
  // True only the first time a code is asked about, since insert reports whether the code was new.
  bool LogTimeFor(LogCode code) override { return Logged.insert(code).second; }
  std::optional<std::string> AdvertisingId() const override { return {}; }
  std::optional<bool> LimitedAdTracking() const override { return {}; }
  std::optional<Json> AttributionData() const override { return Json("spring campaign"); }
  Json RemoteConfiguration() const override { return *Json::Parse(R"({"group":"b"})"); }
  // Declared last, so it is built after the lists above and goes before them; whoever calls in
  // through the service finds them alive.
  Service<ILambdaAnalytics> Provided{*this};
};

// What a caller hears of one call.
struct Ear {
  std::vector<std::string> Heard;
  // The handlers keep a pointer to this Ear, so it has to outlive the calls they are given to.
  JsonHandlers Handlers() {
    return {.OnResult = [this](const Json& result) { Heard.push_back("result " + result.Write()); },
            .OnError =
                [this](const Json& error) {
                  // An error without a usable identifier is heard as -1.
                  Heard.push_back(fmt::format("error {}", error["identifier"].Int(-1)));
                },
            .OnException =
                [this](const CloudFrontException& exception) {
                  Heard.push_back(fmt::format("exception {}", exception.ResponseCode));
                }};
  }
  // Joins all that was heard since the last call and empties the list. Silence gives an empty
  // text, and an answer that came twice shows as two entries, so comparing with a single one also
  // proves that there was no second.
  std::string Take() {
    std::string all;
    for (const std::string& line : std::exchange(Heard, {})) all += (all.empty() ? "" : ", ") + line;
    return all;
  }
};

struct ClientTest : testing::Test {
  // Fails the test when something logged as wrong is left in it, so tests that provoke complaints
  // take them out. Being the first member it is destroyed last and still hears what the others log
  // on their way out.
  Complaints Complaints_;
  ClientTest() { Logger::Start(); }
  Engine World{{.Assets = "assets"}};
  Analytics Events;
  CredentialsObject& Credentials = World.CreateObject("credentials").Add<CredentialsObject>();
  AWSCognitoLambda& Client = World.CreateObject("lambda").Add<AWSCognitoLambda>();
  Ear Caller;

  // Only the host changes; the other credentials, such as the key sent in the headers, stay as
  // they were.
  void CallServersAt(const std::string& host) {
    JsonCredentials credentials = Credentials.Data();
    credentials.CloudfrontApiUrl = host;
    Credentials.SetData(credentials);
  }
  void Frames(int count, double frame = 1.0 / 60) {
    for (int i = 0; i < count; ++i) World.Step(frame);
  }
  // For servers that answer in their own time.
  std::string Wait() {
    // Gives up after 60 seconds of real time and then returns an empty text. Each frame counts a
    // millisecond and is followed by a sleep of at least as long, so the client's own time limits
    // do not run ahead of the real server.
    for (const auto end = Clock::Steady() + 60'000; Caller.Heard.empty() && Clock::Steady() < end;) {
      Frames(1, 0.001);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    Frames(3, 0.001);  // a second answer would come now
    return Caller.Take();
  }
};

}  // namespace

TEST_F(ClientTest, RefusesAllButTheConfigurationUntilThatIsThere) {
  // Refused on the spot: the error is there before a single frame has been stepped.
  Client.GetInboxAsync({}, Caller.Handlers());
  EXPECT_EQ(Caller.Take(), "error 1");
  Network::Current().Local().Disturb("GetConfiguration", [](WebAnswer answer, const auto& reply) {
    answer.Body = R"({"handledError":{"identifier":203}})";
    reply(answer);
  });
  Client.GetConfigurationAsync(false, Caller.Handlers());
  Frames(2);
  EXPECT_EQ(Caller.Take(), "error 203");
  EXPECT_NE(Complaints_.Take(), "");
  EXPECT_FALSE(Client.HasFinishedGetConfiguration);

  Network::Current().Local().Disturb("GetConfiguration", [](WebAnswer answer, const auto& reply) {
    // Unlike the handled error above, an answer that holds just an errorMessage counts as finished
    // for this function, with an empty result. The same body is an error for SyncUser further
    // below.
    answer.Body = R"({"errorMessage":"it broke off"})";
    reply(answer);
  });
  Client.GetConfigurationAsync(false, Caller.Handlers());
  Frames(2);
  EXPECT_EQ(Caller.Take(), "result \"\"");
  // Sets the flag back, so the good answer that follows has to raise it again before the inbox may
  // be asked for.
  EXPECT_TRUE(std::exchange(Client.HasFinishedGetConfiguration, false)) << "other functions work";

  Client.GetConfigurationAsync(false, Caller.Handlers());
  Frames(2);
  EXPECT_TRUE(Caller.Take().starts_with("result {\"adsConfiguration\""));
  Client.GetInboxAsync({}, Caller.Handlers());
  Frames(2);
  EXPECT_EQ(Caller.Take(), "result []");
  // One refusal and four calls that were sent, each with a start and an end: the handled error
  // failed, while the broken answer, the good one and the inbox ended well.
  EXPECT_EQ(Events.Events, (std::vector<std::string>{
                               "skipped: GetConfiguration must be called as the first lambda.", "started",
                               "failed", "started", "ended", "started", "ended", "started", "ended"}));
}

TEST_F(ClientTest, JoinsIgnoresOrRepeatsACallThatIsStillRunning) {
  Client.HasFinishedGetConfiguration = true;
  std::vector<WebInProcess::Reply> kept;
  // Keeps the replies instead of giving them, so the calls stay running until the test answers.
  // The 9 leaves room for more requests than the two that should arrive.
  Network::Current().Local().Disturb(
      "GetInbox", [&](const auto&, const auto& reply) { kept.push_back(reply); }, 9);
  const auto call = [&](LambdaInvocationType type) {
    return Client.RunLambdaFunction("GetInbox", Json::MakeObject(), type, 10, Caller.Handlers());
  };
  const auto first = call(LambdaInvocationType::RunInParallel);
  // Of four calls the second joins the first and the third is turned away with a null request and
  // error 4. Only the first and the fourth reach the server, hence two kept replies. The first
  // reply is heard twice, once for each caller that shares it, and the second once.
  EXPECT_EQ(call(LambdaInvocationType::SubscribeToPending), first);
  EXPECT_EQ(call(LambdaInvocationType::IgnoreNewWhenRunning), nullptr);
  EXPECT_EQ(Caller.Take(), "error 4");
  EXPECT_NE(call(LambdaInvocationType::RunInParallel), first);
  Frames(2);
  ASSERT_EQ(kept.size(), 2u);
  kept[0]({.Status = 200, .Body = R"({"handledError":null,"result":5})"});
  Frames(1);
  EXPECT_EQ(Caller.Take(), "result 5, result 5");
  kept[1]({.Status = 200, .Body = R"({})"});
  Frames(1);
  EXPECT_EQ(Caller.Take(), "result \"\"");
}

TEST_F(ClientTest, EveryCallerGetsOneAnswerWhateverTheServerDoes) {
  const auto wrapped = [](const std::string& text) {
    // The packed form in which an answer may come: a JSON object whose gzip member holds the
    // compressed text in Base64.
    return R"({"gzip":")" + Base64::Encode(Gzip::Compress(text)) + "\"}";
  };
  const std::string bomb = wrapped(std::string(33 << 20, ' '));
  std::string members = "{}";  // each is a large record in the game
  // Each round doubles the list, so 18 rounds make 262,144 empty records in less than 800,000
  // characters. Small as the text is, the answer must be refused.
  for (int i = 0; i < 18; ++i) members += "," + members;
  struct Case {
    HttpServer::Reply Reply;
    std::string Heard;
  };
  // Three kinds of outcome: a result; an error when an answer came but can't be used or reports a
  // failure; an exception with the HTTP status when the transfer failed, or 0 where no status was
  // read. An unhandledError wins over a handledError beside it, so the 7 is not heard.
  const std::vector<Case> cases = {
      {{.Headers = {{"date", "Tue, 01 Mar 2022 10:00:00 GMT"}}, .Body = wrapped(R"({"result":"ä"})")},
       "result \"ä\""},
      {{.Body = R"({"result":1})", .DelayMilliseconds = 300}, "result 1"},
      {{.Body = R"({"unhandledError":{"message":"m"},"handledError":{"identifier":7}})"}, "error -1"},
      {{.Body = R"({"handledError":[1]})"}, "error -1"},
      {{.Body = R"({"errorMessage":"no handler"})"}, "error -1"},
      {{.Body = "{}"}, "result \"\""},
      {{.Body = "garbage"}, "error -1"},
      {{.Body = R"({"gzip":"no base64!"})"}, "error -1"},
      {{.Body = R"({"gzip":")" + Base64::Encode("no gzip") + "\"}"}, "error -1"},
      {{.Body = bomb}, "error -1"},
      {{.Body = wrapped(R"({"result":{"clubMembers":[)" + members + "]}}")}, "error -1"},
      {{.Body = R"({"result":1})", .CutAfter = 5}, "exception 0"},
      {{.Raw = "garbage\r\n"}, "exception 0"},
      {{.Status = 503, .Body = "later"}, "exception 503"},
      {{.Status = 302, .Headers = {{"Location", "https://example.com/"}}}, "exception 302"},
  };
  // Atomic, because the server's handler reads it while the test moves it on. It advances only
  // after Wait has returned, so each request meets the reply of its own case.
  std::atomic<int> step = 0;
  HttpServer server([&](const auto&) { return cases[static_cast<std::size_t>(step)].Reply; });
  CallServersAt("http://" + server.Host());
  Client.HasFinishedGetConfiguration = true;
  for (; step < std::ssize(cases); ++step) {
    const Case& now = cases[static_cast<std::size_t>(step)];
    Client.RunLambdaFunction("SyncUser", Json::MakeObject(), {}, 10, Caller.Handlers());
    EXPECT_EQ(Wait(), now.Heard) << now.Reply.Body.substr(0, 100) << now.Reply.Raw;
    Complaints_.Take();  // a lost network is logged once only
  }
  // Ticks are tenths of a microsecond counted from the year 1. The date in the first case is
  // 1,646,128,800 seconds after 1970, and 62,135,596,800 more lie between the year 1 and 1970,
  // which adds up to this number.
  EXPECT_EQ(ToTicks(CloudFrontRequest::LastRequestDate) / 10'000'000, 63'781'725'600);  // in lower case, too
}

TEST_F(ClientTest, EachCallSaysWhoAsksWhenAndWithWhichVersion) {
  // With the clock stopped, the timestamp in the request can be compared exactly.
  const StoppedClock clock(1'700'000'000'000);
  HttpServer server([](const auto&) { return HttpServer::Reply{.Body = R"({"result":1})"}; });
  CallServersAt("http://" + server.Host());
  Client.HasFinishedGetConfiguration = true;
  Client.RunLambdaFunction("SyncUser", Json::MakeObject(), {}, 10, Caller.Handlers());
  EXPECT_EQ(Wait(), "result 1");
  const HttpServer::Request sent = server.Requests().at(0);
  EXPECT_EQ(sent.Method + sent.Path, "POST/SyncUser");
  EXPECT_EQ(sent.Headers.at("x-api-key"), "local-key");
  // 36 characters are the usual text form of a GUID: 32 hexadecimal digits and 4 hyphens.
  EXPECT_EQ(sent.Headers.at("cognito-identity-id").size(), 36u);
  const auto body = Json::Parse(sent.Body);
  // Requests are packed like answers: Base64 around gzip around the JSON of the parameters.
  const auto parameters = Json::Parse(Gzip::Decompress(*Base64::Decode((*body)["gzip"].Text())).value());
  // Analytics gave no value for this, and the server still gets the text False, not a JSON
  // boolean. The advertising id, unknown as well, must be present and null; Find tells that apart
  // from a member that was left out.
  EXPECT_EQ((*parameters)["limitedAdTracking"].Text(), "False");
  const Json* advertisingId = parameters->Find("adid");
  EXPECT_TRUE(advertisingId && advertisingId->IsNull());
  EXPECT_EQ((*parameters)["clientVersion"].Text(), AppVersion());
  EXPECT_EQ((*parameters)["requestTimestamp"].Int(), clock.Now);
  EXPECT_EQ((*parameters)["guid"].Text().size(), 36u);
  EXPECT_EQ((*parameters)["dataVersion"].Int(), UserDataBehaviour::DataVersion);
  EXPECT_EQ((*parameters)["progressLevelNumber"].Int(), 1);
  EXPECT_EQ((*parameters)["gameLanguage"].Text(), World.System<LocalizationManager>().CurrentLanguage());
  EXPECT_EQ((*parameters)["adjustAttribution"].Text(), "spring campaign");
  EXPECT_EQ((*parameters)["firebaseRemoteConfig"]["group"].Text(), "b");
}

TEST_F(ClientTest, AsksQuestionsAloneAgainWhenAKeptConnectionBreaks) {
  std::atomic<int> arrived;
  HttpServer server(
      [&](const auto&) { return HttpServer::Reply{.Body = R"({"result":1})", .HangsUp = ++arrived == 2}; });
  CallServersAt("http://" + server.Host());
  Client.HasFinishedGetConfiguration = true;
  // The last number tells how often the function must arrive. A question is sent again and
  // succeeds, making 3 arrivals with SyncUser; the redemption stays at 2 and reports the break,
  // since the server may already have acted on it.
  for (const auto& [path, heard, times] : {std::tuple{"GetInbox", "result 1", 2},
                                           {"ClubsApiGetPrivateClubProfile", "result 1", 2},
                                           {"RedeemGiftCodes", "exception 0", 1}}) {
    arrived = 0;
    for (const auto& [asked, answer] : {std::pair{"SyncUser", "result 1"}, {path, heard}}) {
      Client.RunLambdaFunction(asked, Json::MakeObject(), {}, 10, Caller.Handlers());
      EXPECT_EQ(Wait(), answer) << asked;
    }
    EXPECT_EQ(arrived, 1 + times) << path;
  }
  Complaints_.Take();
}

TEST_F(ClientTest, StopsWaitingForASilentServerByTheTimeOfItsFrames) {
  Client.HasFinishedGetConfiguration = true;
  Network::Current().Local().Disturb("SyncUser", [](const auto&, const auto&) {});
  World.SetTimeScale(8);  // somebody skips animations
  const auto request = Client.RunLambdaFunction("SyncUser", Json::MakeObject(), {}, 10, Caller.Handlers());
  // The hour must hardly count: 19.6 seconds of further frames leave the request open, and 19.9
  // end it. The time scale must not count either, as 8 times 19.6 would be 156.8 seconds and long
  // past the limit.
  World.Step(3600);  // the device slept
  Frames(196, 0.1);
  EXPECT_FALSE(request->Completed());
  Frames(3, 0.1);
  EXPECT_TRUE(request->Completed());
  // No server sent this status; the client reports its own timeout as 408.
  EXPECT_EQ(Caller.Take(), "exception 408");
  EXPECT_FALSE(Client.HasLambdaConnectivity);
  Complaints_.Take();
}

// What an answer would change is gone by then. They come, or fail to come, in the same frame.
TEST_F(ClientTest, NobodyHearsOfAnswersAfterOneOfThemHasEndedTheGame) {
  for (const bool isSilent : {false, true}) {
    // An engine of its own for each round, because the first answer quits it.
    Engine world{{.Assets = "assets"}};
    // Silences both requests, so in this round they fail by running out of time.
    if (isSilent) Network::Current().Local().Disturb("levels", [](const auto&, const auto&) {}, 2);
    int heard = 0;
    const auto end = [&](const auto&) {
      ++heard;
      world.Quit();
    };
    for (int i = 0; i < 2; ++i) {
      const auto request = std::make_shared<CloudFrontRequest>("local", "levels", "");
      request->HeadersSucceeded.SubscribeForever(end);
      request->Failed.SubscribeForever(end);
      request->Send();
    }
    // These 30 seconds are enough for the silent pair to give up. Both requests are due by then,
    // but the first to report has quit the engine, so the second must not call its handler.
    for (int frame = 0; frame < 300; ++frame) world.Step(0.1);
    EXPECT_EQ(heard, 1) << isSilent;
  }
}

TEST_F(ClientTest, CutsWhatItLogsOfAnAnswer) {
  Client.HasFinishedGetConfiguration = true;
  // The backend's handler refers to answer without copying it, so the reply has to come within the
  // two frames stepped here, before hear returns.
  const auto hear = [&](const WebAnswer& answer) {
    Network::Current().Local().Disturb("SyncUser", [&](const auto&, const auto& reply) { reply(answer); });
    Client.RunLambdaFunction("SyncUser", Json::MakeObject(), {}, 10, Caller.Handlers());
    Frames(2);
    return Caller.Take();
  };
  EXPECT_EQ(hear({.Status = 500, .Body = std::string(1 << 20, 'x')}), "exception 500");
  EXPECT_EQ(
      hear({.Status = 200, .Body = R"({"handledError":{"message":")" + std::string(1 << 20, 'x') + "\"}}"}),
      "error -1");
  // Both answers carried 1,048,576 letters, yet all that was logged about the two stays below
  // 10,000 characters.
  EXPECT_LT(Complaints_.Take().size(), 10'000u);
  std::string lines = R"({"logLevel":"error","log":"x"})";
  // Twelve doublings give 4,096 log lines in a single answer, of which fewer than 200 may show up
  // among the complaints.
  for (int i = 0; i < 12; ++i) lines += "," + lines;
  EXPECT_EQ(hear({.Status = 200, .Body = R"({"result":1,"backendLogs":[)" + lines + "]}"}), "result 1");
  EXPECT_LT(Complaints_.Lines.size(), 200u);
  Complaints_.Take();
  // A timeout reported by the connection has no status and is heard as 0; the kind of failure can
  // be told only from the log.
  EXPECT_EQ(hear({.Error = "too slow", .TimedOut = true}), "exception 0");
  EXPECT_TRUE(Complaints_.Take().contains("LambdaTimeOutError"));
}

TEST_F(ClientTest, OneHandlerThatThrowsLeavesTheOthersTheirAnswer) {
  Client.HasFinishedGetConfiguration = true;
  const auto join = LambdaInvocationType::SubscribeToPending;
  // The handler that throws is registered first and the other joins the same request, so the
  // exception comes before the second caller's turn. The call still counts as ended, and the
  // exception is logged.
  Client.RunLambdaFunction("GetInbox", {}, join, 10,
                           {.OnResult = [](const Json&) { throw std::runtime_error("x"); }});
  Client.RunLambdaFunction("GetInbox", {}, join, 10, Caller.Handlers());
  Frames(2);
  EXPECT_EQ(Caller.Take(), "result []");
  EXPECT_EQ(Events.Events.back(), "ended");
  EXPECT_NE(Complaints_.Take(), "");
}

TEST_F(ClientTest, RefusesOfflineAndKeepsTrackOfClubsUnderMaintenance) {
  Client.HasFinishedGetConfiguration = true;
  Client.ClubsMaintenance = true;
  Client.GetPrivateClubProfile({});
  Frames(3);
  EXPECT_FALSE(Client.ClubsMaintenance) << "a good answer ends it";
  CallServersAt("game.example.com");
  World.System<Device>().Connect({.Reach = [] { return Reachability::None; }});
  // Without a reachable network the call is refused at once: there is no request, and the error is
  // heard before any frame.
  EXPECT_EQ(Client.GetInboxAsync({}, Caller.Handlers()), nullptr);
  EXPECT_EQ(Caller.Take(), "error 2");

  // Hands errors straight to the client's handler, so no server is needed for the cases below.
  const auto hear = [&](const char* error) { Client.OnClubsApiError(*Json::Parse(error), {}); };
  for (const char* error : {R"({"identifier":938})", R"({"identifier":939,"data":{"maintenanceUntil":5}})"}) {
    Client.ClubsMaintenance = false;
    hear(error);
    EXPECT_TRUE(Client.ClubsMaintenance) << error;
  }
  EXPECT_EQ(Client.ClubsMaintenanceUntil, 5);
  // An error without a time keeps the one already known. When the time comes as text instead of a
  // number, it is forgotten, but the maintenance goes on; only an error of another kind ends it.
  hear(R"({"identifier":938})");
  EXPECT_EQ(Client.ClubsMaintenanceUntil, 5);
  hear(R"({"identifier":939,"data":{"maintenanceUntil":"5"}})");
  EXPECT_EQ(Client.ClubsMaintenanceUntil, std::nullopt);
  EXPECT_TRUE(Client.ClubsMaintenance);
  hear(R"({"identifier":2})");
  EXPECT_FALSE(Client.ClubsMaintenance);
}

TEST_F(ClientTest, GivesTheProfilesOfFriends) {
  Client.HasFinishedGetConfiguration = true;
  std::vector<std::string> names;
  const auto ask = [&] {
    Client.GetFriendsProgressAsync("token",
                                   {.OnResult = [&](const std::vector<FacebookUserProfile>& friends) {
                                     for (const auto& one : friends) names.push_back(one.GetFacebookName());
                                     // The dot closes each answer, so an empty list of friends can
                                     // be told from no answer at all.
                                     names.push_back(".");
                                   }});
  };
  ask();
  Frames(2);
  EXPECT_EQ(std::exchange(names, {}), std::vector<std::string>{"."});
  // A newer server knows more leagues and tells more.
  Network::Current().Local().Disturb("GetFriendsProgress", [](WebAnswer answer, const auto& reply) {
    // Unknown leagues and members are passed over and the null entry is dropped. Bo has no
    // facebook part, so his plain name is used instead.
    answer.Body = R"({"result":[{"userId":"u","levelIndex":7,"sharedLeagues":{"UserHeroes":3},"mood":1,
                                 "facebook":{"id":"1","name":"Ada"}}, null, {"name":"Bo"}]})";
    reply(answer);
  });
  ask();
  ask();  // joins the first
  Frames(2);
  // Both callers get the whole list, though the second only joined the request of the first.
  EXPECT_EQ(names, (std::vector<std::string>{"Ada", "Bo", ".", "Ada", "Bo", "."}));
}

TEST_F(ClientTest, CleansWhatOtherPlayersWroteAlsoTheNamesOfTheirClubs) {
  Client.HasFinishedGetConfiguration = true;
  // A line break, and a sign that turns the rest of the line around.
  Network::Current().Local().Disturb("GetFriendsProgress", [](WebAnswer answer, const auto& reply) {
    answer.Body = R"({"result":[{"name":"A%0Ada","facebook":{"id":"1","name":"A\nda"},
                                 "clubProfile":{"clubData":{"clubName":"The\n\u202eOwls"}}}]})";
    reply(answer);
  });
  std::vector<FacebookUserProfile> read;
  Client.GetFriendsProgressAsync("token", {.OnResult = [&](const auto& answer) { read = answer; }});
  Frames(2);
  ASSERT_EQ(read.size(), 1u);
  // The name arrives percent-encoded, with %0A for the line break, while the one from Facebook
  // holds a real break. Both must end up with a space in its place.
  EXPECT_EQ(read[0].GetEscapedName(), "A da");
  EXPECT_EQ(read[0].GetFacebookName(), "A da");
  EXPECT_EQ(read[0].clubProfile->clubData.clubName, "The Owls");

  // What a player writes stays a few lines high; the club's own words keep theirs.
  for (const auto& [owner, text] :
       {std::pair{ClubChatMessageOwnerType::user, "a b"}, {ClubChatMessageOwnerType::club, "a\nb"}}) {
    ClubChatMessage message{.message = "a\nb", .ownerType = owner};
    CleanTexts(message);
    EXPECT_EQ(message.message, text);
  }
}

TEST_F(ClientTest, HalfAnEmojiInOneNameHidesNobody) {
  Client.HasFinishedGetConfiguration = true;
  const auto nameOfClub = [&](const std::string& written) {
    Network::Current().Local().Disturb("GetFriendsProgress", [&](WebAnswer answer, const auto& reply) {
      answer.Body = R"({"result":[{"name":"Ada","clubProfile":{"clubData":{"clubName":")" + written +
                    R"("}}},{"name":"Bo"}]})";
      reply(answer);
    });
    std::string name = "nobody";
    Client.GetFriendsProgressAsync("token", {.OnResult = [&](const std::vector<FacebookUserProfile>& answer) {
                                     // The name is taken only when both friends were read; nobody
                                     // remains when the answer was refused or an entry was lost.
                                     if (answer.size() == 2) name = answer[0].clubProfile->clubData.clubName;
                                   }});
    Frames(2);
    return name;
  };
  // An emoji beyond 16 bits is escaped as two halves, and each half that stands alone becomes one
  // replacement sign. The two bytes of a cut UTF-8 sequence give two signs. In the last case the
  // doubled backslash makes the first ud83e plain text, the next half is alone, and the third
  // finds its partner.
  for (const auto& [written, read] : {std::pair{R"(Owls \ud83e)", "Owls \uFFFD"},
                                      {R"(Owls \uDD70)", "Owls \uFFFD"},
                                      {"Owls \xF0\x9F", "Owls \uFFFD\uFFFD"},
                                      {R"(\\ud83e \ud83e\uD83E\uDD70ä)", "\\ud83e \uFFFD🥰ä"}}) {
    EXPECT_EQ(nameOfClub(written), read) << written;
  }
  // JSON knows no escape with an x, so here the whole answer is refused and not just repaired.
  EXPECT_EQ(nameOfClub(R"(Owls \ud83e\x)"), "nobody") << "damaged otherwise, too";
  EXPECT_NE(Complaints_.Take(), "");
}

TEST_F(ClientTest, CleansEverythingThatMembersOfAClubWrote) {
  // Every text in this record begins with the sign that turns the line around, so a field that the
  // cleaning passes over gives itself away in the written result.
  auto club = FromJson<PrivateClubProfile>(*Json::Parse(R"({
      "clubData": {"clubName": "\u202eOwls", "clubMotto": "\u202eHello"}, "pinnedMessage": "\u202eHello",
      "clubMembers": [{"name": "\u202eAnn"}],
      "inviteRequests": [{"message": "\u202eHello", "userProfile": {"name": "\u202eAnn"}}],
      "chatMessages": [{"message": "\u202eHello", "users": [{"name": "\u202eAnn"}]}],
      "weeklyStats": [{"topPlayer": {"name": "\u202eAnn"}, "topDonator": {"name": "\u202eAnn"}}],
      "giftBoxes": [{"gifter": {"name": "\u202eAnn"}}]})"));
  constexpr std::string_view turnsTheLine = "\u202e";
  // Makes sure that the sign survives reading and writing; otherwise the last check would hold
  // even if nothing were cleaned.
  ASSERT_TRUE(ToJson(club).Write().contains(turnsTheLine));
  CleanTexts(club);
  const std::string clean = ToJson(club).Write();
  EXPECT_FALSE(clean.contains(turnsTheLine)) << clean;
}

TEST_F(ClientTest, ReadsRecordsWholeOrNotAtAll) {
  Client.HasFinishedGetConfiguration = true;
  std::optional<SyncProgressResult> result;
  const auto sync = [&] {
    Client.SyncUserAsync(Json(), false, false,
                         {.OnResult = [&](const SyncProgressResult& answer) { result = answer; },
                          .OnError = Caller.Handlers().OnError});
    Frames(2);
    // Empties result for the next call, so a sync that gets no result can't return the one before.
    return std::exchange(result, {});
  };
  const auto first = sync();
  ASSERT_TRUE(first);
  EXPECT_TRUE(first->success && first->protectedGoods && first->protectedGoods->empty());
  EXPECT_EQ(sync()->dataCreatedAt, first->dataCreatedAt);

  Network::Current().Local().Disturb("SyncUser", [](WebAnswer answer, const auto& reply) {
    // A text stands where a number is expected. Although success could be read, the caller must
    // get an error and not a half-filled record.
    answer.Body = R"({"result":{"success":true,"protectedGoods":{"Diamond":"many"}}})";
    reply(answer);
  });
  EXPECT_FALSE(sync());
  EXPECT_EQ(Caller.Take(), "error -1");
  EXPECT_NE(Complaints_.Take(), "");
}
