#pragma once

namespace Quorvel {

// Gives the heap's free pages back to the system, which some allocators keep. Takes some milliseconds: for
// moments when a lot has just gone.
void ReturnFreeMemory();

}  // namespace Quorvel
