#pragma once

namespace Quorvel {

// What whoever asks for an ad hears. One that was shown ends with Closed or TimedOut; a rewarded one also
// with NotShown. The reward comes before the end.
enum class BannerResult { NotAllowed, NotLoaded, Available, Shown, Hidden, Destroyed };
enum class InterstitialResult { NotAllowed, NotLoaded, Closed, TimedOut };
enum class RewardedResult { NotAllowed, NotLoaded, NotShown, Rewarded, Closed, TimedOut };

// Where a banner lies, in pixels of the screen from its top left.
struct BannerRect {
  float x = 0, y = 0, width = 0, height = 0;
};

}  // namespace Quorvel
