#pragma once

#include <memory>

namespace Quorvel {

class AnalyticsEvents;
struct AnalyticsAdData;
enum class AnalyticsFireMode;

namespace Ads {

using AdData = std::shared_ptr<AnalyticsAdData>;

// Ads are shown without anybody who hears of them, too.
//
//   Report(&AnalyticsEvents::FireAdLoaded<AnalyticsAdData>, data);
void Report(void (AnalyticsEvents::*fire)(const AdData&, AnalyticsFireMode), const AdData& data);

}  // namespace Ads
}  // namespace Quorvel
