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

// What loads by address write as their stack: those that failed, and those that threw. The game's log passes
// on such lines only once.
inline constexpr std::string_view FailedLoadStack = "Quorvel.AddressSystem:Step",
                                  ThrownLoadStack = "Quorvel.AssetOperation:Finish";

}  // namespace Quorvel
