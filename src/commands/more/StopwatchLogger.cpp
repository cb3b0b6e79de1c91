#include "commands/more/StopwatchLogger.h"

#include <ranges>

#include "base/Clock.h"
#include "base/Log.h"
#include "core/services/DeveloperTools.h"

namespace Quorvel::StopwatchLogger {
namespace {

struct Stopwatch {
  std::int64_t Start = Clock::Steady();
  std::int64_t LastSpot = 0;  // milliseconds since the start
  std::size_t IntendLevel = 0;
  std::string Text;
};
std::optional<Stopwatch> running;

}  // namespace

bool IsLoggingAllowed() { return Service<IDeveloperTools>::Get() != nullptr; }

bool IsLogging() { return running.has_value(); }

void StartLogging() {
  if (IsLoggingAllowed()) running.emplace();
}

void StopLogging() { running.reset(); }

void AddEntry(std::string_view tag) {
  if (!running) return;
  if (tag.starts_with("End") && running->IntendLevel > 0) --running->IntendLevel;
  const std::int64_t total = Clock::Steady() - running->Start;
  running->Text +=
      std::string(running->IntendLevel, '\t') +
      fmt::format("SW: Reached '{}' after {} MS (Total: {})\n", tag, total - running->LastSpot, total);
  running->LastSpot = total;
  if (tag.starts_with("Start")) ++running->IntendLevel;
}

void PrintLog(bool separated) {
  if (!running) return;
  if (!separated) return Log::Message("{}", running->Text);
  for (const auto line : std::views::split(running->Text, '\n')) Log::Message("{}", std::string_view(line));
}

}  // namespace Quorvel::StopwatchLogger
