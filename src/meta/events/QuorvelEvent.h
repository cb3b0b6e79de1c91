#pragma once

#include "core/types/EventTypes.h"
#include "player/configuration/QuorvelConfigurable.h"
#include "player/configuration/StartConditionData.h"
#include "presentation/popups/PopupBaseData.h"

namespace Quorvel {

class GameConfigurationWrapper;
struct ClassInfo;

// A timed event as it is configured. Nobody changes one once it was read: flows hold it while the list is
// replaced.
class QuorvelEvent : public QuorvelConfigurable<StartConditionData> {
 public:
  std::optional<EventTypes> type;

  std::string GetConfigurableType() const override;
  // What announces it to the player; it starts when that has closed. Without one it starts at once.
  virtual const ClassInfo* GetEntryPopupType() const { return nullptr; }
  virtual const ClassInfo* GetEntryLesson() const { return nullptr; }  // which begins when that has closed
  virtual PopupData GetEntryPopupData() const { return nullptr; }
  // Completes what it names in the configuration that it came with.
  virtual void OnParsed(const GameConfigurationWrapper& /*configuration*/) const {}
};
using QuorvelEventPointer = std::shared_ptr<const QuorvelEvent>;

}  // namespace Quorvel
