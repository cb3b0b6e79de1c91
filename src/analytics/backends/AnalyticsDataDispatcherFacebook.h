#pragma once

#include "analytics/AnalyticsEvents.h"

namespace Quorvel {

using FacebookParameters = OrderedMap<std::string, AnalyticsValue>;

// What the game needs of the social network's client to tell it events. An implementation provides itself as
// Service<IFacebookEvents>.
class IFacebookEvents {
 public:
  virtual ~IFacebookEvents() = default;
  virtual void LogAppEvent(const std::string& name, std::optional<float> valueToSum,
                           const FacebookParameters& parameters) = 0;
  virtual void LogPurchase(float amount, const std::string& currency,
                           const FacebookParameters& parameters) = 0;
};

// Tells the social network how its players get on.
class AnalyticsDataDispatcherFacebook : public AnalyticsDataDispatcherBase {
 public:
  explicit AnalyticsDataDispatcherFacebook(AnalyticsEvents& analytics);

 private:
  static constexpr std::string_view ClassName = "AnalyticsDataDispatcherFacebook";
  void RegisterOnEvents(AnalyticsEvents& events);
};

}  // namespace Quorvel
