#pragma once

#include <vector>

namespace Quorvel {

// How far a club is from one size of its chest to the next. Behind the largest size it stays full.
struct ClubChestMeter {
  int Reached = 0, Next = 0;  // sizes
  int From = 0, To = 0;       // the levels that the last one and the next one want
  float ShareOf(float levels) const;
};
ClubChestMeter MeterAt(const std::vector<int>& tiers, int levels);

// Where the meter stops while it runs on, last at the end. From 5 to 30 with sizes of 10, 25 and 50 levels:
// 10, 25, 30.
std::vector<int> StopsBetween(const std::vector<int>& tiers, int seen, int levels);

}  // namespace Quorvel
