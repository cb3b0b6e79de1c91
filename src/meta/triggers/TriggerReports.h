#pragma once

#include "analytics/records/TriggerRecords.h"
#include "meta/triggers/TriggerItemSetting.h"

// Fills the records of quests and offers with what they share.
namespace Quorvel {

void Describe(AnalyticsTriggerConfigurableData& record, const TriggerConfigurable& item,
              const TriggerItemSetting& setting, std::optional<Placements> reason);
void DescribeEnd(AnalyticsTriggerConfigurableEndData& record, const TriggerConfigurable& item,
                 const TriggerItemSetting& setting, std::optional<Placements> reason,
                 ItemEndReason endReason);
void DescribeConfiguration(AnalyticsTriggerConfigurationData& record, const TriggerConfigurable& item,
                           const TriggerItemSetting& setting, std::optional<Placements> reason,
                           int activationCount, const std::vector<std::string>& groups);

}  // namespace Quorvel
