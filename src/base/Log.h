#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Event.h"

namespace Quorvel {

enum class LogChannel { Error, Assertion, Warning, Message, Exception };

// One line of the engine's log, as listeners get it.
struct LogLine {
  LogChannel Channel = LogChannel::Message;
  std::string Text;
  std::string Stack;  // "" unless the writer gave one
};

// The lowest log of all, usable from any thread. Reports with a code go through the Logger above this.
namespace Log {

void Write(LogChannel channel, std::string_view text, std::string_view stack = {});

template <class... A>
void Error(fmt::format_string<A...> format, A&&... arguments) {
  Write(LogChannel::Error, fmt::format(format, std::forward<A>(arguments)...));
}
template <class... A>
void Warning(fmt::format_string<A...> format, A&&... arguments) {
  Write(LogChannel::Warning, fmt::format(format, std::forward<A>(arguments)...));
}
template <class... A>
void Message(fmt::format_string<A...> format, A&&... arguments) {
  Write(LogChannel::Message, fmt::format(format, std::forward<A>(arguments)...));
}

// Called on the thread that wrote the line, which may be any. A listener may write lines itself.
[[nodiscard]] Subscription Listen(std::function<void(const LogLine&)> listener);

// Lines go to standard error unless this is switched off (tests that expect them).
void SetEcho(bool on);
bool Echoes();
void SetMessageEcho(bool on);  // of plain messages alone: the program for players leaves them out

}  // namespace Log

// The barrier around handlers, component calls and routine steps: an exception is logged with the place,
// and the caller goes on. Returns whether the call came through.
template <class F>
bool Guarded(std::string_view place, F&& call) noexcept;
void LogException(std::string_view place) noexcept;  // inside a catch block

template <class F>
bool Guarded(std::string_view place, F&& call) noexcept {
  try {
    call();
    return true;
  } catch (...) {
    LogException(place);
    return false;
  }
}

}  // namespace Quorvel
