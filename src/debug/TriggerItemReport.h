#pragma once

#include "meta/triggers/TriggerItemSetting.h"

// What the rows of quests and offers have in common.
namespace Quorvel {

// When it may run, when it began and ends, and how long it rests.
std::string RunReport(const TriggerConfigurable& item, const TriggerItemSetting& setting);

// For a run that a developer forces: five minutes where nothing says when it ends. Written into the loaded
// configuration, where everybody reads the end of a run.
void GiveDuration(const TriggerConfigurable& item);

// Two have a button on the map: of those that run the second one makes room.
template <class Item, class Saved>
std::shared_ptr<const Item> SecondThatRuns(const std::vector<std::shared_ptr<const Item>>& items,
                                           const Item& but, Saved& saved) {
  bool hasFirst = false;
  for (const std::shared_ptr<const Item>& item : items) {
    if (item->Key() == but.Key() || !saved.Has(*item) || !saved.Item(*item).IsActive(*item)) continue;
    if (std::exchange(hasFirst, true)) return item;
  }
  return nullptr;
}

// Of its variants a player keeps the one that he had.
struct Variants {
  bool HasOthers = false, HadOther = false;
};
template <class Item, class Saved>
Variants VariantsOf(const std::vector<std::shared_ptr<const Item>>& items, const Item& of, Saved& saved) {
  Variants found;
  for (const std::shared_ptr<const Item>& item : items) {
    if (item->numericId != of.numericId || item->variantId == of.variantId) continue;
    found.HasOthers = true;
    found.HadOther = found.HadOther || (saved.Has(*item) && saved.Item(*item).ActivatedBefore());
  }
  return found;
}

}  // namespace Quorvel
