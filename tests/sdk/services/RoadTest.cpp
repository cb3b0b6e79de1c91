#include "base/WebClient.h"
#include "sdk/services/AuthService.h"
#include "tests/kit/HttpServer.h"
#include "tests/sdk/services/LocalServices.h"

using namespace Kelvora;
using Quorvel::HttpServer;

namespace {

// Signed by nobody.
std::string Token(std::string_view player, std::int64_t ends) {
  std::string payload =
      Quorvel::Base64::Encode(fmt::format(R"({{"sub":"{}","exp":{}}})", player, ends / 1'000));
  std::erase(payload, '=');
  return "e30." + payload + ".x";
}

}  // namespace

// A service over a real network: its server fails first, then refuses the token of the login.
TEST_F(LocalServices, ReachTheirServersThroughEverything) {
  std::mutex lock;
  int logins = 0, refreshes = 0;
  HttpServer server([&](const HttpServer::Request& request) -> HttpServer::Reply {
    const std::lock_guard guard(lock);
    const auto tokens = [&](int hours) {
      return fmt::format(R"({{"accessToken":"{}","refreshToken":"{}"}})",
                         Token("ann", Now + hours * 3'600'000), Token("ann", Now + 86'400'000));
    };
    if (request.Path == "/v1/auth/guest/login") {
      if (++logins == 1) return {.Body = tokens(1), .CutAfter = 9};
      return {.Body = tokens(1)};
    }
    if (request.Path == "/v1/auth/refresh") return ++refreshes, HttpServer::Reply{.Body = tokens(2)};
    if (request.Headers.at("Authorization") == "Bearer " + Token("ann", Now + 3'600'000))
      return {.Status = 401};
    return {.Headers = {{"Cache-Control", "max-age=60"}}, .Body = request.Path};
  });
  Quorvel::WebClient web;
  CommonServices common(Facts, web, Settings);
  AuthSettings settings = AuthSettings::Create(Facts, "c2VjcmV0");
  settings.Service.Endpoint = server.Address("/v1");
  settings.HttpServiceQueue = true;
  settings.RetryDelay = 0;
  settings.Timeout = 60'000;
  AuthService& auth = common.Init<AuthService>(settings);
  const auto done = [&](const auto& future) {
    while (!future.IsDone()) web.Frame(), common.Main.Frame();
    return future;
  };
  std::vector<Future<HttpResponse>> answers;
  for (const char* path : {"/1", "/2", "/3"})
    answers.push_back(auth.HttpService({.Uri = server.Address(path)}));
  EXPECT_EQ(done(auth.Login(GuestCredentials())).Value().Status, LoginResultStatus::Success);
  for (std::size_t i = 0; i < 3; ++i) EXPECT_EQ(done(answers[i]).Value().Body, fmt::format("/{}", i + 1));
  EXPECT_EQ(logins, 2);
  EXPECT_GE(refreshes, 1) << "whose refusal comes late asks once more";
}
