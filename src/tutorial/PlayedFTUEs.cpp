#include "tutorial/PlayedFTUEs.h"

#include "base/Types.h"
#include "player/UserProgress.h"
#include "tutorial/FTUEBehaviour.h"

namespace Quorvel {

bool WasFTUEHad(const UserProgress& player, std::string_view name) {
  return !Types::FindClass(name, typeid(FTUEBehaviour)) || player.PlayedFTUEs().contains(std::string(name));
}

void HaveAllFTUEs(UserProgress& player) {
  std::set<std::string> names = player.PlayedFTUEs();
  for (const ClassInfo* lesson : Types::ClassesBelow(typeid(FTUEBehaviour))) {
    if (lesson->Create) names.emplace(lesson->Name);
  }
  player.SetPlayedFTUEs(names);
}

}  // namespace Quorvel
