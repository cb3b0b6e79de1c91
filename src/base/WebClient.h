#pragma once

#include <memory>
#include <unordered_map>

#include "base/Web.h"

namespace Quorvel {

// The real network. One thread does all transfers, because a single step of a new connection can take longer
// than a frame. The thread starts with the first request and rests while there is none. Only GET, HEAD and
// what carries an "Idempotency-Key" can reach a server twice.
class WebClient : public IWeb {
 public:
  WebClient();
  ~WebClient() override;  // drops what is under way, and waits for no server
  std::uint64_t Send(WebRequest request, std::function<void(WebAnswer)> done) override;
  void Abort(std::uint64_t request) override;
  void Frame() override;

 private:
  class Network;

  std::uint64_t last_ = 0;
  std::unordered_map<std::uint64_t, std::function<void(WebAnswer)>> waiting_;
  std::unique_ptr<Network> network_;
};

}  // namespace Quorvel
