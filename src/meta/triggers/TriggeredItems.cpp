#include "meta/triggers/TriggeredItems.h"

#include "player/Lookups.h"
#include "player/UserSettings.h"

namespace Quorvel {

using EndgameState = LevelEndgame::EndgameState;

bool ITriggeredItems::AllowsReminder(const TriggerConfigurable& item, const TriggerItemSetting& setting,
                                     const ShowMoment& moment) {
  if (!item.placement || !item.placement->popup || !item.placement->popup->reminder) return true;
  const PlacementData::Popup::Reminder& reminder = *item.placement->popup->reminder;
  return !(reminder.onMenuOnce.value_or(false) && setting.IsActive(item)) &&
         !(reminder.oncePerSession.value_or(false) && setting.PopupOncePerSession) &&
         !(reminder.afterLevel.value_or(false) && !moment.Outcome) &&
         !(reminder.levelWon.value_or(false) && moment.Outcome != EndgameState::Won);
}

bool ITriggeredItems::AllowsPlacement(const TriggerConfigurable& item, const ShowMoment& moment) {
  return item.IsValidPlacement(moment.Placement, moment.Outcome == EndgameState::Won);
}

bool ITriggeredItems::IsForcedAt(const TriggerConfigurable& item, Placements placement) {
  return (placement == Placements::OpenShop || placement == Placements::CloseShopNoBuy) &&
         item.IsValidPlacement(placement);
}

bool ITriggeredItems::IsPayer() { return Lookups::Settings().IsPayer.Value(); }

}  // namespace Quorvel
