#include "commands/CommandQueue.h"

#include "base/Errors.h"
#include "core/Logger.h"

namespace Quorvel {

CommandQueue& CommandQueue::Enqueue(const std::vector<CommandDelegate>& commands) {
  for (const CommandDelegate& command : commands) {
    if (!command) throw ArgumentNullError();
    commandDelegates_.push_back(command);
  }
  return *this;
}

bool CommandQueue::Update(double& deltaTime) {
  if (exception_) return false;
  if (deltaTime < 0) {
    Logger::Log(LogCode::CommandQueueDeltaTimeNegative, "deltaTime is expected to be positive",
                fmt::format("Value was {}.", deltaTime));
    return false;
  }
  if (updateRunning_) throw InvalidOperationError("Update can't be called recursively.");
  updateRunning_ = true;
  struct Leave {
    CommandQueue& Queue;
    double& DeltaTime;
    ~Leave() {
      Queue.updateRunning_ = false;
      DeltaTime = Queue.deltaTimeAccumulation_;
      if (!Queue.currentCommand_) Queue.deltaTimeAccumulation_ = 0;
    }
  } leave{*this, deltaTime};

  if (!Paused) {
    deltaTimeAccumulation_ += deltaTime;
    while (HasWork()) {
      if (!currentCommand_) {
        currentCommand_ = std::move(commandDelegates_.front());
        commandDelegates_.pop_front();
      }
      const CommandDelegate running = currentCommand_;
      try {
        if (!running(deltaTimeAccumulation_)) break;
      } catch (...) {
        exception_ = std::current_exception();
        throw;
      }
      currentCommand_ = {};
      if (Paused) break;
    }
  }
  isDone_ = !HasWork();
  return isDone_;
}

void CommandQueue::RunToEnd() {
  Update(std::numeric_limits<double>::max());
  OnRunToEnd.Raise();
}

void CommandScheduler::Add(CommandDelegate command) {
  if (!command) throw ArgumentNullError("command");
  queues_.emplace_back().Enqueue(std::move(command));
}

void CommandScheduler::Update(double deltaTime) {
  if (deltaTime < 0)
    throw ArgumentOutOfRangeError("deltaTime", deltaTime, "deltaTime is expected to be positive.");
  if (Paused) return;
  for (auto queue = queues_.begin(); queue != queues_.end();) {
    const auto next = std::next(queue);
    if (queue->Update(double(deltaTime))) queues_.erase(queue);
    queue = next;
  }
}

}  // namespace Quorvel
