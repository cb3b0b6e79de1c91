#pragma once

#include <functional>
#include <optional>

#include "backend/privacy/IdfaSetting.h"
#include "core/services/Service.h"
#include "core/types/Tracking.h"
#include "presentation/flow/Busy.h"

namespace Quorvel {

// Some devices ask the player before an application may track him. An implementation provides itself as
// Service<ITrackingAuthorization>; without one the status is Unsupported.
class ITrackingAuthorization {
 public:
  virtual ~ITrackingAuthorization() = default;
  virtual TrackingStatus Status() const = 0;
  // Asks, unless he has decided before. May answer on any thread.
  virtual void Request(std::function<void(TrackingStatus)> answer) = 0;
};

// The game's side of that question. Where the device doesn't ask, nothing is stored or reported.
namespace ATTHelper {

TrackingStatus Status();  // as the device has it now
inline bool SupportsATT() { return Status() != TrackingStatus::Unsupported; }
// The device asks, or the title does or may do so. Once that is over nobody waits for an answer: a No to the
// game's explanation leaves the device's own question open for good.
bool IsStatusAwaited();
Busy AskOnTitle();  // held as long as the title does
IdfaPlacement NextPlacement(const IdfaConfiguration& question);
bool MayBeExplained(const IdfaConfiguration& question);  // to this player, at his level

void RequestIDFA();  // the answer is stored, and may bring the reward
void FireIdfaAction(IdfaPopups popup, IdfaActions action, std::optional<TrackingStatus> newState = {});
// Stores and reports a status that isn't the stored one. Without one it looks at the device, in whose own
// settings the player can change his mind.
void FireIdfaChanged(std::optional<TrackingStatus> newState = {});

// Pays what PopupIdfa has promised for a yes, once, and then shows it.
void CheckRewardCollection();
bool RewardCollectionTriggered();  // until its popups are gone

}  // namespace ATTHelper

}  // namespace Quorvel
