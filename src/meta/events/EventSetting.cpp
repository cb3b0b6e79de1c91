#include "meta/events/EventSetting.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/LiveEventRecords.h"
#include "commands/Commands.h"
#include "core/extension/JsonExtension.h"
#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"

namespace Quorvel {
namespace {

using kl::analytics::event::GameTaskTimeline;

void FillReport(AnalyticsQuorvelEventData& report, const EventSetting& setting,
                std::optional<Placements> placement, const std::string& reason) {
  report.SetEventType(setting.GetEventCompleteType());
  report.SetEventGroup(setting.EventType());
  report.SetEventId(setting.Id.Value());
  report.SetEventNumericId(setting.NumericId.Value());
  report.SetEventSubId(setting.CurrentConfigurableSubId.Value());
  report.SetImpressionId(setting.ImpressionId.Value());
  report.SetReason(reason);
  report.SetPlacement(placement);
  setting.FillReport(report);
}

// A block of the configuration as flat keys; what has its default is left out.
template <class T>
void AddBlock(AnalyticsData& report, const T& block, const std::string& prefix) {
  const Json json = ToJson(block, {.OmitDefaults = true});
  report.AddAnalyticsData(&json, prefix);
}

std::shared_ptr<AnalyticsQuorvelEventConfigurationData> ReportConfiguration(const ConfigurableItem& event,
                                                                            const EventSetting& setting,
                                                                            Placements placement,
                                                                            const std::string& reason) {
  auto report = std::make_shared<AnalyticsQuorvelEventConfigurationData>();
  FillReport(*report, setting, placement, reason);
  report->SetStartTimestamp(setting.StartedTimestamp.Value());
  report->SetEndTimestamp(setting.GetEndTimestamp(event, false));
  report->SetUseLocalTime(event.useLocalTime);
  report->SetDuration(event.end ? event.end->durationInMs : std::nullopt);
  setting.FillConfigurationReport(*report);

  const auto configuration = Lookups::Configuration();
  const SegmentationData* segment = configuration && !event.segmentationId.empty()
                                        ? configuration->GetSegmentationDataById(event.segmentationId)
                                        : nullptr;
  AddBlock(*report, event.cooldown, "event.cooldown");
  AddBlock(*report, segment ? std::optional(*segment) : std::nullopt, "event.segmentation");
  AddBlock(*report, event.start, "event.start");
  AddBlock(*report, event.end, "event.end");
  AddBlock(*report, event.placement, "event.placement");
  return report;
}

}  // namespace

void EventSetting::Activate(const ConfigurableItem& event, Placements placement, const std::string& reason) {
  GenerateImpressionId();
  ConfigurableSetting::Activate(event, placement, reason);
  CurrentConfigurableSubId.SetValue(event.GetSubId());
  Lookups::Analytics().FireQuorvelEventConfigurationAssigned(
      ReportConfiguration(event, *this, placement, reason));
  FireQuorvelEventProgression(GameTaskTimeline::Start, placement, reason, GetEventStartAdditionalData());
}

void EventSetting::Deactivate(const ConfigurableItem& event, Placements placement,
                              const std::string& reason) {
  if (IsConfigurableActive.Value()) EndEventState(placement, reason);
  ConfigurableSetting::Deactivate(event, placement, reason);
}

void EventSetting::UpdateEventState(std::optional<Placements> placement, const std::string& reason,
                                    const Entries& additional) {
  FireQuorvelEventProgression(GameTaskTimeline::Update, placement, reason, additional);
}
void EventSetting::EndEventState(std::optional<Placements> placement, const std::string& reason,
                                 const Entries& additional) {
  FireQuorvelEventProgression(GameTaskTimeline::End, placement, reason, additional);
}

void EventSetting::FireQuorvelEventProgression(GameTaskTimeline timeline, std::optional<Placements> placement,
                                               const std::string& reason, const Entries& additional) {
  auto report = std::make_shared<AnalyticsQuorvelEventProgressionData>();
  ::Quorvel::FillReport(*report, *this, placement, reason);
  report->SetTaskType(kl::analytics::event::TaskType::Other);
  report->SetTimeline(timeline);
  for (const auto& [key, value] : additional) report->DataDict[key] = value;
  Lookups::Analytics().FireQuorvelEventProgression(report);
}

std::string EventSetting::GetEventCompleteType() const { return std::string(NameOf(type_)); }
Routine EventSetting::ShowEndPopupAndWaitForClose() { return Commands::EmptyCoroutine(); }

}  // namespace Quorvel
