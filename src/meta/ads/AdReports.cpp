/*
 * Calls the given event method on the analytics from Lookups, with the ad's data and always in
 * Instant mode.
 */
#include "meta/ads/AdReports.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/CommerceRecords.h"
#include "player/Lookups.h"

namespace Quorvel {

void Ads::Report(void (AnalyticsEvents::*fire)(const AdData&, AnalyticsFireMode), const AdData& data) {
  (Lookups::Analytics().*fire)(data, AnalyticsFireMode::Instant);
}

}  // namespace Quorvel
