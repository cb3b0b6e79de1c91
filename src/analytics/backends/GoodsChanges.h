#pragma once

#include <string>
#include <vector>

namespace Quorvel {

struct AnalyticsItemReceivedData;

// What a record of goods says of one resource, under the name that outside services know.
struct GoodsChange {
  std::string Resource;      // "Gold", "UndoImmediate", "boosterWand"
  bool IsImmediate = false;  // used the moment it was granted, and never counted
  int Debits = 0, Credits = 0;
};

// In a fixed order; without what didn't change.
std::vector<GoodsChange> ChangesOf(const AnalyticsItemReceivedData& record);

}  // namespace Quorvel
