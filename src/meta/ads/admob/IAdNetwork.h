#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/services/Service.h"
#include "core/types/AdTypes.h"
#include "meta/ads/Ad.h"

namespace Quorvel::Ads::AdMob {

// What a network is asked for. Its partners read the texts under exactly these keys.
struct AdRequest {
  AdType Type{};
  std::string UnitId;
  OrderedMap<std::string, std::string> Extras;
  struct HeaderBidding {  // others may offer an ad, too
    std::string SlotId;
    OrderedMap<std::string, std::string> Privacy;
  };
  std::optional<HeaderBidding> Bidding;
};

// What becomes of an ad. Each may come from any thread, late, twice, never, or after the ad has gone. But
// Opening belongs to the moment in which the network has taken the order: after 3 seconds without it the game
// goes on, and can't take an ad that opens then off the screen. And Closed comes when the reward is settled:
// half a second later that no longer counts.
struct AdNotice {
  enum class Step { Loaded, FailedToLoad, Opening, Rewarded, Closed, FailedToShow, Paid };
  struct AdValue {
    std::string Precision;   // "Unknown", "Estimated", "PublisherProvided" or "Precise"
    std::int64_t Value = 0;  // in millionths
    std::string CurrencyCode;
  };
  Step What{};
  std::string Message;  // why it failed, or what was earned
  std::optional<AdValue> Value{};
};

// What one partner of the network is told of the player's consent.
struct PartnerConsent {
  int Partner = 0;
  std::string Key, Value;
};

// All that the game asks of a network that serves ads. An implementation provides itself as
// Service<IAdNetwork>, and outlives the game's ads.
class IAdNetwork {
 public:
  virtual ~IAdNetwork() = default;

  // Starts the partners, too, and answers from any thread which of them are ready.
  virtual void Initialize(std::function<void(const OrderedMap<std::string, bool>& adapters)> onReady) = 0;
  virtual void SetConsent(const std::vector<PartnerConsent>& consents) = 0;

  // Banners begin hidden, at the top of the screen and as wide as it is. The listener hears everything about
  // this ad.
  virtual std::unique_ptr<INetworkAd> Load(const AdRequest& request,
                                           std::function<void(const AdNotice&)> listener) = 0;

  // See IAdProvider.
  virtual void OpenInspector(const std::function<void(const std::string& error)>& onClosed) {
    onClosed("this network has none");
  }

  // Header bidding, for networks that have it.
  virtual void InitializeHeaderBidding(const std::string& /*appId*/, bool /*isTest*/) {}
  virtual bool IsHeaderBiddingInitialized() const { return false; }
};

}  // namespace Quorvel::Ads::AdMob
