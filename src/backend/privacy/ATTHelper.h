#pragma once

#include "backend/privacy/IdfaSetting.h"

namespace Quorvel {

// Devices that ask the player before an application may track him. None that this game runs on does: nothing
// is asked, and nobody waits for an answer.
namespace ATTHelper {
inline constexpr bool SupportsATT() { return false; }
inline void RequestIDFA() {}
inline void FireIdfaAction(IdfaPopups, IdfaActions, std::optional<TrackingStatus> = {}) {}
inline void FireIdfaChanged(std::optional<TrackingStatus> = {}) {}
}  // namespace ATTHelper

}  // namespace Quorvel
