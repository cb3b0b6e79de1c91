#pragma once

#include <map>
#include <mutex>
#include <vector>

#include "base/Event.h"
#include "sdk/common/Executor.h"

namespace Kelvora {

// Where all of the service libraries runs: the program calls Frame once in each of its frames, and tells of
// pauses. First the actions that were posted since the last pass, then the timers that are due. What they
// post waits for the next pass. One that throws is logged, and the next one runs.
class MainThread : public Executor {
 public:
  // The clock counts steadily, also while the device sleeps, so that a changed wall clock neither stops
  // time-outs nor sets them all off.
  using SteadyClock = std::function<std::int64_t()>;
  explicit MainThread(SteadyClock clock = {}, int framesPerCheck = 1);
  ~MainThread() override { Close(); }

  void Post(std::function<void()> action) override;
  std::function<void()> PostAfter(std::int64_t milliseconds, std::function<void()> action) override;

  void Frame();
  void Pause();
  void Resume();
  bool IsPaused() const { return isPaused_; }
  Quorvel::Event<> OnPause, OnResume;  // only when the state changes

 private:
  struct Timers;

  SteadyClock clock_;
  const int framesPerCheck_;
  int frames_ = 0;
  bool isPaused_ = false;
  std::mutex lock_;  // of what was posted
  std::vector<std::function<void()>> posted_;
  std::shared_ptr<Timers> timers_;
};

}  // namespace Kelvora
