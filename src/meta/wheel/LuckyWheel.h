#pragma once

#include "meta/events/QuorvelEvent.h"
#include "presentation/popups/PageInfoPopupData.h"

namespace Quorvel {

class GameConfigurationWrapper;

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
  std::vector<InfoValues> infoPages;  // its help
  bool jackpotReminder = false;
  std::string locaWinRegular, locaWinJackpot;  // terms

  // Whether each wedge can be paid to this player: one with sticker packs alone needs an album.
  bool HasValidBundles(double goldFactor) const override;
};

// Those that the configuration has. Players don't get events of this kind: whoever wants to turn one starts
// it by hand (EventManager::AddEvent).
std::vector<std::shared_ptr<const LuckyWheel>> ConfiguredWheels(
    const GameConfigurationWrapper& configuration);

}  // namespace Quorvel
