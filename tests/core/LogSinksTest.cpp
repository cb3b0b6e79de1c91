/*
 * Sends the same log records to the analytics and crash-report sinks and checks what each passes
 * on, then checks the file sink on disk. Receivers plays both services, so one object shows where
 * a record ended up. Its lists grow over the whole first test, which makes the later counts
 * include earlier records.
 */
#include <gtest/gtest.h>

#include "base/Files.h"
#include "base/Log.h"
#include "core/LogSinks.h"

namespace Quorvel {
namespace {

struct Receivers : IAnalyticsLog, ICrashReporter {
  std::vector<LogEvent> Events;
  std::vector<std::string> Lines, Exceptions;
  OrderedMap<std::string, std::string> Data;
  void FireLogEvent(const LogEvent& event) override { Events.push_back(event); }
  void Log(const std::string& line) override { Lines.push_back(line); }
  void RecordException(const std::string& message, const std::string& stackTrace,
                       const OrderedMap<std::string, std::string>& data) override {
    Exceptions.push_back(message + "|" + stackTrace);
    Data = data;
  }
};

TEST(LogSinks, SendEachKindOfRecordToWhereItBelongs) {
  Receivers receivers;
  LoggerAnalytics analytics(&receivers);
  LoggerCrashlytics crashes(receivers);
  const auto log = [&](const std::string& line, LogSeverity type) {
    // The limit of 500 matters: the crash line below is 203 characters long, and a limit of 200
    // would cut it and lose its code and details.
    const LogInfo record(line, "Quorvel.Board:Play", type, true, 500);
    analytics.Log(record);
    crashes.Log(record);
  };
  log("plain", LogSeverity::Log);
  EXPECT_TRUE(receivers.Events.empty());
  ASSERT_EQ(receivers.Lines.size(), 1u);
  EXPECT_EQ(receivers.Lines[0],
            "Type: Log\nLogCode: None\nMessage: plain\nDetails: \nCameFromMainThread: True\n"
            "Position: Quorvel.Board:Play\nEngineCallStack: Quorvel.Board:Play\n"
            "CallStack: Quorvel.Board:Play\n");

  const std::string crash(150, 'c');
  log("[logCode:IOSCrashReport]:[logMessage:" + crash + "]:[logDetails:d]", LogSeverity::Exception);
  // Still one: an exception is recorded as such and not also written as a plain line.
  EXPECT_EQ(receivers.Lines.size(), 1u);
  // For this code the message is itself the stack trace, so it appears in both places instead of
  // the caller's stack.
  EXPECT_EQ(receivers.Exceptions, std::vector<std::string>{crash + "|" + crash});
  EXPECT_EQ(receivers.Data, (OrderedMap<std::string, std::string>{{"Type", "Exception"},
                                                                  {"Code", "IOSCrashReport"},
                                                                  {"Details", "d"},
                                                                  {"Position", "Quorvel.Board:Play"},
                                                                  {"IsMainThread", "True"}}));
  ASSERT_EQ(receivers.Events.size(), 1u);
  // Analytics cuts the message to 100 of its 150 characters but keeps the stack trace whole.
  EXPECT_EQ(receivers.Events[0].Message, crash.substr(0, 100));
  EXPECT_EQ(receivers.Events[0].StackTrace, crash);

  log("Unavailable product x", LogSeverity::Error);  // passes once, without a message
  EXPECT_FALSE(receivers.Events[1].Message || receivers.Events[1].Details);
  // The repeat is ignored, so the event count stays at 2.
  log("Unavailable product x", LogSeverity::Error);
  EXPECT_EQ(receivers.Events.size(), 2u);
}

TEST(LogSinks, WriteAFileThatReplacesTheLastOne) {
  Logger::Start();
  Files::SetPersistentFolder(testing::TempDir());
  for (const char* text : {"first run", "second run"}) {
    // The file object ends with each round, so it is closed before the next one opens the same
    // path and before the text is read back. The second run starts the file afresh.
    LoggerFile file("log.txt", true);
    file.Log(LogInfo(text, "Quorvel.A:B", LogSeverity::Warning, true, 200));
    file.Log("a line");
  }
  EXPECT_EQ(Files::Read(Files::PersistentFolder() / "log.txt"),
            "Warning: [:True] - second run\nQuorvel.A:B\n\na line\n");
  std::filesystem::remove(Files::PersistentFolder() / "log.txt");
  EXPECT_THROW(LoggerFile("missing/folder/log.txt", false), std::runtime_error);
  // The folder is shared by the whole process, so it is put back for other tests.
  Files::SetPersistentFolder(".");
}

}  // namespace
}  // namespace Quorvel
