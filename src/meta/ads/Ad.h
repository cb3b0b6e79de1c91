#pragma once

#include <memory>
#include <optional>
#include <string>

#include "meta/ads/AdResults.h"

namespace Quorvel::Ads {

// What a network says of the partner that gave an ad, and of what the ad earned.
struct ResponseInfo {
  std::string MediationAdapterClassName, ResponseId;
};

// The network's side of an ad. Its end is the end of the ad, also on the screen.
class INetworkAd {
 public:
  virtual ~INetworkAd() = default;
  virtual void Show() = 0;
  virtual std::optional<ResponseInfo> Response() const { return {}; }

  // Of banners, which begin hidden.
  virtual void Hide() {}
  virtual BannerRect Rect() const { return {}; }
  virtual void SetRect(const BannerRect& /*rect*/) {}
};

// One ad, from its request on. It is known by its address.
struct Ad {
  std::string UnitId, Guid, WaterfallGuid;
  int FlowIndex = 0;                 // which try of that waterfall asked for it
  std::unique_ptr<INetworkAd> View;  // none for ads that only pretend to be some
};
using AdPtr = std::shared_ptr<Ad>;

}  // namespace Quorvel::Ads
