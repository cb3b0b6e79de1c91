#pragma once

#include "meta/ads/admob/IAdNetwork.h"

namespace Quorvel::Ads {

// The network of programs that have none: a rewarded ad is a quiet picture of the game's own, and there are
// no others.
class PictureNetwork : public AdMob::IAdNetwork {
 public:
  void Initialize(std::function<void(const OrderedMap<std::string, bool>&)> onReady) override { onReady({}); }
  void SetConsent(const std::vector<AdMob::PartnerConsent>&) override {}  // nobody hears anything
  std::unique_ptr<INetworkAd> Load(const AdMob::AdRequest& request,
                                   std::function<void(const AdMob::AdNotice&)> listener) override;
};

}  // namespace Quorvel::Ads
