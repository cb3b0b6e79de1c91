#pragma once

#include "sdk/common/Future.h"
#include "sdk/common/Http.h"

namespace Kelvora {

struct NativeExecutorException : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Asks the platform's own code for something that it answers later, in one message: "KEY:0:answer", or
// "KEY:1:reason" when it failed. On the main thread.
class NativeExecutor {
 public:
  explicit NativeExecutor(Executor& executor) : executor_(executor) {}
  ~NativeExecutor();
  NativeExecutor(const NativeExecutor&) = delete;

  // `start` passes the key on. When it throws, that is the failure.
  Future<std::string> ExecuteAsync(std::int64_t timeoutMilliseconds,
                                   const std::function<void(const std::string& key)>& start);
  // The same for an answer in JSON.
  template <class T>
  Future<T> ExecuteAsync(std::int64_t timeoutMilliseconds,
                         const std::function<void(const std::string& key)>& start) {
    return ExecuteAsync(timeoutMilliseconds, start).Then([](const std::string& text) {
      return ReadJson<T>(HttpResponse{.StatusCode = 200, .Headers = {}, .Body = text});
    });
  }
  void ReceiveNativeMessage(std::string_view message);

 private:
  struct Request {
    Promise<std::string> Answer;
    std::function<void()> StopTimeout;
  };
  std::optional<Request> Take(std::string_view key);

  Executor& executor_;
  std::map<std::string, Request, std::less<>> pendingAsyncRequests_;
};

}  // namespace Kelvora
