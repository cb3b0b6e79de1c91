#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Quorvel {

struct IgnoringCase {
  using is_transparent = void;
  bool operator()(std::string_view a, std::string_view b) const;
};

// Names are found in any letter case: newer servers send them in lower case. A header that came several times
// holds all its values, joined with ", ".
using HttpHeaders = std::map<std::string, std::string, IgnoringCase>;

struct WebRequest {
  std::string Method = "GET";
  std::string Address;  // https, or http for this machine alone; anything else ends with an error
  HttpHeaders Headers;
  std::string Body;
  int TimeoutSeconds = 0;                              // for the whole exchange; 0: none
  std::size_t LongestBody = 64 << 20;                  // a longer answer ends with an error
  std::shared_ptr<std::atomic<std::size_t>> Received;  // bytes of the body so far; if given, silence ends it
};

struct WebAnswer {
  int Status = 0;  // 0: no whole answer came, and Error says why
  HttpHeaders Headers;
  std::string Body;
  std::string Error;
  bool TimedOut = false;
  bool NotSent = false;  // such a request goes nowhere, whatever the network does
};

// The way to all servers. For the main thread, which it never blocks.
class IWeb {
 public:
  virtual ~IWeb() = default;
  // `done` runs once, on the main thread, in a later Frame; never inside Send, and not at all after Abort.
  // GET and HEAD follow redirects within their host; all others are handed to the caller.
  virtual std::uint64_t Send(WebRequest request, std::function<void(WebAnswer)> done) = 0;
  virtual void Abort(std::uint64_t request) = 0;
  virtual void Frame() = 0;  // hands out what has arrived
};

// The moment in a header such as "Date", in milliseconds since 1970.
std::optional<std::int64_t> ParseHttpDate(const std::string& text);

// The parts of an address that decide who may be called.
struct WebAddress {
  std::string Scheme, Host;  // lower case; Host without brackets
  std::string Port;          // always given
  std::string Path, Query;   // "/v1/names", "a=1&b=2"; still escaped

  // None for what is no address of a server.
  static std::optional<WebAddress> Parse(const std::string& text);
  bool IsThisMachine() const;
  bool HasSameServer(const WebAddress& other) const {
    return Scheme == other.Scheme && Host == other.Host && Port == other.Port;
  }
};

}  // namespace Quorvel
