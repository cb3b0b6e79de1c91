#pragma once

#include <memory>

#include "base/Web.h"

namespace Quorvel {

// Answers the hosts "local" and "*.local" inside the program, and hands all other requests on. Requests to
// these hosts never reach a network: one that nobody serves ends with an error.
class WebInProcess : public IWeb {
 public:
  // Gives the answer, now or later, once, on the main thread. One that never does leaves the request to its
  // time limit.
  using Reply = std::function<void(WebAnswer)>;
  using Server = std::function<void(const WebRequest& request, const WebAddress& address, Reply reply)>;

  // `steady` gives milliseconds for the time limits; tests step it by hand.
  explicit WebInProcess(std::unique_ptr<IWeb> outside, std::function<std::int64_t()> steady = {});
  ~WebInProcess() override;

  static bool IsLocal(std::string_view host);

  // "local", "names.local", or "*.local" for all that have no server of their own. The last one given holds.
  void Serve(const std::string& host, Server server);

  // Asked before each answer. One may end the program, and with it all that the next ones are for.
  std::function<bool()> IsOver = [] { return false; };

  std::uint64_t Send(WebRequest request, std::function<void(WebAnswer)> done) override;
  void Abort(std::uint64_t request) override;
  void Frame() override;

 private:
  struct Exchange;

  void Ask(const std::shared_ptr<Exchange>& exchange);

  std::unique_ptr<IWeb> outside_;
  std::function<std::int64_t()> steady_;
  std::map<std::string, Server, IgnoringCase> servers_;
  std::uint64_t last_;
  std::map<std::uint64_t, std::shared_ptr<Exchange>> exchanges_;  // in the order they were sent
};

}  // namespace Quorvel
