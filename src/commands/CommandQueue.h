#pragma once

#include <deque>
#include <list>

#include "base/CommandDelegate.h"
#include "base/Event.h"

namespace Quorvel {

// Runs commands one after the other. Time that a command leaves over flows into the next one in the same
// tick.
//
// A command that throws makes the queue fail for good: the exception passes to the caller, and every later
// update does nothing. A queue must not be updated from inside one of its commands, but commands may append
// to it.
class CommandQueue {
 public:
  CommandQueue() = default;
  CommandQueue(const CommandQueue&) = delete;

  CommandQueue& Enqueue(const std::vector<CommandDelegate>& commands);
  template <std::convertible_to<CommandDelegate>... C>
  CommandQueue& Enqueue(C&&... commands) {
    return Enqueue(std::vector<CommandDelegate>{CommandDelegate(std::forward<C>(commands))...});
  }

  // True when nothing is queued or running any more; `deltaTime` then holds the time that was left over.
  bool Update(double& deltaTime);
  bool Update(double&& deltaTime) { return Update(deltaTime); }
  void Process() { Update(0.0); }  // runs what needs no time

  // Gives the queue endless time. Commands that wait for frames or conditions still stop it there: who needs
  // the queue empty repeats this until IsDone, over as many frames as it takes.
  void RunToEnd();

  bool Paused = false;                     // time given meanwhile is dropped
  bool IsDone() const { return isDone_; }  // of the last update: false before the first one
  // Unlike IsDone this also counts commands queued since the last update.
  bool HasWork() const { return static_cast<bool>(currentCommand_) || !commandDelegates_.empty(); }
  bool Updating() const { return updateRunning_; }
  double DeltaTimeAccumulation() const { return deltaTimeAccumulation_; }
  Event<> OnRunToEnd;

 private:
  std::deque<CommandDelegate> commandDelegates_;
  CommandDelegate currentCommand_;
  double deltaTimeAccumulation_ = 0;
  bool isDone_ = false;
  bool updateRunning_ = false;
  std::exception_ptr exception_;
};

// Runs commands side by side, each with the full step.
class CommandScheduler {
 public:
  void Add(CommandDelegate command);
  void Update(double deltaTime);
  bool Paused = false;

 private:
  std::list<CommandQueue> queues_;
};

}  // namespace Quorvel
