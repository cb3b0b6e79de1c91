/*
 * Formats a log entry as one line and writes it to the console stream its level selects.
 */
#include "sdk/common/more/ConsoleLoggerWriter.h"

#include <cstdio>

namespace Kelvora {

void ConsoleLoggerWriter::Write(const LogInfo& info) {
  if (info.Level == LogLevel::None) return;
  const std::string line = LineOf(info, Format) + "\n";
  std::fwrite(line.data(), 1, line.size(), info.Level >= LogLevel::Warn ? stderr : stdout);
}

}  // namespace Kelvora
