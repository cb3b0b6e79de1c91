#include <gtest/gtest.h>

#include "base/Log.h"

// Runs the tests of a folder. A warning or an error that a test did not expect fails it: those that do expect
// some switch the echo off meanwhile, with Log::SetEcho.
int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  const Quorvel::Subscription listener = Quorvel::Log::Listen([](const Quorvel::LogLine& line) {
    if (line.Channel != Quorvel::LogChannel::Message && Quorvel::Log::Echoes()) {
      ADD_FAILURE() << "logged, but not expected by Log::SetEcho(false): " << line.Text;
    }
  });
  return RUN_ALL_TESTS();
}
