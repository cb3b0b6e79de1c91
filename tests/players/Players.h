#pragma once

#include <fmt/format.h>

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

// The game plays itself by chance, for hours, and compares what it sees with what must hold. One function a
// player:
//
//   PLAYER(rules) { Check(game.CanShowUndo(), "nothing to undo after {} taps", taps); }
//
// tests/README.md says how to run them. Each seed has a process of its own: it plays the same story alone as
// among others, and what crashes costs one seed. The first fault ends it. Warnings in the log are faults,
// too.
namespace Quorvel::Players {

using Run = void (*)(std::uint64_t seed);
struct Registration {
  Registration(std::string_view name, Run run);
};

// What the player does, for whoever looks for the cause of a fault.
void Tell(std::string_view words);
template <class... A>
void Tell(fmt::format_string<A...> words, A&&... values) {
  Tell(fmt::format(words, std::forward<A>(values)...));
}

// A whole text at once, also beside other seeds.
void Print(const std::string& text);

// What was asked for on the command line, or nothing.
const std::string& Option(std::string_view name);
long NumberOption(std::string_view name, long usual);

[[noreturn]] void Fail(std::string_view what);
template <class... A>
void Check(bool holds, fmt::format_string<A...> what, A&&... values) {
  if (!holds) Fail(fmt::format(what, std::forward<A>(values)...));
}
// For comparisons that say what differs, or nothing.
inline void CheckSame(std::string_view difference) {
  if (!difference.empty()) Fail(difference);
}

// Warnings that match one of these expressions are no faults: the player brings them about.
void Excuse(std::initializer_list<std::string_view> expressions);

}  // namespace Quorvel::Players

#define PLAYER(name)                                                               \
  static void Play_##name(std::uint64_t seed);                                     \
  static const ::Quorvel::Players::Registration player_##name(#name, Play_##name); \
  static void Play_##name([[maybe_unused]] std::uint64_t seed)
