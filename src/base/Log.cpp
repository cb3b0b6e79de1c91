#include "base/Log.h"

#include <cstdio>

namespace Quorvel {
namespace {

struct Listener {
  std::function<void(const LogLine&)> Call;
  std::shared_ptr<std::atomic<bool>> Alive;
};

std::mutex listenersLock;
std::vector<Listener> listeners;
std::atomic<bool> echo = true, messageEcho = true;

constexpr std::array<std::string_view, 5> channelNames{"error", "assertion", "warning", "message",
                                                       "exception"};

}  // namespace

void Log::Write(LogChannel channel, std::string_view text, std::string_view stack) {
  if (echo && (messageEcho || channel != LogChannel::Message)) {
    const std::string line = fmt::format("{}: {}\n", channelNames[static_cast<std::size_t>(channel)], text);
    std::fwrite(line.data(), 1, line.size(), stderr);
  }
  std::vector<Listener> now;  // called outside the lock: a listener may write lines or subscribe
  {
    const std::lock_guard lock(listenersLock);
    std::erase_if(listeners, [](const Listener& listener) { return !*listener.Alive; });
    now = listeners;
  }
  if (now.empty()) return;
  const LogLine line{channel, std::string(text), std::string(stack)};
  for (const Listener& listener : now) {
    try {
      if (*listener.Alive) listener.Call(line);
    } catch (const std::exception& error) {
      std::fprintf(stderr, "exception: log listener: %s\n", error.what());
    } catch (...) {
      std::fprintf(stderr, "exception: log listener\n");
    }
  }
}

Subscription Log::Listen(std::function<void(const LogLine&)> listener) {
  const std::lock_guard lock(listenersLock);
  auto alive = std::make_shared<std::atomic<bool>>(true);
  listeners.push_back({std::move(listener), alive});
  return Subscription(std::move(alive));
}

void Log::SetEcho(bool on) { echo = on; }
bool Log::Echoes() { return echo; }
void Log::SetMessageEcho(bool on) { messageEcho = on; }

void LogException(std::string_view place) noexcept {
  try {
    try {
      throw;
    } catch (const std::exception& error) {
      Log::Write(LogChannel::Exception, fmt::format("{}: {}", place, error.what()));
    } catch (...) {
      Log::Write(LogChannel::Exception, fmt::format("{}: unknown exception", place));
    }
  } catch (...) {  // out of memory while reporting: the caller must still go on
  }
}

}  // namespace Quorvel
