#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <typeinfo>

namespace Kelvora {

using Error = std::exception_ptr;
std::string MessageOf(const Error& error);
std::string TypeNameOf(const Error& error);  // "std::runtime_error"
std::string TypeNameOf(const std::type_info& type);
bool IsCancelled(const Error& error);  // as at the end of the services, which is no fault

// Somebody gave up waiting. It is no std::exception on purpose: code that tries again after any failure must
// not go on after this one.
struct FutureCancelledException {};
struct TimeoutException : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Runs work on the main thread, never inside the call.
class Executor {
 public:
  Executor();
  virtual ~Executor() = default;
  // In the next pass of the pump, in order. The only function of the service libraries for other threads.
  virtual void Post(std::function<void()> action) = 0;
  // In the first pass more than so many milliseconds from now. The answer takes it back.
  virtual std::function<void()> PostAfter(std::int64_t milliseconds, std::function<void()> action) = 0;

  // Cancels every future that still waits, so that nothing stays behind when the program ends.
  void Close();

 protected:
  friend struct Pending;
  struct Futures;
  std::shared_ptr<Futures> futures_;
};

// What the executor knows of a future that isn't settled yet.
struct Pending {
  explicit Pending(Executor& executor);
  virtual ~Pending();
  Pending(const Pending&) = delete;
  virtual void Abandon() = 0;  // settles it as cancelled
  void Remember(std::weak_ptr<Pending> self);

 protected:
  void Forget();  // it has settled

 private:
  std::shared_ptr<Executor::Futures> list_;
};

}  // namespace Kelvora
