#include <gtest/gtest.h>

#include "sdk/common/Log.h"

namespace Kelvora {
namespace {

// Tests hand the log to writers of their own. The next one finds the program's again.
struct OwnLog : testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override { usual_ = LoggerManager::Writers(); }
  void OnTestEnd(const testing::TestInfo&) override {
    LoggerManager::ClearWriters();
    for (const auto& [id, writer] : usual_) LoggerManager::AddWriter(id, writer);
    LoggerManager::SetDefaultLogLevel(LogLevel::Info);
    LoggerManager::ClearCategories();
    LoggerManager::SetLogFilter({});
  }
  LoggerManager::LogWriters usual_;
};
[[maybe_unused]] const bool isListening = [] {
  testing::UnitTest::GetInstance()->listeners().Append(new OwnLog);  // which owns it
  return true;
}();

}  // namespace
}  // namespace Kelvora
