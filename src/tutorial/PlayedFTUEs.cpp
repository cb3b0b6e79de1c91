#include "tutorial/PlayedFTUEs.h"

#include "base/Types.h"
#include "player/UserProgress.h"
#include "standins/Tutorials.h"

namespace Quorvel {

bool WasFTUEHad(const UserProgress& player, std::string_view name) {
  const std::string_view onlyStandsIn = "FTUE_BoardGame_Step1_2";
  return name == onlyStandsIn || !Types::FindClass(name, typeid(FTUEBehaviour)) ||
         player.PlayedFTUEs().contains(std::string(name));
}

}  // namespace Quorvel
