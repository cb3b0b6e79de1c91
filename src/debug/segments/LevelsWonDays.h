#pragma once

#include "base/OrderedMap.h"
#include "player/SegmentationSetting.h"

// How many levels were won on each day, as developers read and type it.
namespace Quorvel::LevelsWonDays {

// From the earliest day with a count to the newest, which stands first; by the UTC midnight in milliseconds.
OrderedMap<std::string, std::string> Shown(const SegmentationSetting& player);
std::string NameOf(const std::string& key);  // "24-12-2026"

// The key is a day as "24-12-2026", "24-12" or "24", the latest that isn't ahead, or its milliseconds.
// Without a key the counts go to the days before the earliest one, backwards. What can't be read changes
// nothing.
void Add(SegmentationSetting& player, const std::string& key, const std::string& value);
void Remove(SegmentationSetting& player, const std::string& key);  // its count is 0 again

}  // namespace Quorvel::LevelsWonDays
