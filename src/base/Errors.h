/*
 * Exception types for refused calls. The three for arguments share one base that carries the
 * parameter's name, so a handler can catch them together; all four derive from std::logic_error.
 */
#pragma once

#include <fmt/format.h>

#include <stdexcept>
#include <string>
#include <string_view>

namespace Quorvel {

// The errors of calls that cannot be carried out at all. `Parameter` names the argument at fault, "" when
// unnamed.
struct ArgumentError : std::invalid_argument {
  // Copies both texts, so the views need to last only for the call.
  ArgumentError(std::string_view message, std::string_view parameter)
      : invalid_argument(std::string(message)), Parameter(parameter) {}
  std::string Parameter;
};
struct ArgumentNullError : ArgumentError {
  explicit ArgumentNullError(std::string_view parameter = {})
      : ArgumentError(fmt::format("the argument \"{}\" is missing", parameter), parameter) {}
};
struct ArgumentOutOfRangeError : ArgumentError {
  explicit ArgumentOutOfRangeError(std::string_view parameter, std::string_view message = {})
      : ArgumentError(
            message.empty() ? fmt::format("the argument \"{}\" is out of range", parameter) : message,
            parameter) {}
  // Chosen when three arguments are given; it keeps the value as text, so any type that fmt can
  // format will do.
  template <class V>
  ArgumentOutOfRangeError(std::string_view parameter, const V& value, std::string_view message)
      : ArgumentError(message, parameter), Value(fmt::format("{}", value)) {}
  std::string Value;
};
struct InvalidOperationError : std::logic_error {
  explicit InvalidOperationError(std::string_view message) : logic_error(std::string(message)) {}
};

}  // namespace Quorvel
