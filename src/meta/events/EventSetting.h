#pragma once

#include "analytics/payload/AnalyticsData.h"
#include "base/Routine.h"
#include "core/types/EventTypes.h"
#include "player/configuration/ConfigurableSetting.h"
#include "sdk/analytics/records/GameTask.h"

namespace Quorvel {

struct AnalyticsQuorvelEventConfigurationData;
struct AnalyticsQuorvelEventData;

// What the player has of the event of one kind: which one he got, whether it runs and since when. It reports
// its start, its updates and its end. EventManager leads it through its life and resets it.
class EventSetting : public ConfigurableSetting {
 public:
  using Entries = OrderedMap<std::string, AnalyticsValue>;

  EventSetting(EventTypes type, Setting<>* owner, Sync sync, std::string_view name)
      : ConfigurableSetting(owner, sync, name), type_(type) {}
  explicit EventSetting(EventTypes type) : type_(type) {}  // one of many, in a collection
  EventTypes EventType() const { return type_; }

  void Activate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  void Deactivate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  void UpdateEventState(std::optional<Placements> placement, const std::string& reason,
                        const Entries& additional = {});
  void EndEventState(std::optional<Placements> placement, const std::string& reason,
                     const Entries& additional = {});

  // How reports name the event.
  virtual std::string GetEventCompleteType() const;
  // Further entries of the player's snapshot, below the event's own key, and of the report of its start.
  virtual Entries GetPlayerProgressAdditionalData() const { return {}; }
  virtual Entries GetEventStartAdditionalData() const { return {}; }
  // What the kind adds to all reports, and to that of its configuration.
  virtual void FillReport(AnalyticsQuorvelEventData& /*report*/) const {}
  virtual void FillConfigurationReport(AnalyticsQuorvelEventConfigurationData& /*report*/) const {}

  // Before the event is ended.
  virtual Routine ShowEndPopupAndWaitForClose();

 private:
  void FireQuorvelEventProgression(kl::analytics::event::GameTaskTimeline timeline,
                                   std::optional<Placements> placement, const std::string& reason,
                                   const Entries& additional);

  EventTypes type_;
};

}  // namespace Quorvel
