#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Quorvel {

// The functions that the current thread is in, innermost first: "Quorvel.Board:TryPlayCard". Functions that
// the program doesn't export appear by module and address.
std::vector<std::string> CurrentCallStack();

// "Quorvel.Board:TryPlayCard" from "Quorvel::Board::TryPlayCard(int)".
std::string FrameName(std::string_view function);

}  // namespace Quorvel
