#pragma once

#include <map>
#include <string>
#include <vector>

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/GameRecords.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel::Players {

// Keeps books of what the player gets and gives, by the game's own reports, from one start of the program to
// the next. What he has must be the same at any moment, and popups may only show what somebody gave him.
class Ledger {
 public:
  void Listen(AnalyticsEvents& events);  // at each start, before anything is credited
  void See(const PopupBase& popup);      // when it opens
  void Compare();
  // What he has at the next comparison is right: another game may take this one's place.
  void Forget() { isBlank_ = true; }

 private:
  using Amounts = std::map<std::string, int>;  // by their names in reports
  static Amounts Owned();
  void Book(const AnalyticsItemReceivedData& record);

  bool isBlank_ = true;
  Amounts booked_;
  std::map<std::string, std::vector<int>> unseen_;  // credits that no popup has shown
  std::string pass_;
};

}  // namespace Quorvel::Players
