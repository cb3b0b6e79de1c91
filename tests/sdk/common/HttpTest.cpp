#include <gtest/gtest.h>

#include "base/Clock.h"
#include "base/WebClient.h"
#include "sdk/common/Http.h"
#include "sdk/common/Log.h"
#include "sdk/common/MainThread.h"
#include "tests/kit/HttpServer.h"

using namespace Kelvora;
using Quorvel::HttpServer;

namespace {

struct Account {
  std::string Name;
  int Level = 0;
};

// The real way out, to a server on this machine.
struct Http : testing::Test {
  Http() { LoggerManager::SetDefaultLogLevel(LogLevel::None); }
  ~Http() override { LoggerManager::SetDefaultLogLevel(LogLevel::Info); }

  template <class T>
  void WaitFor(const Future<T>& future) {
    for (int i = 0; i < 5'000 && !future.IsDone(); ++i) {
      Web.Frame();
      Main.Frame();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(future.IsDone());
  }

  Quorvel::WebClient Web;
  MainThread Main;
  bool IsReachable = true;
  std::int64_t Now = 1'000'000;
  NetworkState Network{[this] { return IsReachable; }, [this] { return Now; }};
  HttpService Plain = WebHttpService(Web, Main, Network, 2'000);
};

}  // namespace

RECORD(Account, Name, Level)

TEST_F(Http, SendsAndReadsRecords) {
  HttpServer server([](const HttpServer::Request& request) {
    return HttpServer::Reply{.Status = request.Path == "/missing" ? 404 : 200, .Body = request.Body};
  });
  const auto answer = Plain(JsonRequest(HttpRequestMethod::POST, server.Address("/a"), Account{"Ann", 3}));
  WaitFor(answer);
  EXPECT_EQ(ReadJson<Account>(answer.Value()).Level, 3);
  EXPECT_EQ(server.Requests()[0].Headers.at("content-type"), "application/json");
  const auto missing = Plain({.Uri = server.Address("/missing"), .Body = "dropped"});
  WaitFor(missing);
  EXPECT_EQ(missing.Value().StatusCode, 404) << "any status is an answer";
  EXPECT_EQ(server.Requests()[1].Body, "");
  EXPECT_THROW(ReadJson<Account>({200, {}, ""}), HttpServiceException);
  EXPECT_THROW(ReadJson<Account>({200, {}, R"({"Level":"high"})"}), HttpServiceException);
}

TEST_F(Http, TriesAgainUntilAServerRecovers) {
  std::atomic<int> calls = 0;
  HttpServer server([&](const HttpServer::Request& request) {
    const int call = ++calls;
    if (request.Path == "/never") return HttpServer::Reply{.Status = 500, .Body = "down"};
    if (call == 1) return HttpServer::Reply{.Status = 503};
    if (call == 2) return HttpServer::Reply{.Body = "0123456789", .CutAfter = 3};
    return HttpServer::Reply{.Body = "up"};
  });
  const HttpService retrying = RetryHttpService(Main, Plain, 3, 1, true);
  const auto recovered = retrying({.Uri = server.Address("/")});
  WaitFor(recovered);
  EXPECT_EQ(recovered.Value().Body, "up");
  const auto down = retrying({.Uri = server.Address("/never")});
  WaitFor(down);
  EXPECT_EQ(down.Value().Body, "down") << "the last answer counts";
  EXPECT_EQ(calls, 6);

  const HttpService broken = [&](HttpRequest) {
    return FailedFuture<HttpResponse>(Main, std::make_exception_ptr(std::runtime_error("no disk")));
  };
  const auto failed = RetryHttpService(Main, broken, 3, 1, true)({});
  WaitFor(failed);
  EXPECT_EQ(MessageOf(failed.Exception()), "An error occured processing a request!");
}

TEST_F(Http, EndsEveryRequestOnce) {
  HttpServer server([](const HttpServer::Request&) { return HttpServer::Reply{.IsSilent = true}; });
  int ends = 0;
  const auto late = Plain({.Uri = server.Address("/"), .Timeout = 30});
  const auto dropped = Plain({.Uri = server.Address("/")});
  late.Finally([&] { ++ends; }), dropped.Finally([&] { ++ends; });
  dropped.Cancel();
  WaitFor(late);
  EXPECT_EQ(MessageOf(late.Exception()), "The operation timed out");
  EXPECT_EQ(MessageOf(dropped.Exception()), "cancelled");
  EXPECT_EQ(ends, 2);
}

TEST_F(Http, PausesAfterABurstOfFailures) {
  std::vector<bool> changes;
  const auto heard =
      Network.OnNetworkStateChange.Subscribe([&](bool isOnline) { changes.push_back(isOnline); });
  EXPECT_TRUE(Network.Online());
  for (int i = 0; i < 5; ++i) Network.NetworkFailed();
  IsReachable = false;
  EXPECT_FALSE(Network.Online());
  IsReachable = true;
  Now += 60'000;
  const auto refused = Plain({.Uri = "https://127.0.0.1:1/"});
  EXPECT_EQ(MessageOf(refused.Exception()), "Offline");
  Now += 1;
  EXPECT_TRUE(Network.Online());
  IsReachable = false;
  EXPECT_FALSE(Network.Online());
  IsReachable = true;
  EXPECT_TRUE(Network.Online());
  EXPECT_EQ(changes, (std::vector{true, false, true, true}))
      << "who waited for the network hears that it is back";
}

TEST_F(Http, WaitsInLanesAndRestsWhenAsked) {
  std::vector<Promise<HttpResponse>> open;
  const HttpService slow = [&](HttpRequest) { return open.emplace_back(Main).GetFuture(); };
  const HttpService queued = QueuedHttpService(slow, 1);
  const auto first = queued({}), second = queued({});
  EXPECT_EQ(open.size(), 1u);
  open[0].Set(200);
  EXPECT_EQ(open.size(), 2u);
  open[1].Set(200);
  EXPECT_TRUE(first.IsDone() && second.IsDone());

  const HttpService resting = BackOffHttpService(
      Main, slow, [this] { return Now; }, ExponentialBackOff(1'000, 500));
  const auto asked = resting({});
  open.back().Set(503);
  EXPECT_EQ(MessageOf(asked.Exception()), "Offline");
  EXPECT_EQ(MessageOf(resting({}).Exception()), "Offline");
  Now += 500;
  const auto again = resting({});
  open.back().Set(200);
  EXPECT_EQ(again.Value().StatusCode, 200);
}

TEST(Bodies, AreTextForPeople) {
  const std::tuple<const char*, std::string, std::string> cases[] = {
      {"text/plain; charset=\"ISO-8859-1\"", "\xe4", "ä"},
      {"text/plain; charset=nobody-knows", "ä", "ä"},
      {"application/json", "a\xff", "a?"},
      {"application/octet-stream", "ab", "YWI="}};
  for (const auto& [type, body, text] : cases)
    EXPECT_EQ(BodyAsString(body, {{"Content-Type", type}}), text) << type;
}
