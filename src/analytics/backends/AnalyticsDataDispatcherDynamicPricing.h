#pragma once

#include <expected>
#include <map>

#include "analytics/AnalyticsEvents.h"

namespace Quorvel {

struct TrackedPurchase {
  double Revenue = 0;
  std::string Currency, OrderId, ProductId;
  std::string Receipt;  // or the token by which the store knows the purchase
  std::string ProductType;
};

// What the game needs of the client of a service that finds prices for each player. An implementation
// provides itself as Service<IPricingClient>; it may answer on any thread.
class IPricingClient {
 public:
  virtual ~IPricingClient() = default;
  virtual void StartSession(const std::string& appKey, const std::string& userName, const std::string& locale,
                            const OrderedMap<std::string, std::string>& attributes,
                            std::function<void(bool isStarted)> answer) = 0;
  // Under which ids the store sells the configured ones to this player; what is missing stays as it is. Or
  // why it can't say.
  using ProductIds = std::map<std::string, std::string, std::less<>>;
  virtual void GetProductIds(const std::vector<std::string>& configured,
                             std::function<void(std::expected<ProductIds, std::string>)> answer) = 0;
  virtual void TrackGooglePurchase(const TrackedPurchase& purchase) = 0;
  virtual void TrackIOSPurchase(const TrackedPurchase& purchase) = 0;
};

// Opens that service's session, and tells it every purchase for money.
class AnalyticsDataDispatcherDynamicPricing : public AnalyticsDataDispatcherBase {
 public:
  explicit AnalyticsDataDispatcherDynamicPricing(AnalyticsEvents& analytics);
  static bool IsInitialized() { return isInitialized_; }  // the session is open

 private:
  static constexpr std::string_view ClassName = "AnalyticsDataDispatcherDynamicPricing";
  void OnSession(bool isStarted);

  inline static bool isInitialized_ = false;
  AnalyticsEvents& events_;
  const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace Quorvel
