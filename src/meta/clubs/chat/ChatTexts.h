#pragma once

#include "backend/records/ClubRecords.h"

// What the club tells of its members.
namespace Quorvel {

std::string TextOfSystemMessage(const ClubChatMessage& message);

}  // namespace Quorvel
