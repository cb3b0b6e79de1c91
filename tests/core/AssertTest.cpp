/*
 * Checks that a failed assertion writes one log line naming the call and its source line, then
 * lets the program go on, and that a passing one never builds its note. The first test collects
 * lines through a Log subscription and compares them, in order, with texts built beside the calls.
 */
#include <gtest/gtest.h>

#include "base/Log.h"
#include "core/Assert.h"

namespace Quorvel {
namespace {

TEST(Assert, WritesOneLineThatNamesTheCallAndGoesOn) {
  std::vector<LogLine> lines;
  const Subscription listening = Log::Listen([&](const LogLine& line) { lines.push_back(line); });
  Log::SetEcho(false);
  const int* absent = nullptr;
  const int number = 4;
  const auto here = [](std::string text, unsigned line) { return text + " at line " + std::to_string(line); };
  std::vector<std::string> expected;

  Assert::AreEqual(3, number);
  // The offset ties this to the call directly above, so a line put between them breaks the test;
  // the wrapped IsNotNull case below needs 2.
  expected.push_back(here("Assertion failure. Values are not equal.\nExpected: 4 == 3", __LINE__ - 1));
  Assert::AreNotEqual(std::string("a"), "a");
  expected.push_back(here("Assertion failure. Values are equal.\nExpected: a != a", __LINE__ - 1));
  Assert::IsNotNull(absent, "analytics != null");
  expected.push_back(here(
      "analytics != null\nAssertion failure. Value was Null\nExpected: Value was not Null", __LINE__ - 2));
  Assert::IsNull(&number);
  expected.push_back(here("Assertion failure. Value was not Null\nExpected: Value was Null", __LINE__ - 1));
  Assert::IsTrue(number == 3, [&] { return "number " + std::to_string(number); });
  expected.push_back(here("number 4\nAssertion failure. Value was False\nExpected: True", __LINE__ - 1));
  Assert::IsFalse(number == 4);
  expected.push_back(here("Assertion failure. Value was True\nExpected: False", __LINE__ - 1));
  // The comparer gets the second argument first: 4 < 5 holds, so nothing is logged and no text is
  // expected.
  Assert::AreEqual(5, number, "digits", [](int actual, int wanted) { return actual < wanted; });

  Log::SetEcho(true);
  // Stops here on a mismatch, since the loop indexes both vectors.
  ASSERT_EQ(lines.size(), expected.size());
  for (std::size_t i = 0; i < lines.size(); ++i) {
    EXPECT_EQ(lines[i].Text, expected[i]);
    EXPECT_EQ(lines[i].Channel, LogChannel::Assertion);
  }
}

TEST(Assert, BuildsNoTextWhileAllIsWell) {
  int built = 0;
  // The comma operator counts the call before handing back the text.
  const auto note = [&] { return ++built, std::string("never"); };
  Assert::IsTrue(true, note);
  Assert::AreEqual(std::size_t{3}, 3, note);
  Assert::AreEqual(true, true, note);
  Assert::AreEqual('a', 'a', note);
  Assert::IsNull(std::optional<int>(), note);
  EXPECT_EQ(built, 0);
}

}  // namespace
}  // namespace Quorvel
