#pragma once

#include "sdk/common/Log.h"

namespace Kelvora {

// For programs without a log of their own: warnings and errors to standard error, the rest to standard
// output.
//
//   LoggerManager::AddWriter("Console", std::make_shared<ConsoleLoggerWriter>());
struct ConsoleLoggerWriter : LogWriter {
  void Write(const LogInfo& info) override;
  std::string Format{DefaultLogFormat};
};

}  // namespace Kelvora
