#pragma once

#include "base/Routine.h"
#include "core/services/Service.h"
#include "core/types/AdTypes.h"

// Stands for the ads: none is ever ready, unless somebody provides them, as tests do.
namespace Quorvel {

class YieldButton;

class IRewardedAds {
 public:
  virtual ~IRewardedAds() = default;
  virtual bool IsReady(RewardedPlacement placement) = 0;
  // Answers once, with whether its reward was earned.
  virtual void Show(const std::string& placement, std::function<void(bool)> onEnd) = 0;
};

namespace AdProvider {
inline void Initialize() {}  // once it is known what the player agreed to
inline void DestroyLoadedAds() {}
}  // namespace AdProvider
namespace AdHandler {
// Tells at once, or when it has been loaded, whether the placement has an ad for the button, which shows
// exactly then. A button that is not there asks only.
bool BindRewardedAdToYieldLoading(YieldButton* button, RewardedPlacement placement,
                                  const std::function<void(bool)>& onAdLoaded, bool forceRefresh,
                                  bool isActiveByDefault, bool fromFailedState);
inline void SetAdUnresponsive(YieldButton*, RewardedPlacement) {}
}  // namespace AdHandler

// The popup that offers new cards for an ad. It calls the action when the player has seen one.
namespace PopUpCardDrawAd {
inline void Show(const std::function<void()>& /*adResultCallback*/) {}
}  // namespace PopUpCardDrawAd

namespace RewardedAds {
// Ends when the ad has; exactly one of the two is called.
Routine ShowAdAndWait(std::string placement, std::function<void()> onRewarded,
                      std::function<void()> onNotRewarded);
}  // namespace RewardedAds

}  // namespace Quorvel
