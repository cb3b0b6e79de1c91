#include "base/WebInProcess.h"

#include "base/Clock.h"
#include "base/Log.h"

namespace Quorvel {
namespace {

constexpr std::uint64_t firstOwn = std::uint64_t{1} << 63;  // tells own requests from those handed on

}  // namespace

bool WebInProcess::IsLocal(std::string_view host) { return host == "local" || host.ends_with(".local"); }

struct WebInProcess::Exchange {
  WebRequest Request;
  std::function<void(WebAnswer)> Done;
  std::int64_t Deadline = std::numeric_limits<std::int64_t>::max();
  bool WasAsked = false;
  std::optional<WebAnswer> Answer;
};

WebInProcess::WebInProcess(std::unique_ptr<IWeb> outside, std::function<std::int64_t()> steady)
    : outside_(std::move(outside)), steady_(steady ? std::move(steady) : Clock::Steady), last_(firstOwn) {}
WebInProcess::~WebInProcess() = default;

void WebInProcess::Serve(const std::string& host, Server server) { servers_[host] = std::move(server); }

std::uint64_t WebInProcess::Send(WebRequest request, std::function<void(WebAnswer)> done) {
  done = [this, done = std::move(done)](WebAnswer answer) {
    if (!IsOver()) done(std::move(answer));
  };
  const auto address = WebAddress::Parse(request.Address);
  if (!address || !IsLocal(address->Host)) return outside_->Send(std::move(request), std::move(done));
  auto exchange = std::make_shared<Exchange>(std::move(request), std::move(done));
  if (exchange->Request.TimeoutSeconds > 0)
    exchange->Deadline = steady_() + exchange->Request.TimeoutSeconds * std::int64_t{1000};
  exchanges_[++last_] = std::move(exchange);
  return last_;
}

void WebInProcess::Abort(std::uint64_t request) {
  if (request < firstOwn) outside_->Abort(request);
  exchanges_.erase(request);
}

void WebInProcess::Ask(const std::shared_ptr<Exchange>& exchange) {
  exchange->WasAsked = true;
  const WebAddress address = *WebAddress::Parse(exchange->Request.Address);
  auto server = servers_.find(address.Host);
  if (server == servers_.end() && address.Host != "local") server = servers_.find("*.local");
  if (server == servers_.end()) {
    exchange->Answer = {.Error = "nobody serves " + address.Host, .NotSent = true};
    return;
  }
  const auto reply = [waiting = std::weak_ptr(exchange)](WebAnswer answer) {
    const auto exchange = waiting.lock();
    if (exchange && !exchange->Answer) exchange->Answer = std::move(answer);
  };
  const bool works =
      Guarded("server in the program", [&] { server->second(exchange->Request, address, reply); });
  if (!works) reply({.Status = 500});
}

void WebInProcess::Frame() {
  outside_->Frame();
  if (exchanges_.empty()) return;
  const std::int64_t now = steady_();
  const auto waiting = exchanges_;  // handlers may send and abort
  for (const auto& [id, exchange] : waiting) {
    if (!exchanges_.contains(id)) continue;
    if (!exchange->WasAsked) Ask(exchange);
    if (!exchange->Answer && now >= exchange->Deadline)
      exchange->Answer = {.Error = "the server in the program gave no answer in time", .TimedOut = true};
    if (!exchange->Answer || !exchanges_.erase(id)) continue;
    Guarded("web answer", [&] { exchange->Done(*std::move(exchange->Answer)); });
  }
}

}  // namespace Quorvel
