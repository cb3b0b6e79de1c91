/*
 * Checks how long a NotBefore holds back: one pause is seen from moments around it, then from
 * saved values at the ends of the number range.
 */
#include <gtest/gtest.h>

#include "tests/kit/StoppedClock.h"

using namespace Quorvel;

TEST(Clock, WhatWaitsIsDueAfterItsPauseAndWhenTheClockThatNotedItRanAhead) {
  constexpr std::int64_t began = 1'700'000'000'000, pause = 20'000;
  StoppedClock clock(began);
  NotBefore next;
  EXPECT_TRUE(next.IsDue()) << "nobody has asked yet";
  next.Wait(pause);
  // A clock 1 behind the noted moment leaves 0, not 20,001.
  const struct {
    std::int64_t At, Left;
    const char* Why;
  } moments[] = {{began, pause, "just asked"},
                 {began + pause - 1, 1, "a moment too early"},
                 {began + pause, 0, "the pause is over"},
                 {began - 1, 0, "the clock was set back, by however little"},
                 {began - 365 * StoppedClock::Day, 0, "it would wait for a year"}};
  for (const auto& moment : moments) {
    clock.Now = moment.At;
    EXPECT_EQ(next.Left(), moment.Left) << moment.Why;
    EXPECT_EQ(next.IsDue(), moment.Left == 0) << moment.Why;
  }

  clock.Now = began;
  // Taking the smallest value from the clock, or adding the pause to the largest, overflows a
  // signed 64-bit number, so the answer must come without such sums.
  for (const std::int64_t stored :
       {std::numeric_limits<std::int64_t>::min(), std::int64_t{0}, std::numeric_limits<std::int64_t>::max()})
    EXPECT_TRUE(NotBefore(stored, pause).IsDue()) << "a save may hold any number";
}
