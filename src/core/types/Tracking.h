#pragma once

namespace Quorvel {

// Whether the device lets the game track the player, where devices ask.
enum class TrackingStatus { Unsupported = -1, NotDetermined, Restricted, Denied, Authorized };

// Who asks the player, and what became of it.
enum class IdfaPopups { InGame, System };
enum class IdfaActions { Prompted, Allowed, Denied };

}  // namespace Quorvel
