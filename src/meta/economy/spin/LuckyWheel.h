#pragma once

#include "base/Json.h"
#include "meta/events/QuorvelEvent.h"

namespace Quorvel {

// A ring of wedges, each a bundle with its chance. The player turns it as often as he has spins.
class LuckyWheel : public QuorvelEvent {
 public:
  enum class WedgeType { Normal, White, Multiplier };  // a white one is the jackpot
  struct Reward {
    std::string bundleId;
    std::string possibility;  // percents: "12.5" or "12.5%"
    WedgeType wedgeType = WedgeType::Normal;
  };

  std::vector<Reward> rewards;  // clockwise
  std::string skin;
  Json infoPages;
  bool jackpotReminder = false;
  std::string locaWinRegular, locaWinJackpot;  // terms
};

}  // namespace Quorvel
