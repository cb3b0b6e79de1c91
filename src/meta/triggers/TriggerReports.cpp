#include "meta/triggers/TriggerReports.h"

#include "base/Records.h"
#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"

namespace Quorvel {
namespace {

// A block that isn't there leaves an empty text, one that says nothing leaves nothing.
template <class T>
void AddBlock(AnalyticsTriggerConfigurationData& record, const T* block, const char* name) {
  const Json json = block ? ToJson(*block, {.OmitDefaults = true}) : Json();
  record.AddAnalyticsData(&json, record.Prefix() + "." + name);
}
template <class T>
const T* PointerTo(const std::optional<T>& block) {
  return block ? &*block : nullptr;
}

}  // namespace

void Describe(AnalyticsTriggerConfigurableData& record, const TriggerConfigurable& item,
              const TriggerItemSetting& setting, std::optional<Placements> reason) {
  record.SetImpressionId(setting.ImpressionId.Value());
  record.SetId(item.numericId);
  record.SetVariantId(item.variantId);
  record.SetName(item.id);
  if (reason) record.SetShownReason(std::string(NameOf(*reason)));
}

void DescribeEnd(AnalyticsTriggerConfigurableEndData& record, const TriggerConfigurable& item,
                 const TriggerItemSetting& setting, std::optional<Placements> reason,
                 ItemEndReason endReason) {
  Describe(record, item, setting, reason);
  record.SetEndReason(std::string(NameOf(endReason)));
}

void DescribeConfiguration(AnalyticsTriggerConfigurationData& record, const TriggerConfigurable& item,
                           const TriggerItemSetting& setting, std::optional<Placements> reason,
                           int activationCount, const std::vector<std::string>& groups) {
  Describe(record, item, setting, reason);
  record.SetStartDate(setting.StartedTimestamp.Value());
  record.SetEndDate(setting.GetEndTimestamp(item));
  record.SetDuration(item.end ? item.end->durationInMs : std::nullopt);
  const auto* popup = item.placement ? PointerTo(item.placement->popup) : nullptr;
  record.SetPopupCooldown(popup && popup->cooldown ? popup->cooldown->seconds : std::nullopt);
  record.SetActivationCount(activationCount);
  AddBlock(record, PointerTo(item.cooldown), "cooldown");
  AddBlock(record,
           item.segmentationId.empty()
               ? nullptr
               : Lookups::Configuration()->GetSegmentationDataById(item.segmentationId),
           "segmentation");
  AddBlock(record, PointerTo(item.triggers), "conditions");
  AddBlock(record, PointerTo(item.placement), "placement");
  for (std::size_t i = 0; i < groups.size(); ++i)
    record.Set<std::string>(fmt::format("group.[{}].name", i), groups[i]);
}

}  // namespace Quorvel
