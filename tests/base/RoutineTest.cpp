/*
 * Checks that a Routine runs its steps, waits and inner routines as one command, called repeatedly
 * with the time that has passed.
 */
#include <gtest/gtest.h>

#include "base/Routine.h"

using namespace Quorvel;

namespace {

// Takes the time it needs out of deltaTime and leaves the rest to what follows; returns true when
// the wait is over.
CommandDelegate Wait(double seconds) {
  return [seconds, passed = 0.0](double& deltaTime) mutable {
    passed += deltaTime;
    deltaTime = std::max(0.0, passed - seconds);
    return passed >= seconds;
  };
}

Routine Inner(std::string* log) {
  *log += 'b';
  co_yield Wait(0.5);
  *log += 'c';
}

Routine Outer(std::string* log) {
  *log += 'a';
  co_yield Inner(log);
  *log += 'd';
  // A null command ends the current call, so e waits for the next one.
  co_yield nullptr;
  *log += 'e';
}

Routine TicksItself(CommandDelegate* self) {
  double none = 0;
  (*self)(none);
  co_return;
}

}  // namespace

TEST(Routine, RunsPartsInOrderAndHandsOnTheTimeLeft) {
  std::string log;
  const CommandDelegate command = Outer(&log);
  EXPECT_EQ(log, "");
  double time = 0.4;
  EXPECT_FALSE(command(time));
  EXPECT_EQ(log, "ab");
  time = 0.4;
  EXPECT_FALSE(command(time));
  // 0.4 and 0.4 make 0.8, so the wait of 0.5 leaves 0.3 and the steps behind it run in the same
  // call.
  EXPECT_EQ(log, "abcd");
  time = 0.25;
  EXPECT_TRUE(command(time));
  EXPECT_EQ(log, "abcde");
  EXPECT_EQ(time, 0.25);
}

TEST(Routine, RefusesToBeTickedFromInsideItself) {
  CommandDelegate command;
  command = TicksItself(&command);
  double time = 0;
  EXPECT_THROW(command(time), std::logic_error);
}
