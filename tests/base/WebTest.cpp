/*
 * Checks Crypto against known values, WebClient against an HttpServer inside the test, and
 * WebInProcess, which answers from functions in the program. Requests go out through Send, and
 * answers come back in callbacks while Frame is called, so Ask turns the two into one blocking
 * call. The servers' handlers decide how to answer or misbehave, mostly by path, and their list of
 * requests shows what really left the client.
 */
#include <gtest/gtest.h>

#include "base/Clock.h"
#include "base/Crypto.h"
#include "base/WebClient.h"
#include "base/WebInProcess.h"
#include "tests/kit/HttpServer.h"

using namespace Quorvel;

namespace {

// Frames until the answer is there, which it never is inside Send.
WebAnswer Ask(IWeb& web, WebRequest request) {
  std::optional<WebAnswer> answer;
  web.Send(std::move(request), [&](WebAnswer arrived) {
    EXPECT_FALSE(answer) << "answered twice";
    answer = std::move(arrived);
  });
  EXPECT_FALSE(answer);
  // Gives up after 60,000 on the steady clock, so a lost answer fails the test and does not hang
  // it.
  for (const auto end = Clock::Steady() + 60'000; !answer && Clock::Steady() < end;) {
    web.Frame();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return answer.value_or(WebAnswer{.Error = "none came"});
}

}  // namespace

TEST(Crypto, AgreesWithPublishedExamples) {
  EXPECT_EQ(Crypto::Hex(Crypto::Md5("abc")), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(Crypto::Hex(Crypto::Sha256("abc")),
            "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  EXPECT_EQ(Crypto::Hex(Crypto::HmacSha256("Jefe", "what do ya want for nothing?")),
            "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
  EXPECT_NE(Crypto::RandomBytes(16), Crypto::RandomBytes(16));
}

TEST(WebClient, SendsWhatItIsGivenAndBringsTheWholeAnswer) {
  HttpServer server([](const HttpServer::Request& request) {
    return HttpServer::Reply{
        .Status = request.Method == "POST" ? 201 : 200,
        .Headers = {{"date", "Tue, 01 Mar 2022 10:00:00 GMT"}, {"Set-It", "a"}, {"set-it", "b"}},
        .Body = std::string("\0\xff", 2) + request.Body};
  });
  WebClient web;
  const WebAnswer answer = Ask(web, {.Method = "POST",
                                     .Address = server.Address("/names?a=1"),
                                     .Headers = {{"x-api-key", "k"}, {"Empty", ""}},
                                     .Body = "text"});
  EXPECT_EQ(answer.Status, 201);
  // The length is given because the text starts with a zero byte, where a plain C string would
  // end.
  EXPECT_EQ(answer.Body, std::string("\0\xff", 2) + "text");
  EXPECT_EQ(answer.Headers.at("Date"), "Tue, 01 Mar 2022 10:00:00 GMT");
  // Two headers whose names differ just in case become one, joined in the order they came.
  EXPECT_EQ(answer.Headers.at("Set-It"), "a, b");
  const auto sent = server.Requests().at(0);
  EXPECT_EQ(sent.Path, "/names?a=1");
  EXPECT_EQ(sent.Headers.at("X-Api-Key"), "k");
  EXPECT_EQ(sent.Headers.at("Empty"), "");
  EXPECT_FALSE(sent.Headers.contains("Content-Type"));

  // The answer to HEAD ends after its headers, so the client must not wait for a body.
  const WebAnswer head = Ask(web, {.Method = "HEAD", .Address = server.Address("/")});
  EXPECT_EQ(head.Status, 200);
  EXPECT_TRUE(head.Headers.contains("Date"));
  EXPECT_EQ(head.Body, "");
}

TEST(WebClient, SaysWhyThereIsNoWholeAnswer) {
  HttpServer server([](const HttpServer::Request& request) {
    if (request.Path == "/silent") return HttpServer::Reply{.IsSilent = true};
    if (request.Path == "/cut") return HttpServer::Reply{.Body = "12345678", .CutAfter = 4};
    if (request.Path == "/garbage") return HttpServer::Reply{.Raw = "no words of ours\r\n\r\n"};
    return HttpServer::Reply{.Body = std::string(100'000, 'x')};
  });
  WebClient web;
  // Each request fails in its own way. The first four reach the server and fail on the answer:
  // silence, a body cut after 4 of 8 bytes, a reply that is not HTTP, and 100,000 bytes where
  // 99,999 are allowed. The other five never get there.
  const std::vector<WebRequest> requests = {
      {.Address = server.Address("/silent"), .TimeoutSeconds = 1},
      {.Address = server.Address("/cut")},
      {.Address = server.Address("/garbage")},
      {.Address = server.Address("/long"), .LongestBody = 99'999},
      {.Address = server.Address("/"), .Headers = {{"Name", "a\r\nOther: b"}}},
      {.Address = "http://example.com/"},  // unprotected
      {.Address = "file:///etc/hostname"},
      {.Address = "http://127.0.0.1:1/"},  // nobody listens
      {.Address = "my game"},
  };
  int notSent = 0;
  for (const WebRequest& request : requests) {
    const WebAnswer answer = Ask(web, request);
    EXPECT_EQ(answer.Status, 0) << request.Address;
    notSent += answer.NotSent;
    EXPECT_NE(answer.Error, "") << request.Address;
    EXPECT_EQ(answer.Body, "") << request.Address;
    EXPECT_EQ(answer.TimedOut, request.TimeoutSeconds > 0) << request.Address << ": " << answer.Error;
  }
  EXPECT_EQ(server.Requests().size(), 4u);  // those with a bad header never left
  EXPECT_EQ(notSent, 4);
}

TEST(WebClient, FollowsRedirectsWithinTheHostAlone) {
  HttpServer other([](const auto&) { return HttpServer::Reply{}; });
  HttpServer server([&](const HttpServer::Request& request) {
    if (request.Path == "/new") return HttpServer::Reply{.Body = "here"};
    return HttpServer::Reply{.Status = 302,
                             .Headers = {{"Location", request.Path == "/old" ? "/new" : other.Address("/")}}};
  });
  WebClient web;
  EXPECT_EQ(Ask(web, {.Address = server.Address("/old")}).Body, "here");
  // A redirected POST is not sent on; the caller gets the 302.
  EXPECT_EQ(Ask(web, {.Method = "POST", .Address = server.Address("/old")}).Status, 302);
  // Following this would hand the key to another server, so the redirect itself is the answer.
  EXPECT_EQ(Ask(web, {.Address = server.Address("/away"), .Headers = {{"x-api-key", "k"}}}).Status, 302);
  EXPECT_TRUE(other.Requests().empty());
}

TEST(WebClient, SendsWhatMayHaveAnEffectOnceAlthoughTheConnectionBreaks) {
  std::atomic<int> arrived;
  HttpServer server([&](const HttpServer::Request& request) {
    // The count rises for /buy alone, and the first arrival is cut off without an answer. A second
    // arrival thus proves that the client sent the request again by itself.
    return HttpServer::Reply{.HangsUp = request.Path == "/buy" && ++arrived == 1};
  });
  WebClient web;
  // GET may be repeated, so it arrives twice and ends with 200. POST stays at one arrival even
  // with an empty body: the method decides, not the body.
  for (const auto& [method, body, mayRepeat] : {std::tuple{"POST", "a coin", false},
                                                {"POST", "", false},
                                                {"PUT", "a coin", false},
                                                {"GET", "", true}}) {
    arrived = 0;
    Ask(web, {.Method = method, .Address = server.Address("/"), .Body = body});  // its connection is kept
    const WebAnswer answer = Ask(web, {.Method = method, .Address = server.Address("/buy"), .Body = body});
    EXPECT_EQ(arrived, mayRepeat ? 2 : 1) << method << " " << body;
    EXPECT_EQ(answer.Status, mayRepeat ? 200 : 0) << method << " " << body;
  }
}

TEST(WebClient, StaysQuickWithManyRequestsAbortsAndServersThatNeverAnswer) {
  HttpServer server([](const HttpServer::Request& request) {
    return HttpServer::Reply{.Body = request.Path, .IsSilent = request.Path == "/silent"};
  });
  // Counts the right answers per path: a wrong body leaves 0 and a second answer makes 2, and both
  // fail the check at the end.
  std::map<std::string, int> answers;
  bool wasAborted = false;
  std::int64_t start = 0;
  {
    WebClient web;
    for (int i = 0; i < 100; ++i) {
      const std::string path = "/" + std::to_string(i);
      const auto id = web.Send({.Address = server.Address(path)},
                               [&, path](const WebAnswer& answer) { answers[path] += answer.Body == path; });
      // Drops every tenth request, 10 of 100, so the loop below waits for 90 answers.
      if (i % 10 == 0) web.Abort(id);
    }
    while (answers.size() < 90) web.Frame();
    const auto silent =
        web.Send({.Address = server.Address("/silent")}, [&](const auto&) { wasAborted = true; });
    web.Send({.Address = server.Address("/last")}, [&](const auto&) {
      web.Abort(silent);
      answers["last"] = 1;
    });
    while (answers.size() < 91) web.Frame();
    // Still open when the client is destroyed at the end of this block, which must neither wait
    // for it nor call back. The time is noted before the block ends so that the destruction is
    // measured.
    web.Send({.Address = server.Address("/silent")}, [&](const auto&) { wasAborted = true; });
    start = Clock::Steady();
  }
  EXPECT_LT(Clock::Steady() - start, 30'000);  // ends at once, not when the network is next looked at
  EXPECT_FALSE(wasAborted);
  EXPECT_TRUE(std::ranges::all_of(answers, [](const auto& entry) { return entry.second == 1; }));
}

TEST(WebInProcess, AnswersItsHostsWithoutANetwork) {
  std::int64_t now = 0;
  std::vector<WebInProcess::Reply> kept;
  // The test turns this clock itself, so the timeout of 10 seconds passes at once when now becomes
  // 10,000.
  WebInProcess web(std::make_unique<WebClient>(), [&] { return now; });
  web.Serve("*.local", [&](const auto&, const WebAddress& address, const auto& reply) {
    reply({.Status = 200, .Body = address.Host + address.Path});
    reply({.Status = 500});  // one answer each, whatever the server does
  });
  web.Serve("slow.local", [&](const auto&, const auto&, const auto& reply) { kept.push_back(reply); });

  EXPECT_EQ(Ask(web, {.Address = "https://Names.local/a"}).Body, "names.local/a");
  EXPECT_NE(Ask(web, {.Address = "https://local/a"}).Error, "");  // nobody serves it

  std::vector<int> statuses;
  const auto note = [&](const WebAnswer& answer) {
    statuses.push_back(answer.TimedOut ? -1 : answer.Status);
  };
  const auto send = [&] { return web.Send({.Address = "https://slow.local/", .TimeoutSeconds = 10}, note); };
  // Three requests, of which the last is aborted before the next Frame; the server sees two, since
  // it is called from Frame and not from Send.
  send(), send();
  web.Abort(send());
  web.Frame();
  ASSERT_EQ(kept.size(), 2u);
  kept[0]({.Status = 204});
  web.Frame();
  // The first has its 204. The second is still open and now times out, noted as -1, so its late
  // reply changes nothing.
  now = 10'000;
  web.Frame();
  kept[1]({.Status = 204});  // too late
  web.Frame();
  EXPECT_EQ(statuses, (std::vector{204, -1}));
}
