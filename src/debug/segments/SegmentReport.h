#pragma once

#include <string>

namespace Quorvel {

// Why the player belongs to a group or doesn't: a line for each of 29 criteria with what it asks for and
// whether the player fits it. An empty id, or one that no group has, asks for nothing.
std::string FillSegmentations(const std::string& segmentationId);
// What he has of all that the group asks for.
std::string PlayerReport(const std::string& segmentationId);

}  // namespace Quorvel
