#pragma once

#include <memory>

#include "engine/scene/Component.h"
#include "meta/ads/admob/IAdNetwork.h"
#include "meta/ads/AdProvider.h"

namespace Quorvel {

// Gives the game its ads for the whole run. Which ones, its template says: those of the network that is
// provided (else the game's own picture), "Fake" ones, in which developers choose what becomes of them, or
// "None".
class AdService : public Component {
  COMPONENT_BODY(AdService)
 protected:
  void OnWake() override;
  void OnFrame() override { provider_->OnFrame(); }

 private:
  AdNetworkType networkType_ = AdNetworkType::AdMob;
  std::unique_ptr<Ads::AdMob::IAdNetwork> picture_;  // when nobody provides a network
  std::unique_ptr<Ads::AdProvider> provider_;
  std::optional<Service<IAdProvider>> service_;
  Subscription payerChanged_;
};

}  // namespace Quorvel
