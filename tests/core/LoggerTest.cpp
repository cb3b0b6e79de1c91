/*
 * Follows a log line from its raw text to the sinks. LogInfo parses the line, may lower its
 * severity, shortens it and decides whether it is repeated noise; Logger then keeps a history and
 * delivers records on the main thread, taking lines from other threads through a dispatcher. What
 * has been seen as noise, the history and the added sinks outlast a single call, so the order of
 * the steps within a test matters.
 */
#include <gtest/gtest.h>

#include <thread>

#include "base/CallStack.h"
#include "base/Log.h"
#include "core/Assert.h"
#include "core/Logger.h"
#include "core/services/MainThreadDispatcher.h"

namespace Quorvel {

// Must keep its own stack frame and a visible name, since the test expects it as the position of
// both lines. Inlined, it would vanish from the stack.
[[gnu::noinline]] void WriteALine() {  // a name that the program exports
  Logger::Log(LogCode::None, "where am I");
  Assert::IsTrue(false);
}

namespace {

LogInfo Classified(std::string_view line, LogSeverity type = LogSeverity::Error,
                   std::string_view stack = "") {
  return LogInfo(line, stack, type, true, 200);
}

TEST(LogInfo, ReadsTheLoggersOwnLines) {
  // The message holds brackets of its own, so the parser must not stop at the first closing one.
  // The code also lowers the default Error to a Warning.
  const LogInfo http = Classified("[logCode:HttpError]:[logMessage:got [404]]:[logDetails:]");
  EXPECT_EQ(http.LogCode, LogCode::HttpError);
  EXPECT_EQ(http.Type, LogSeverity::Warning);
  EXPECT_EQ(http.Message, "got [404]");
  EXPECT_EQ(http.Details, "");

  // A number without a name is kept as the code, while an unknown name below makes the whole line
  // an ordinary message.
  const LogInfo unnamed = Classified("[logCode:99]:[logMessage:a]:[logDetails:b]", LogSeverity::Log);
  EXPECT_EQ(static_cast<int>(unnamed.LogCode), 99);
  EXPECT_EQ(unnamed.Type, LogSeverity::Log);
  EXPECT_EQ(unnamed.Details, "b");

  const std::string unknown = "[logCode:Nonsense]:[logMessage:a]:[logDetails:b]";
  EXPECT_EQ(Classified(unknown).LogCode, LogCode::None);
  EXPECT_EQ(Classified(unknown).Message, unknown);
}

TEST(LogInfo, CutsLongLinesButStillKnowsSome) {
  const std::string frame = "[logCode:HttpError]:[logMessage:]:[logDetails:]";
  // Pads the message until the line has exactly the given length, which must not be below that of
  // the frame, or the unsigned subtraction wraps.
  const auto line = [&](std::size_t length) {
    return std::string(frame).insert(frame.find("]:[logDetails"), std::string(length - frame.size(), 'x'));
  };
  // 200 characters just fit. At 201 the end is cut off, the pattern no longer matches and the code
  // is lost, yet a cut BackupException line is still recognised by its start.
  EXPECT_EQ(Classified(line(200)).LogCode, LogCode::HttpError);
  const LogInfo cut = Classified(line(201));
  EXPECT_EQ(cut.LogCode, LogCode::None);
  EXPECT_EQ(cut.PlainMessage, line(201).substr(0, 200) + "...");
  EXPECT_EQ(Classified("[logCode:BackupException]" + std::string(300, 'x')).LogCode,
            LogCode::BackupException);
  EXPECT_EQ(Classified(std::string(300, ' ')).PlainMessage.size(), 300u);
}

TEST(LogInfo, LetsNoisePassOnce) {
  EXPECT_FALSE(Classified("[logCode:BillingDisabled]:[logMessage:a]:[logDetails:]").IgnoreLog);
  // The message differs from the one before, so this noise is counted by its code alone.
  EXPECT_TRUE(Classified("[logCode:BillingDisabled]:[logMessage:b]:[logDetails:]").IgnoreLog);

  const LogInfo first = Classified("10:00Z   WARN Kelvora.Shop.Open:12 slow", LogSeverity::Warning);
  EXPECT_FALSE(first.IgnoreLog || first.Message);
  // Only the time differs from the first line, and it does not make the line new.
  EXPECT_TRUE(Classified("10:01Z   WARN Kelvora.Shop.Open:12 slow", LogSeverity::Warning).IgnoreLog);

  const std::string glyph = "The character with Unicode value \\u2764 was not found";
  EXPECT_TRUE(Classified(glyph).IgnoreLog);
  // With the switch off, glyph warnings are ignored outright; with it on, a text passes once. It
  // is shared state, so it is turned off again below.
  Logger::LogGlyphWarnings = true;
  EXPECT_FALSE(Classified(glyph + "!").IgnoreLog);
  EXPECT_TRUE(Classified(glyph + "!").IgnoreLog);
  Logger::LogGlyphWarnings = false;

  const auto passes = [](std::string_view line, std::string_view stack) {
    return !Classified(line, LogSeverity::Warning, stack).IgnoreLog;
  };
  // After a failed load each message passes once, so a and b are separate. After a thrown one the
  // stack alone decides, and d is ignored because c has passed.
  EXPECT_TRUE(passes("a: missing", FailedLoadStack) && passes("b: missing", FailedLoadStack));
  EXPECT_FALSE(passes("a: missing", FailedLoadStack));
  EXPECT_TRUE(passes("c: threw", ThrownLoadStack));
  EXPECT_FALSE(passes("d: threw", ThrownLoadStack));

  for (const char* line :
       {"failed: Kelvora.CommonSdk.Logging",
        "10:00Z  ERROR Kelvora.AnalyticsSdk.AnalyticsSender.Send:9 An error occurred sending an event"}) {
    const LogInfo sending = Classified(line);
    EXPECT_EQ(sending.LogCode, LogCode::AvroAnalyticsSendingError);
    EXPECT_EQ(sending.Type, LogSeverity::Log);
  }
}

TEST(LogInfo, NamesTheCallerByItsStack) {
  const LogInfo info = Classified("x", LogSeverity::Error,
                                  "Quorvel.Logger:Log\nstd:sort\nQuorvel.Board:Play\nQuorvel.Game:Tap\n");
  // The position skips the logger's own frame and the std one to reach the caller. The formatted
  // stack drops only the logger's frame, and keeps at most six, as the next case shows.
  EXPECT_EQ(info.Position(), "Quorvel.Board:Play");
  EXPECT_EQ(info.GetFormattedCallstack(), "std:sort\nQuorvel.Board:Play\nQuorvel.Game:Tap\n\n");
  EXPECT_EQ(Classified("x", LogSeverity::Error, "1\n2\n3\n4\n5\n6\n7").GetFormattedCallstack(),
            "1\n2\n3\n4\n5\n6\n");
  // Return type, parameters, template arguments and the lambda's own part are dropped; the last
  // scope mark becomes a colon and the others dots. A name without a scope keeps an empty one, as
  // in ":main".
  EXPECT_EQ(FrameName("Quorvel::Board::TryPlay(int)::{lambda(int)#1}::operator()(int) const"),
            "Quorvel.Board:TryPlay");
  EXPECT_EQ(FrameName("void Quorvel::Assertions::Assert::AreEqual<int, std::pair<int, int> >(int const&)"),
            "Quorvel.Assertions.Assert:AreEqual");
  EXPECT_EQ(FrameName("main"), ":main");
}

struct Sink : ILogger {
  std::vector<std::string> Messages, Positions;
  // Runs after the record is stored, so a hook that logs or throws does not lose the line that set
  // it off.
  std::function<void()> OnLog;
  void Log(const LogInfo& record) override {
    Messages.push_back(record.Message.value_or(""));
    Positions.push_back(record.Position());
    if (OnLog) OnLog();
  }
};

struct Dispatcher : IMainThreadDispatcher {
  // Holds the actions until the test runs them, which shows that nothing is delivered before that.
  std::vector<std::function<void()>> Queue;
  void Enqueue(std::function<void()> action) override { Queue.push_back(std::move(action)); }
  Service<IMainThreadDispatcher> Provided{*this};
};

// The logger lives as long as the process, so one test tells its whole story.
TEST(Logger, KeepsAHistoryAndDeliversOnTheMainThread) {
  Log::SetEcho(false);
  Logger::Start({});
  // Without a main thread a line is dropped, and the report about that does not report itself.
  int lines = 0;
  const Subscription listening = Log::Listen([&](const LogLine&) { ++lines; });
  Logger::Log(LogCode::None, "too early");
  EXPECT_EQ(lines, 2);

  Logger::Start();
  EXPECT_TRUE(Logger::IsMainThread());
  // Writes 0 to 100, one more than the history holds, so the replay to a new sink starts at 1. The
  // line logged during the replay must not slip into it, hence exactly 100 messages ending in 100.
  for (int i = 0; i < 101; ++i) Logger::Log(LogCode::None, std::to_string(i));
  const auto sink = std::make_shared<Sink>();
  sink->OnLog = [&] {
    sink->OnLog = nullptr;
    Logger::Log(LogCode::None, "from within the replay");
  };
  Logger::AddLogger(sink);
  ASSERT_EQ(sink->Messages.size(), 100u);
  EXPECT_EQ(sink->Messages.front(), "1");
  EXPECT_EQ(sink->Messages.back(), "100");

  sink->Messages.clear();
  const auto writeElsewhere = [](std::string text) {
    std::thread([text] { Logger::Log(LogCode::None, text); }).join();
  };
  // No dispatcher exists yet, so this line is dropped and not saved up: the queue below holds just
  // the later one.
  writeElsewhere("nobody takes this");
  Dispatcher dispatcher;
  writeElsewhere("from a worker");
  EXPECT_TRUE(sink->Messages.empty());
  ASSERT_EQ(dispatcher.Queue.size(), 1u);
  dispatcher.Queue[0]();
  EXPECT_EQ(sink->Messages, std::vector<std::string>{"from a worker"});

  sink->Messages.clear();
  sink->OnLog = [&] {
    sink->OnLog = nullptr;
    throw std::runtime_error("full disk");
  };
  Logger::Log(LogCode::None, "broken");
  // The exception does not reach the caller of Log; it becomes a line of its own, which the same
  // sink receives.
  EXPECT_EQ(sink->Messages, (std::vector<std::string>{"broken", "Exception in Logger.EngineLog: full disk"}));

  sink->Positions.clear();
  WriteALine();
  EXPECT_EQ(sink->Positions, std::vector<std::string>(2, "Quorvel:WriteALine"));

  // Two sinks that answer every line, one of them in trouble, come to rest.
  const auto other = std::make_shared<Sink>();
  other->OnLog = [] { Logger::Log(LogCode::None, "heard"); };
  Logger::AddLogger(other);
  sink->OnLog = [] {
    Logger::Log(LogCode::None, "lost");
    throw std::runtime_error("full disk");
  };
  other->Messages.clear();
  sink->Messages.clear();
  Logger::Log(LogCode::None, "hello");
  // The exact counts pin down where the answers stop. If every answer could set off another, the
  // call above would never return.
  EXPECT_EQ(std::ranges::count(other->Messages, "lost"), 2)
      << fmt::format("{}", fmt::join(other->Messages, "; "));
  EXPECT_EQ(std::ranges::count(sink->Messages, "heard"), 1)
      << fmt::format("{}", fmt::join(sink->Messages, "; "));
  // The logger outlives this test, so later lines must not set off these hooks.
  sink->OnLog = other->OnLog = nullptr;
  Log::SetEcho(true);
}

}  // namespace
}  // namespace Quorvel
