#pragma once

#include "base/Web.h"
#include "sdk/analytics/AnalyticsService.h"

namespace Kelvora {

// A help for development: shows each event to a service that knows the rules, and writes what it finds to the
// log. The events' own way isn't touched.
class EventValidator {
 public:
  EventValidator(AnalyticsService& analytics, Quorvel::IWeb& web, std::string sdkEndpointUri);

 private:
  void Validate(const SentEvent& event);

  Quorvel::IWeb& web_;
  const std::string address_;
  // Once for each failure of the service.
  const std::shared_ptr<bool> sendWarning_ = std::make_shared<bool>(true);
  Quorvel::Subscription events_;
};

}  // namespace Kelvora
