#include "base/Files.h"
#include "sdk/common/more/CommonContext.h"
#include "sdk/services/AuthService.h"
#include "tests/sdk/services/LocalServices.h"

using namespace Kelvora;

namespace {

using Lines = std::vector<std::string>;

struct Auth : LocalServices {
  // Signed by nobody.
  std::string Token(const std::string& player, int seconds, const std::string& claims = "") const {
    std::string payload = Quorvel::Base64::Encode(
        fmt::format(R"({{"sub":"{}","exp":{}{}}})", player, Now / 1'000 + seconds, claims));
    std::erase(payload, '=');
    std::ranges::replace(payload, '+', '-');
    std::ranges::replace(payload, '/', '_');
    return "e30." + payload + ".x";
  }
  std::string Tokens(const std::string& player, int seconds = 3'600) const {
    return fmt::format(R"({{"accessToken":"{}","refreshToken":"{}"}})",
                       Token(player, seconds, R"(,"ruvexs":["DEVICE"])"), Token(player, 86'400));
  }
  AuthService& Start(CommonServices& common) {
    AuthSettings settings = Own;
    settings.HttpServiceQueue = true;
    settings.MaxAttempts = 2;
    settings.RetryDelay = 0;
    settings.DeviceIdentity = [] { return "DEVICE"; };
    return common.Init<AuthService>(settings);
  }
  AuthSettings Own = AuthSettings::Create(Facts, "c2VjcmV0");
};

}  // namespace

TEST_F(Auth, WhoWaitsForALoginGoesOnWithTheTokenOfTheGuest) {
  Answer = [&](const std::string& line, const Quorvel::WebRequest& request) {
    if (line == "POST /v1/auth/guest/login") return Ok(Tokens("ann"));
    EXPECT_TRUE(request.Headers.at("Authorization").starts_with("Bearer e30."));
    return Ok("names");
  };
  std::string guest;
  {
    CommonServices common(Facts, Web, Settings);
    AuthService& auth = Start(common);
    std::string heard;
    const auto all =
        auth.OnAuthenticated.Subscribe([&](const PlayerInfo& player) { heard += player.PlayerId; });
    const auto names = auth.HttpService({.Uri = "https://names.local/1"});
    EXPECT_FALSE(auth.Player());
    EXPECT_EQ(Done(common, auth.Login(GuestCredentials())).Value().Status, LoginResultStatus::Success);
    EXPECT_EQ(Done(common, names).Value().Body, "names");
    Wait(common, auth.Login(GuestCredentials()));
    EXPECT_EQ(heard, "ann") << "the same player again is no news";
    const auto context = [&] { return common.Context->GetContextFuture().Value(); };
    EXPECT_EQ(context()["playerId"].Text(), "ann");
    guest = *Quorvel::Files::Read(AuthFolder(Settings) / "guest-id");
    const auto body = *Quorvel::Json::Parse(Bodies[0]);
    EXPECT_EQ(body["deviceId"].Text(), guest);
    EXPECT_EQ(body["credential"].Text().size(), 64u);
  }
  CommonServices common(Facts, Web, Settings);  // the next run
  AuthService& auth = Start(common);
  ASSERT_TRUE(auth.Player());
  EXPECT_EQ(auth.Player()->PlayerId, "ann");
  EXPECT_FALSE(auth.Player()->Authenticated);
  auth.Logout();
  EXPECT_FALSE(auth.Player());
  EXPECT_EQ(GuestId(AuthFolder(Settings)), guest);
}

TEST_F(Auth, AnExpiredTokenIsRenewedOnceForAllWhoNeedIt) {
  const std::string tokens = Tokens("ann"), renewed = Token("ann", 7'200);
  bool isRenewed = false;
  int refuseRefresh = 0;
  Answer = [&](const std::string& line, const Quorvel::WebRequest& request) {
    if (line.ends_with("/login")) return Ok(tokens);
    if (line.ends_with("/refresh")) {
      if (refuseRefresh) return Ok("", refuseRefresh);
      const std::string shown = (*Quorvel::Json::Parse(request.Body))["refreshToken"].Text();
      isRenewed = !shown.empty() && tokens.contains(shown);
      return Ok(fmt::format(R"({{"accessToken":"{}"}})", renewed));
    }
    return isRenewed && request.Headers.at("Authorization").ends_with(renewed) ? Ok("yes") : Ok("", 401);
  };
  CommonServices common(Facts, Web, Settings);
  AuthService& auth = Start(common);
  Wait(common, auth.Login(GuestCredentials()));
  Requests.clear();
  const auto first = auth.HttpService({.Uri = "https://a.local/1"}),
             second = auth.HttpService({.Uri = "https://a.local/2"});
  EXPECT_EQ(Done(common, first).Value().Body, "yes");
  EXPECT_EQ(Done(common, second).Value().Body, "yes");
  EXPECT_EQ(Requests, (Lines{"GET /1", "GET /2", "POST /v1/auth/refresh", "GET /1", "GET /2"}));
  EXPECT_EQ(Done(common, auth.HttpService({.Uri = "https://a.local/2"})).Value().Body, "yes");
  EXPECT_EQ(Requests.size(), 6u) << "the new token is kept";

  isRenewed = false;
  refuseRefresh = 401;
  int expired = 0, lost = 0;
  const auto one = auth.OnRefreshExpired.Subscribe([&] { ++expired; });
  const auto two = auth.OnUnauthenticated.Subscribe([&] { ++lost; });
  EXPECT_TRUE(Done(common, auth.HttpService({.Uri = "https://a.local/3"})).Exception());
  EXPECT_EQ(expired, 1);
  EXPECT_EQ(lost, 1);
}

TEST_F(Auth, AnswersAfterALogoutBringNobodyBack) {
  Answer = [&](const std::string& line, const Quorvel::WebRequest&) {
    return Ok(line.ends_with("/login") ? Tokens("ann")
                                       : R"({"result":"LINKED","accessToken":")" + Token("ann", 99) + "\"}");
  };
  CommonServices common(Facts, Web, Settings);
  AuthService& auth = Start(common);
  const auto logOut = [&](const auto& question) {
    auth.Logout();
    EXPECT_TRUE(Done(common, question).Exception());
    EXPECT_FALSE(auth.Player());
    EXPECT_FALSE(std::filesystem::exists(AuthFolder(Settings) / "token"));
  };
  logOut(auth.Login(GuestCredentials()));
  Wait(common, auth.Login(GuestCredentials()));
  logOut(auth.Link(AppleCredentials("t"), true));
}

TEST_F(Auth, WhoeverHearsOfALoginMayLogOutAtOnce) {
  Answer = [&](const std::string&, const Quorvel::WebRequest&) { return Ok(Tokens("ann")); };
  for (const bool hasWaited : {true, false}) {
    CommonServices common(Facts, Web, Settings);
    AuthService& auth = Start(common);
    const auto logOut = [&](const PlayerInfo&) { auth.Logout(); };
    Quorvel::Subscription hearing;
    if (hasWaited) {
      static_cast<void>(auth.Authenticated(true).Then(logOut));
    } else {
      hearing = auth.OnAuthenticated.Subscribe(logOut);
    }
    std::vector<bool> tokens;
    const auto updates = auth.OnAccessTokenUpdated.Subscribe(
        [&](const std::optional<std::string>& token) { tokens.push_back(token.has_value()); });
    EXPECT_TRUE(Done(common, auth.Login(GuestCredentials())).Exception());
    EXPECT_FALSE(auth.Player());
    EXPECT_EQ(tokens, std::vector{false});
  }
}

TEST_F(Auth, WhoBeginsTheLoginMayWaitForIt) {
  CommonServices common(Facts, Web, Settings);
  AuthService& auth = Start(common);
  int begun = 0;
  const auto beginning = auth.OnUnauthenticated.Subscribe([&] {
    ++begun;
    static_cast<void>(auth.Authenticated(true));
  });
  for (int i = 0; i < 2; ++i) static_cast<void>(auth.Authenticated(true));
  EXPECT_EQ(begun, 2) << "the first login may have failed";
}

TEST_F(Auth, WhoWaitsForALoginIsToldThatTheNetworkIsBack) {
  CommonServices common(Facts, Web, Settings);
  AuthService& auth = Start(common);
  static_cast<void>(auth.Authenticated(true));
  int heard = 0;
  const auto back = auth.OnResumeOnline.Subscribe([&] { ++heard; });
  EXPECT_TRUE(common.Network.Online());
  EXPECT_EQ(heard, 1);
}

TEST_F(Auth, ResultsOfLinksAndRefusals) {
  std::string body;
  int status = 200;
  Answer = [&](const std::string& line, const Quorvel::WebRequest&) {
    return line.ends_with("/login") ? Ok(Tokens("ann")) : Ok(body, status);
  };
  CommonServices common(Facts, Web, Settings);
  AuthService& auth = Start(common);
  Wait(common, auth.Login(GuestCredentials()));
  body = R"({"result":"ACCOUNT_LINKED_TO_ANOTHER_PLAYER","conflictingPlayer":"bob"})";
  const LinkResult conflict = Done(common, auth.Link(FacebookClassicCredentials("t", "1"), false)).Value();
  EXPECT_EQ(conflict.Status, LinkResultStatus::AccountLinkedToAnotherPlayer);
  EXPECT_EQ(conflict.ConflictingPlayerId, "bob");
  EXPECT_EQ(Requests.back(), "POST /v1/auth/facebook/classic/link");
  EXPECT_EQ(Bodies.back(), R"({"accessToken":"t","facebookId":"1","force":false})");
  body = R"({"result":"NEW"})";
  EXPECT_TRUE(Done(common, auth.Link(AppleCredentials("t"), true)).Exception());
  EXPECT_TRUE(Heard.Take().contains("an unknown result of a link"));
  body = R"({"result":"LINKED","accessToken":"garbage"})";
  EXPECT_TRUE(Done(common, auth.Link(AppleCredentials("t"), true)).Exception());
  EXPECT_FALSE(Done(common, auth.HttpService({.Uri = "https://a.local/1"})).Exception())
      << "the token of before still holds";
  status = 409;
  EXPECT_EQ(Done(common, auth.Unlink(GuestCredentials())).Value().Status, UnlinkResultStatus::LastAccount);
  EXPECT_TRUE(Done(common, auth.UnlinkId({{"apple"}, "1"})).Exception());
  EXPECT_EQ(Bodies.back(), R"({"accountId":"1"})");
}

TEST_F(Auth, AReporterHearsTheOutcomesAndOtherStoresLeaveNothingOnTheDisk) {
  struct Reporter : IAnalyticsReporter {
    void SendLoginAnalytics(Text player, Text provider, LoginResultStatus result) override {
      Told.push_back(fmt::format("login {} {} {}", player, provider, std::to_underlying(result)));
    }
    void SendLinkAnalytics(Text player, Text provider, LinkResultStatus result, bool force) override {
      Told.push_back(fmt::format("link {} {} {} {}", player, provider, std::to_underlying(result), force));
    }
    void SendUnLinkAnalytics(Text player, Text provider, UnlinkResultStatus result) override {
      Told.push_back(fmt::format("unlink {} {} {}", player, provider, std::to_underlying(result)));
    }
    Lines Told;
  };
  const auto reporter = std::make_shared<Reporter>();
  Own.AnalyticsReporter = reporter;
  Own.Persister = std::make_shared<NullJwtPayloadPersister>();
  Own.GuestRetriever = QzGuest("given");
  int status = 0;
  Answer = [&](const std::string& line, const Quorvel::WebRequest&) {
    return Ok(line.ends_with("/login") ? Tokens("ann") : R"({"result":"LINKED"})", status);
  };
  CommonServices common(Facts, Web, Settings);
  AuthService& auth = Start(common);
  for (const int answer : {200, 400, 409}) {
    status = answer;
    Wait(common, auth.Login(GuestCredentials()));
    Wait(common, auth.Link(GooglePlayCredentials("t"), status == 200));
    Wait(common, auth.Unlink(FacebookLimitedLoginCredentials("t", "1")));
    Wait(common, auth.UnlinkId({{"playfab"}, "1"}));
  }
  EXPECT_EQ(reporter->Told,
            (Lines{"login ann Guest 0", "link ann GooglePlay 0 true", "unlink ann Facebook 0",
                   "unlink ann PlayFab 0", "link ann GooglePlay 2 false", "unlink ann Facebook 1",
                   "unlink ann PlayFab 1", "unlink ann Facebook 2"}));
  EXPECT_TRUE(Bodies[0].contains(R"("deviceId":"given")"));
  EXPECT_FALSE(std::filesystem::exists(AuthFolder(Settings)));
}

TEST_F(Auth, LookupsAskInPiecesAndAnswerInOrder) {
  Answer = [&](const std::string& line, const Quorvel::WebRequest&) {
    if (line.ends_with("/login")) return Ok(Tokens("ann"));
    std::string found;
    const std::string query = line.substr(line.find('?'));
    for (std::size_t at = query.find("ids="); at != std::string::npos; at = query.find("ids=", at + 1))
      found += fmt::format(R"({}{{"playerId":"{}","ruvexs":["d"]}})", found.empty() ? "" : ",",
                           query.substr(at + 4, query.find('&', at) - at - 4));
    return Ok(R"({"playerMappings":[)" + found + "]}");
  };
  CommonServices common(Facts, Web, Settings);
  AuthService& auth = Start(common);
  Wait(common, auth.Login(GuestCredentials()));
  Requests.clear();
  Lines ids;
  for (int i = 0; i < 26; ++i) ids.push_back(fmt::format("p{}", i));
  const auto players = Done(common, auth.LookupPlayers(ids)).Value();
  EXPECT_EQ(Requests.size(), 2u);
  ASSERT_EQ(players.size(), 26u);
  EXPECT_EQ(players[25].PlayerId, "p25");
  EXPECT_EQ(Done(common, auth.LookupPlayer("a&b")).Value().PlayerId, "a%26b");
  EXPECT_TRUE(Done(common, auth.LookupPlayers({})).Exception());
}

TEST_F(Auth, TokensEndAtATimeThatExists) {
  const auto end = [&](const std::string& seconds) {
    return JwtPayload(Token("ann", 0, R"(,"exp":)" + seconds)).Expiration();
  };
  EXPECT_EQ(end("1800000000"), 1'800'000'000'000);
  EXPECT_EQ(end("9223372036854775807"), 253'402'300'799'000);
  EXPECT_EQ(end("-9223372036854775807"), 0);
  EXPECT_EQ(end("\"1800000000\""), 1'800'000'000'000);
}

TEST_F(Auth, IdsMayBeNumbers) {
  const PlayerInfo player = JwtPayload(Token("", 0, R"(,"sub":5,"guestIds":[1,"b"])")).Player(true);
  EXPECT_EQ(player.PlayerId, "5");
  EXPECT_EQ(player.GuestIds, (Lines{"1", "b"}));
}

TEST_F(Auth, DamagedFilesNameNobodyElse) {
  const auto folder = AuthFolder(Settings);
  ASSERT_TRUE(Quorvel::Files::Write(folder / "guest-id", ""));
  ASSERT_TRUE(Quorvel::Files::Write(folder / "token", "a.b.c"));
  EXPECT_EQ(GuestId(folder).size(), 36u);
  EXPECT_FALSE(JwtPayloadPersister(folder).Load());
  EXPECT_TRUE(Heard.Take().contains("The token cannot be read"));
  EXPECT_FALSE(std::filesystem::exists(folder / "token"));
}
