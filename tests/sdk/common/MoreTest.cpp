#include <gtest/gtest.h>

#include "base/Files.h"
#include "sdk/common/MainThread.h"
#include "sdk/common/more/AppBehavior.h"
#include "sdk/common/more/ChangeTracking.h"
#include "sdk/common/more/CollectionText.h"
#include "sdk/common/more/CommonContext.h"
#include "sdk/common/more/ConsoleLoggerWriter.h"
#include "sdk/common/more/DictionaryAccumulator.h"
#include "sdk/common/more/EditorPrefs.h"
#include "sdk/common/more/FileSystemCache.h"
#include "sdk/common/more/HttpText.h"
#include "sdk/common/more/MemoryCache.h"
#include "sdk/common/more/Multipart.h"
#include "sdk/common/more/NativeExecutor.h"
#include "sdk/common/more/PersistentHttpService.h"
#include "sdk/common/more/ReentranceProtect.h"
#include "sdk/common/more/ServiceLoggerWriter.h"
#include "sdk/common/more/StatusHandlers.h"
#include "sdk/common/more/StorageQueue.h"
#include "sdk/common/more/StorageStatistics.h"
#include "sdk/common/more/StringCase.h"
#include "sdk/common/more/WebClientHttpService.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/StoppedClock.h"
#include "tests/sdk/common/Kit.h"

using namespace Kelvora;

namespace {

// Time stands still unless it is told to go on, and what is logged is kept.
struct More : testing::Test, Quorvel::StoppedClock {
  More() : StoppedClock(1'000'000) {
    LoggerManager::SetDefaultLogLevel(LogLevel::Info);
    LoggerManager::AddWriter("Engine", Log);
  }
  ~More() override {
    LoggerManager::RemoveWriter("Engine");
    LoggerManager::RemoveWriter("Service");  // also when a test gave up
  }
  void Advance(std::int64_t milliseconds) {
    Now += milliseconds;
    Main.Frame();
  }
  std::shared_ptr<Lines> Log = std::make_shared<Lines>();
  MainThread Main{[this] { return Now; }};
};

using Facts = Quorvel::OrderedMap<std::string, std::string>;
using Texts = std::vector<std::string>;

}  // namespace

