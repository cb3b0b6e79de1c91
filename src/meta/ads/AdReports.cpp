#include "meta/ads/AdReports.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/CommerceRecords.h"
#include "player/FeatureGates.h"

namespace Quorvel {

void Ads::Report(void (AnalyticsEvents::*fire)(const AdData&, AnalyticsFireMode), const AdData& data) {
  const FeatureGates* game = Service<FeatureGates>::Get();
  if (AnalyticsEvents* events = game ? game->Analytics() : nullptr)
    (events->*fire)(data, AnalyticsFireMode::Instant);
}

}  // namespace Quorvel
