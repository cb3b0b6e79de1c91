#include <gtest/gtest.h>

#include "commands/CommandBehaviour.h"
#include "engine/Engine.h"
#include "tests/kit/Complaints.h"
#include "view/LevelViews.h"
#include "view/RecordGuard.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

class LockHolder : public UndoView {
  COMPONENT_BODY(LockHolder)
 public:
  Routine Show(std::shared_ptr<const Result::UndoResult>) override { co_return; }
};

Routine LongProcess(std::string* log, char name) {
  *log += name;
  co_yield Commands::WaitForSeconds(0.05);
  *log += static_cast<char>(name - 'a' + 'A');
}

Routine Broken() {
  co_yield Commands::WaitForFrames(1);
  throw MissingView("there is no card 3");
}

struct Locks : testing::Test {
  Engine World;
  LockHolder& View = World.CreateObject("undo").Add<LockHolder>();
  std::string Played;
  void Wait(int frames) {
    for (int i = 0; i < frames; ++i) World.Step(0.02);
  }
};

}  // namespace

COMPONENT(LockHolder, ViewCore)

TEST_F(Locks, LongProcessesRunOneAfterTheOther) {
  View.StartRoutine(View.BlockForLongSingleQueuedProcess(LongProcess(&Played, 'a')));
  View.StartRoutine(View.BlockForLongSingleQueuedProcess(LongProcess(&Played, 'b')));
  EXPECT_EQ(Played, "a");
  EXPECT_TRUE(View.IsLockedForCriticalLongProcess());
  EXPECT_TRUE(View.IsBlockedForLongProcess());
  Wait(10);
  EXPECT_EQ(Played, "aAbB");
  EXPECT_FALSE(View.IsLockedForCriticalLongProcess());
  EXPECT_FALSE(View.IsBlockedForLongProcess());
}

TEST_F(Locks, AProcessThatIsDroppedHalfWayLetsGo) {
  RoutineHandle first = View.StartRoutine(View.BlockForLongSingleQueuedProcess(LongProcess(&Played, 'a')));
  Wait(1);
  first.Stop();
  Wait(1);
  EXPECT_FALSE(View.IsLockedForCriticalLongProcess());
  EXPECT_FALSE(View.IsBlockedForLongProcess());
  double time = 0;
  EXPECT_TRUE(View.WaitForProcessing()(time));
}

TEST_F(Locks, BlocksThatOverlapAreCounted) {
  double time = 0.01;
  const CommandDelegate longer = View.BlockForLongProcess(Commands::WaitForSeconds(1));
  const CommandDelegate shorter = View.BlockForLongProcess(Commands::WaitForSeconds(0.1));
  longer(time);
  shorter(time = 0.01);
  EXPECT_FALSE(View.IsLockedForCriticalLongProcess());  // taps still count
  EXPECT_TRUE(shorter(time = 0.1));
  EXPECT_TRUE(View.IsBlockedForLongProcess());
  EXPECT_TRUE(longer(time = 1));
  EXPECT_FALSE(View.IsBlockedForLongProcess());
}

TEST_F(Locks, ARecordThatBreaksLetsTheNextOneFollow) {
  Complaints heard;
  View.StartRoutine(View.BlockForLongSingleQueuedProcess(GuardRecord(Broken(), ResultKind::Bomb)));
  View.StartRoutine(View.BlockForLongSingleQueuedProcess(LongProcess(&Played, 'a')));
  View.StartRoutine(SkipRecord(nullptr, View));
  Wait(10);
  EXPECT_EQ(Played, "aA");
  EXPECT_FALSE(View.IsLockedForCriticalLongProcess());
  EXPECT_EQ(heard.TakeAll(), (std::vector<std::string>{"No suitable method found for '' in 'LockHolder'",
                                                       "Bomb is not shown to its end: there is no card 3"}));
}