TEST_F(More, MemoryCacheDropsWhatWasPutLongestAgo) {
  MemoryCache<std::string, std::string> cache(&Main);
  std::vector<Texts> deleted;
  cache.OnKeysDeleted.SubscribeForever([&](const Texts& keys) {
    deleted.push_back(keys);
    if (keys == Texts{"b"}) cache.Put("b2", "again");  // finds a whole cache
  });
  cache.MaxSize = 3;
  cache.MaxAge = 100;
  cache.ValueSizer = [](const std::string& value) { return value.size(); };
  cache.Put("a", "1");
  Advance(50);
  for (const char* key : {"b", "c", "d", "e"}) cache.Put(key, "22");
  cache.Put("b", "333");
  EXPECT_EQ(cache.Bytes(), 10u);
  Advance(51);
  EXPECT_EQ(cache.Get("a"), "1") << "limits are kept from time to time";
  cache.Prune();
  EXPECT_EQ(deleted, (std::vector<Texts>{{"a", "c"}})) << "putting it again renewed b";
  cache.Invalidate("b");
  cache.Invalidate("b");
  EXPECT_EQ(cache.Get("b2"), "again");
  EXPECT_EQ(cache.Bytes(), 9u);
  cache.MaxBytes = 5;
  Advance(300'001);
  EXPECT_EQ(cache.Count(), 0u) << "the executor looks after it, too";
  EXPECT_EQ(cache.Bytes(), 0u);

  cache.PruneEvery = 1;
  cache.ValueProvider = [](const std::string& key) { return key + key; };
  EXPECT_EQ(cache.TryGetValue("x"), std::nullopt);
  EXPECT_EQ(cache.Get("x"), "xx");
  EXPECT_EQ(cache.TryGetValue("x"), "xx");
}

TEST_F(More, FileSystemCacheKeepsValuesForTheNextRun) {
  const Folder folder;
  using Cache = FileSystemCache<int, std::vector<std::string>>;
  Cache(folder.Path / "cache", Main, {}).Put(7, {"a", "\n"});
  Cache cache(folder.Path / "cache", Main, {});
  EXPECT_EQ(cache.Get(7), (std::vector<std::string>{"a", "\n"}));
  EXPECT_FALSE(cache.Get(8));
  FileSystemCache<int, int> newer(folder.Path / "cache", Main, {});
  EXPECT_FALSE(newer.Get(7)) << "written in another form";
  EXPECT_EQ(newer.Count(), 0u);

  using Numbers = FileSystemCache<int, int>;
  const auto write = [](int value) {
    return value < 0   ? throw std::runtime_error("none below 0")
           : value > 9 ? "many"
                       : fmt::format("{}", value);
  };
  Numbers numbers(folder.Path / "numbers", Main, {}, {.Write = write, .Read = [](const std::string& text) {
                                                        return std::optional(std::stoi(text));
                                                      }});
  for (const int unusable : {-1, 10}) {  // one can't be written, the other not be read
    numbers.Put(1, 5);
    EXPECT_EQ(numbers.Get(1), 5);
    numbers.Put(1, unusable);
    EXPECT_FALSE(numbers.Get(1));
    EXPECT_FALSE(numbers.ContainsKey(1));
  }
  Numbers named(folder.Path / "named", Main, {}, {.TextOf = write});
  named.Put(-1, 5);
  EXPECT_FALSE(named.Get(-1));
  named.Invalidate(-1);
  EXPECT_EQ(named.Count(), 0u);
}

TEST_F(More, MultipartWritesEachPartBetweenBoundaries) {
  const HttpRequest request = MultipartRequest(
      MultipartSubtype::FormData, "https://a.example/",
      {FormField("a", StringPart("x")),
       FormField("b\"\r\n", MultipartPart("image/png", "bytes").Header("content-type", "image/gif"),
                 "c.gif")},
      {{"X-Own", "1"}});
  const std::string type = request.Headers.at("Content-Type"), start = "multipart/form-data; boundary=";
  ASSERT_TRUE(type.starts_with(start));
  const std::string line = "--" + type.substr(start.size());
  EXPECT_EQ(request.Body,
            line +
                "\r\nContent-Type: text/plain; charset=UTF-8\r\n"
                "Content-Disposition: form-data; name=\"a\"\r\n\r\nx\r\n" +
                line +
                "\r\nContent-Type: image/gif\r\n"
                "Content-Disposition: form-data; name=\"b%22%0D%0A\"; filename=\"c.gif\"\r\n\r\n"
                "bytes\r\n" +
                line + "--\r\n");
  EXPECT_EQ(request.Headers.at("X-Own"), "1");
  EXPECT_THROW(StringPart("x").Header("A", "b\r\nC: d"), std::invalid_argument);
}

TEST_F(More, NativeCodeAnswersByKey) {
  NativeExecutor native(Main);
  std::string key;
  const auto keep = [&](const std::string& given) { key = given; };
  const auto good = native.ExecuteAsync(100, keep);
  native.ReceiveNativeMessage("from Java:" + key + ":0:a:b:c\n");
  EXPECT_EQ(good.Value(), "a:b:c");
  const auto numbers = native.ExecuteAsync<std::vector<int>>(100, keep);
  native.ReceiveNativeMessage(key + ":0:[1,2]");
  EXPECT_EQ(numbers.Value(), (std::vector{1, 2}));
  const auto bad = native.ExecuteAsync(100, keep);
  native.ReceiveNativeMessage(key + ":1:boom");
  EXPECT_EQ(MessageOf(bad.Exception()), "boom");
  const auto late = native.ExecuteAsync(100, keep);
  for (const std::string& wrong : {key + ":2:x", key + ":0", key + ":0:x\n" + key + ":0:y"})
    native.ReceiveNativeMessage(wrong);
  EXPECT_EQ(Log->Texts.size(), 3u);
  EXPECT_FALSE(late.IsDone());
  Advance(101);
  EXPECT_EQ(MessageOf(late.Exception()), "The native request timed out!");
  native.ReceiveNativeMessage(key + ":0:x");
  EXPECT_EQ(Log->Texts.back(), "Native Function Key " + key + " does not exist!");
  const auto refused =
      native.ExecuteAsync(100, [](const std::string&) { throw std::runtime_error("no such call"); });
  EXPECT_EQ(MessageOf(refused.Exception()), "no such call");
}

TEST_F(More, AccumulatorMergesInTheOrderOfAnswers) {
  DictionaryAccumulator<std::string, std::string> facts(
      Main, LogValidationErrors<std::string, std::string>("CommonContext"));
  const Promise<Facts> slow(Main);
  int asked = 0;
  facts.AddFutureProvider([&] { return slow.GetFuture(); });
  facts.AddFutureProvider(
      [&] { return FailedFuture<Facts>(Main, std::make_exception_ptr(std::runtime_error("offline"))); });
  facts.AddProvider([&] { return ++asked, Facts{{"a", "quick"}, {"b", "1"}}; });
  facts.AddProvider([] { return std::nullopt; });
  facts.AddProvider([]() -> Facts { throw std::runtime_error("broken"); });
  facts.RemoveProvider(facts.AddProvider([] { return Facts{{"c", "gone"}}; }));
  facts.SetKeyValidator("b", [](const auto&, const auto&) { return "too small"; });
  facts.AddDictionaryValidator([](const Facts& all) {
    return std::vector<DictionaryAccumulatorError<std::string, std::string>>{
        {"k", {}, "Missing, " + std::to_string(all.size()) + " others", {}}};
  });
  const auto all = facts.AccumulateFuture();
  EXPECT_FALSE(all.IsDone());
  slow.Set(Facts{{"a", "slow"}});
  EXPECT_EQ(all.Value(), (Facts{{"a", "slow"}, {"b", "1"}}));
  EXPECT_EQ(facts.Accumulate(false), all.Value());
  EXPECT_EQ(asked, 1);
  EXPECT_EQ(Log->Texts, (Texts{"Problem executing provider: broken", "offline",
                               "Multiple DictionaryAccumulatorProviders returned key `a`!",
                               "CommonContext:Validation error for key 'b', value '1': too small",
                               "CommonContext:Validation error for key 'k': Missing, 2 others"}));
}

TEST_F(More, ReentranceIsRefusedUntilTheSectionEnds) {
  ReentranceProtect protect;
  const auto inner = [&] { return protect.Execute([] { return 1; }, [] { return 2; }); };
  EXPECT_EQ(protect.Execute([&] { return 10 * inner(); }, 0), 20);
  EXPECT_THROW(protect.Execute([] { throw std::runtime_error("out"); }), std::runtime_error);
  EXPECT_EQ(inner(), 1);
}

TEST_F(More, TreesOfCollectionsReportAtTheirRoot) {
  using Names = ChangeTrackingDictionary<std::string, int>;
  const auto inner = std::make_shared<Names>(), other = std::make_shared<Names>();
  ChangeTrackingList<std::shared_ptr<Names>> root({inner});
  int changes = 0;
  root.Changed.SubscribeForever([&] { ++changes; });
  inner->Set("a", 1);
  EXPECT_FALSE(inner->Remove("b"));
  EXPECT_EQ(changes, 1);
  EXPECT_THROW(inner->Add("a", 2), std::invalid_argument);
  EXPECT_THROW(root.RemoveAt(1), std::out_of_range);
  EXPECT_EQ(changes, 1);
  root.Set(0, other);
  inner->Set("a", 2);
  EXPECT_EQ(changes, 2) << "what was replaced is silent";
  other->Clear();
  EXPECT_FALSE(root.Remove(inner));
  EXPECT_TRUE(root.Remove(other));
  other->Set("a", 1);
  EXPECT_EQ(changes, 5);
}

TEST_F(More, StorageQueuesGoOnAfterARestart) {
  const Folder folder;
  StorageDictionary storage(folder.Path, "queues");
  StorageQueue<int> numbers(storage, "numbers");
  StorageQueue<std::string> texts(storage, "texts");
  for (const int number : {1, 2}) numbers.Enqueue(number);
  texts.Enqueue("a");
  texts.Clear();
  EXPECT_EQ(texts.Dequeue(), std::nullopt);
  StorageDictionary again(folder.Path, "queues");
  StorageQueue<int> kept(again, "numbers");
  EXPECT_EQ(kept.Peek(), 1);
  EXPECT_EQ(kept.Dequeue(), 1);
  EXPECT_EQ(kept.Dequeue(), 2);
  EXPECT_EQ(kept.Dequeue(), std::nullopt);
  again.Set("numbers", R"(["x",3])");
  EXPECT_EQ(kept.Dequeue(), 3);
}

TEST_F(More, RequestsOutliveTheProgram) {
  const Folder folder;
  std::vector<HttpRequest> sent;
  std::vector<Promise<HttpResponse>> answers;
  const HttpService inner = [&](HttpRequest request) {
    sent.push_back(std::move(request));
    answers.emplace_back(Main);
    return answers.back().GetFuture();
  };
  const auto files = [&] {
    const std::filesystem::directory_iterator all(folder.Path);
    return std::distance(begin(all), end(all));
  };
  const HttpService http = PersistentHttpService(Main, inner, folder.Path);
  const HttpRequest request{.Method = HttpRequestMethod::PUT,
                            .Uri = "https://a.example/",
                            .Headers = {{"authorization", "secret"}, {"X-Own", "1"}},
                            .Body = std::string("a\0b", 3),
                            .Timeout = 7};
  const auto done = http(request), cut = http(request);
  EXPECT_EQ(files(), 2);
  answers[0].Fail(std::make_exception_ptr(HttpServiceException("no")));
  cut.Cancel();
  EXPECT_EQ(files(), 1) << "a failure is an end, too";
  EXPECT_TRUE(Quorvel::Files::Write(folder.Path / "12", "{damaged"));

  PersistentHttpService(Main, inner, folder.Path);
  ASSERT_EQ(sent.size(), 3u);
  EXPECT_EQ(sent[2].Body, request.Body);
  EXPECT_EQ(sent[2].Method, request.Method);
  EXPECT_EQ(sent[2].Timeout, 7);
  EXPECT_EQ(sent[2].Headers, (HttpHeaders{{"X-Own", "1"}}));
  answers[2].Set(200, HttpHeaders(), "");
  PersistentHttpService(Main, inner, folder.Path);
  EXPECT_EQ(sent.size(), 3u);
  EXPECT_EQ(files(), 1) << "the damaged one is kept under another name";

  Quorvel::Json record = StoredFormOf(request);
  record.Set("Method", "POST");
  EXPECT_EQ(RequestFromStoredForm(record)->Method, HttpRequestMethod::POST) << "others write names";
  record.Set("Method", "POUR");
  EXPECT_FALSE(RequestFromStoredForm(record));
}

TEST_F(More, MessagesAreTextWithoutTheirKeys) {
  EXPECT_EQ(ToText(HttpRequest{.Method = HttpRequestMethod::POST,
                               .Uri = "https://a",
                               .Headers = {{"authorization", "token"}, {"B", "2"}, {"a", "1"}},
                               .Body = "text",
                               .Timeout = 5}),
            "{Method:POST,Uri:https://a,Timeout:5,IgnoreNetworkState:False,LoggingDisabled:False,"
            "Headers:{a:1,B:2},Body:text}");
  EXPECT_EQ(ToText(HttpResponse{404, {}, ""}), "{StatusCode:404,Headers:{},Body:}");
  EXPECT_EQ(CollectionText(std::vector<std::string>{"", "b"}), "{,b}");
}

TEST_F(More, StatusHandlersLeaveTheRestToTheLast) {
  std::string heard;
  const auto note = [&](char c) { return [&heard, c](const HttpResponse&) { heard += c; }; };
  for (const int status : {200, 300, 404, 503}) {
    StatusHandlers(CompletedFuture(Main, HttpResponse{.StatusCode = status, .Headers = {}, .Body = ""}))
        .OnStatus(200, 300, note('a'))
        .OnStatus({200, 404}, note('b'))
        .OnUnhandledStatus(note('c'));
  }
  EXPECT_EQ(heard, "abcbc");

  const auto answer = CompletedFuture(Main, HttpResponse{.StatusCode = 200});
  StatusHandlers(answer).OnStatus(404, note('d')).OnUnhandledStatus(note('e')).OnStatus(200, note('f'));
  StatusHandlers(answer).OnUnhandledStatus(note('g'));
  EXPECT_EQ(heard, "abcbcef") << "a second chain knows what the first one has handled";
}

TEST_F(More, AppStateFollowsThePauses) {
  AppStateMonitor monitor(Main);
  std::string heard;
  monitor.AppStateHandler.SubscribeForever([&](const AppState& state) { heard += state.Paused ? 'p' : 'r'; });
  Main.Resume(), Main.Pause(), Main.Pause(), Main.Resume();
  EXPECT_EQ(heard, "pr");
  EXPECT_FALSE(monitor.State().Paused);
}

TEST_F(More, StorageIsMeasuredWhereTheDataLies) {
  const Folder folder;
  StorageStatistics storage(folder.Path, Main);
  EXPECT_GT(storage.Total(), 0) << "before the first start has made the folder";
  EXPECT_LE(storage.Free(), storage.Total());
  const auto first = storage.AccessTimeSupport(), second = storage.AccessTimeSupport();
  Advance(1'501);
  EXPECT_TRUE(first.IsDone() && second.IsDone());
  EXPECT_FALSE(first.Exception());
  EXPECT_TRUE(std::filesystem::is_empty(folder.Path)) << "the test file is gone";
}

TEST_F(More, TheOtherWayOutKeepsOnlyGoodBodies) {
  struct Web : Quorvel::IWeb {
    std::uint64_t Send(Quorvel::WebRequest request, std::function<void(Quorvel::WebAnswer)> done) override {
      Sent = std::move(request);
      Done = std::move(done);
      return 1;
    }
    void Abort(std::uint64_t) override {}
    void Frame() override {}
    Quorvel::WebRequest Sent;
    std::function<void(Quorvel::WebAnswer)> Done;
  } web;
  NetworkState network({}, [this] { return Now; });
  const HttpService http =
      WithGlobals(WebClientHttpService(web, Main, network, 1'000), {{"A", "1"}, {"B", "1"}});
  const auto ask = [&](Quorvel::WebAnswer answer) {
    const auto future = http({.Uri = "https://a.example/", .Headers = {{"b", "own"}}});
    web.Done(std::move(answer));
    return future;
  };
  EXPECT_EQ(ask({.Status = 404, .Headers = {}, .Body = "page", .Error = ""}).Value().Body, "");
  EXPECT_EQ(ask({.Status = 200, .Headers = {}, .Body = "page", .Error = ""}).Value().Body, "page");
  EXPECT_EQ(web.Sent.Headers, (HttpHeaders{{"A", "1"}, {"b", "own"}}));
  EXPECT_EQ(MessageOf(ask({.Status = 0, .Headers = {}, .Body = "", .Error = "refused"}).Exception()),
            "The operation timed out");
  EXPECT_EQ(MessageOf(ask({.Error = "no address", .NotSent = true}).Exception()), "no address");
  EXPECT_EQ(MessageOf(http({.Headers = {{"if-modified-since", "once"}}}).Exception()),
            "\"If-Modified-Since\" is no date");
  const auto broken = http({.Method = HttpRequestMethod::POST,
                            .BodyFunc = [] -> std::string { throw std::runtime_error("no body"); }});
  EXPECT_EQ(MessageOf(broken.Exception()), "no body");
  EXPECT_THROW(std::rethrow_exception(broken.Exception()), HttpServiceException) << "so it is tried again";
}

TEST_F(More, ContextTellsWhatIsKnownAndComplainsOfTheRest) {
  CommonSettings settings;
  settings.ApplicationLocale = "en-US";
  settings.TimezoneOffset = 3'600'500;
  settings.AnalyticsMarket = AnalyticsMarket::Amazon;
  CommonContext context(settings, DeviceId(), Main);
  context.AddProvider(Externalize(CommonContextKey::PlayerId), "p1");
  int level = 1;
  context.AddProvider("currentLevel", [&] { return Quorvel::Json(level++); });
  const auto first = context.GetContextFuture().Value(), second = context.GetContextFuture().Value();
  EXPECT_EQ(first.Find("timezone")->Int(), 3600);
  EXPECT_EQ(first.Find("store")->Text(), "amazon");
  EXPECT_EQ(first.Find("playerId")->Text(), "p1");
  EXPECT_EQ(first.Find("currentLevel")->Int(), 1);
  EXPECT_EQ(second.Find("currentLevel")->Int(), 2);
  EXPECT_TRUE(Log->Texts.empty());
  context.AddProvider([] { return CommonContext::Values{{"platform", "Linux"}, {"ruvex", "r"}}; });
  EXPECT_EQ(context.GetContextFuture().Value().Find("platform")->Text(), "Linux");
  const std::string start = "CommonContext:Validation error for key '",
                    end = "': Missing required context key";
  EXPECT_EQ(Log->Texts,
            (Texts{start + "osVersion" + end, start + "deviceModel" + end, start + "deviceId" + end}));
}

TEST_F(More, LogServiceGetsEachLineUntilItHasIt) {
  const Folder folder;
  std::vector<Quorvel::Json> bodies;
  std::vector<Promise<HttpResponse>> answers;
  const HttpService http = [&](const HttpRequest& request) {
    static const Logger log("Kelvora.CommonSdk.Test");
    log.Error("a line about sending");
    bodies.push_back(Quorvel::Json::Parse(request.Body).value());
    answers.emplace_back(Main);
    return answers.back().GetFuture();
  };
  const auto context = [&] { return CompletedFuture(Main, Quorvel::Json("who")); };
  const LogServiceSettings settings{
      .Endpoint = "https://log.example/", .Folder = folder.Path, .CacheSize = 8};
  const Logger log("Kelvora.Test");
  const auto messages = [](const Quorvel::Json& body) {
    Texts texts;
    for (const auto& line : body["logs"].Items())
      texts.push_back(std::to_string(line["visits"].Int()) + line["level"].Text() + line["message"].Text());
    return texts;
  };
  const auto start = [&] {
    LoggerManager::AddWriter("Service", std::make_shared<ServiceLoggerWriter>(settings, http, Main, context));
  };
  start();
  log.Info("a"), log.Error("a"), log.Info("b");
  Advance(1);
  Advance(80), log.Info("c"), Advance(80), log.Info("d"), Advance(80);
  EXPECT_TRUE(bodies.empty()) << "it waits for silence";
  log.Info("e"), Advance(11);
  ASSERT_EQ(bodies.size(), 1u) << "but not for ever";
  EXPECT_EQ(messages(bodies[0]), (Texts{"2Errora", "1Infob", "1Infoc", "1Infod", "1Infoe"}));
  EXPECT_EQ(bodies[0]["context"].Text(), "who");

  log.Info("f");
  answers[0].Set(500, HttpHeaders(), "");
  Advance(1'000);
  EXPECT_EQ(bodies.size(), 1u);
  Advance(29'001);
  ASSERT_EQ(bodies.size(), 2u);
  EXPECT_EQ(messages(bodies[1]), messages(bodies[0]));

  Main.Pause();  // and then the program is killed
  LoggerManager::RemoveWriter("Service");
  Main.Resume();
  start();
  ASSERT_EQ(bodies.size(), 3u);
  EXPECT_EQ(bodies[2]["logs"].Items().size(), 5u);
  answers[2].Set(204, HttpHeaders(), "");
  Advance(101);
  ASSERT_EQ(bodies.size(), 4u);
  EXPECT_EQ(messages(bodies[3]), (Texts{"1Infof"}));
  answers[3].Set(400, HttpHeaders(), "");
  EXPECT_TRUE(std::filesystem::is_empty(folder.Path));

  for (int i = 0; i < 12; ++i) log.Info("{}", i);
  Advance(1), Advance(101);
  ASSERT_EQ(bodies.size(), 5u);
  EXPECT_EQ(bodies[4]["logs"].Items().size(), 9u);
  EXPECT_EQ(messages(bodies[4]).back(), "2ErrorCache maximum size exceeded, pruning oldest keys.");
  LoggerManager::RemoveWriter("Service");
}

TEST_F(More, LogServiceHearsWhatElseTheProgramWrites) {
  std::vector<Quorvel::Json> lines;
  const HttpService http = [&](const HttpRequest& request) {
    const auto body = Quorvel::Json::Parse(request.Body).value();
    lines = {body["logs"].Items().begin(), body["logs"].Items().end()};
    return CompletedFuture(Main, HttpResponse{.StatusCode = 200});
  };
  const auto context = [&] { return CompletedFuture(Main, Quorvel::Json()); };
  const LogServiceSettings settings{.Endpoint = "https://log.example/", .EngineLogs = true};
  LoggerManager::AddWriter(ServiceLoggerWriter::WriterId,
                           std::make_shared<ServiceLoggerWriter>(settings, http, Main, context));
  LoggerManager::AddCategory("Engine", LogLevel::Warn);
  Quorvel::Complaints heard;
  Quorvel::Log::Write(Quorvel::LogChannel::Message, "nobody wants this");
  Quorvel::Log::Write(Quorvel::LogChannel::Exception, "broken", "Board:Play");
  const Error error = std::make_exception_ptr(std::runtime_error("full"));
  Logger("Kelvora.Test").Log(LogLevel::Error, {.Exception = error, .Context = "order 7"}, "own");
  EXPECT_EQ(heard.TakeAll(), std::vector<std::string>{"broken"});
  Advance(1), Advance(101);
  LoggerManager::ClearCategories();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0]["category"].Text() + lines[0]["level"].Text() + lines[0]["stackTrace"].Text(),
            "EngineErrorBoard:Play");
  EXPECT_EQ(lines[1]["exception"].Text() + " " + lines[1]["logContext"].Text(), "full order 7");
  EXPECT_TRUE(lines[1]["path"].Text().ends_with("MoreTest.cpp"));
}

TEST(Identifiers, AreWrittenInEachStyleAndRecognised) {
  using enum StringCase;
  struct {
    const char *Text, *Snake, *Camel, *Both;
  } const cases[] = {
      {"HttpServer", "http_server", "HttpServer", "Http_Server"},
      {"HTTPServer", "httpserver", "Httpserver", "Httpserver"},
      {"myHTTPServer", "my_h_t_t_p_server", "MyHTTPServer", "My_H_T_T_P_Server"},
      {"value2Max", "value_2_max", "Value2Max", "Value_2_Max"},
      {" Foo Bar-baz", "foo_bar_baz", "FooBarBaz", "Foo_Bar_Baz"},
      {"FOO_BAR", "foo_bar", "FooBar", "Foo_Bar"},
      {"a__b", "a_b", "AB", "A_B"},
      {"userID42Name", "user_i_d_42_name", "UserID42Name", "User_I_D_42_Name"},
      {"", "", "", ""},
  };
  for (const auto& one : cases) {
    EXPECT_EQ(ToCase(one.Text, LowerSnakeCase), one.Snake);
    EXPECT_EQ(ToCase(one.Text, UpperCamelCase), one.Camel);
    EXPECT_EQ(ToCase(one.Text, CamelSnakeCase), one.Both);
  }
  EXPECT_EQ(ToCase("foo_bar", LowerCamelCase), "fooBar");
  EXPECT_EQ(ToCase("fooBar", UpperSnakeCase), "FOO_BAR");
  const std::map<std::string, std::optional<StringCase>> styles{
      {"Foo", UpperCamelCase},     {"fooBar", LowerCamelCase},  {"foo_bar", LowerSnakeCase},
      {"FOO_BAR", UpperSnakeCase}, {"Foo_Bar", CamelSnakeCase}, {"foo", std::nullopt},
      {"FOO", std::nullopt},       {"foo_Bar", std::nullopt},   {"Foo_", std::nullopt},
      {"Foo2", std::nullopt},      {"", std::nullopt}};
  for (const auto& [text, style] : styles) EXPECT_EQ(StringCaseOf(text), style) << text;
}

TEST(Console, GetsTroubleOnItsOwnChannel) {
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  ConsoleLoggerWriter console;
  for (const LogLevel level : {LogLevel::Info, LogLevel::Warn, LogLevel::None})
    console.Write({0, level, "A", "text", "Go", 7});
  std::fflush(stdout);
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "1970-01-01T00:00:00Z   INFO A.Go:7 text\n");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "1970-01-01T00:00:00Z   WARN A.Go:7 text\n");
}

TEST(Editor, FindsAGroupForEachPropertyThatItShows) {
  for (const ObjectEditorProperty& property : CommonSdkProperties) {
    EXPECT_TRUE(property.Hide || !property.Tooltip.empty()) << property.Property;
    EXPECT_EQ(std::ranges::count(CommonSdkGroups, property.Group, &ObjectEditorGroup::Name), 1)
        << property.Property;
  }
  PackageCatalogPrefs catalog{.HttpTimeout = -5};
  catalog.SetDefaults();
  EXPECT_EQ(catalog.HttpTimeout, 300'000);
}
