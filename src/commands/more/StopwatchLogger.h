#pragma once

#include <string>
#include <string_view>

// Notes when the steps of a long process were reached, for the program with the developers' tools; the other
// ignores every call.
//
//   StopwatchLogger::StartLogging();
//   StopwatchLogger::AddEntry("Start atlas");  // what follows is indented up to "End atlas"
namespace Quorvel::StopwatchLogger {

bool IsLoggingAllowed();
bool IsLogging();
void StartLogging();  // forgets what was noted before
void StopLogging();
void AddEntry(std::string_view tag);
void PrintLog(bool separated = false);  // as one entry of the log, or one for each line

}  // namespace Quorvel::StopwatchLogger
