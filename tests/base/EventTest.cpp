/*
 * Checks that an event holds when its handlers change the list, throw, or destroy the event in the
 * middle of a call.
 */
#include <gtest/gtest.h>

#include "base/Event.h"
#include "base/Log.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

TEST(Event, HandlersMaySubscribeEndAndRaiseInsideACall) {
  auto event = std::make_unique<Event<int>>();
  std::string calls;
  Subscription second, late;
  const Subscription first = event->Subscribe([&](int depth) {
    calls += 'a';
    if (depth > 0) return;
    late = event->Subscribe([&](int) { calls += 'c'; });
    event->Raise(1);  // reaches a, b and the new c
    second.End();
  });
  second = event->Subscribe([&](int) { calls += 'b'; });
  event->Raise(0);
  // The outer call writes a, the inner one a, b and c; the outer one then passes over b, which has
  // ended, and c, which joined after it began.
  EXPECT_EQ(calls, "aabc");
}

TEST(Event, GoesOnAfterAThrowAndSurvivesItsOwnEnd) {
  auto event = std::make_unique<Event<>>();
  int calls = 0;
  Complaints heard;
  event->SubscribeForever([] { throw std::runtime_error("broken"); });
  event->SubscribeForever([&] { event.reset(); });
  // Still runs although the handler before it destroyed the event, so Raise must not rely on the
  // event itself afterwards.
  event->SubscribeForever([&] { ++calls; });
  event->Raise();
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(heard.TakeAll(), (std::vector<std::string>{"event handler: broken"}));
}

TEST(Event, KeepsNothingOfHandlersThatEndedBeforeItIsRaised) {
  Event<> event;
  const auto held = std::make_shared<int>();
  // Each subscription is dropped at once and so ends; if the event kept them all, the count would
  // be 1,001.
  for (int i = 0; i < 1000; ++i) static_cast<void>(event.Subscribe([held] {}));
  EXPECT_LT(held.use_count(), 20);
}
