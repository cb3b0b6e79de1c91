#include "tutorial/PlayedFTUEs.h"

#include "base/Types.h"
#include "player/UserProgress.h"
#include "tutorial/FTUEBehaviour.h"

namespace Quorvel {

bool WasFTUEHad(const UserProgress& player, const ClassInfo& lesson) {
  return player.PlayedFTUEs().contains(std::string(lesson.Name));
}

void HaveFTUE(UserProgress& player, const ClassInfo& lesson) {
  std::set<std::string> names = player.PlayedFTUEs();
  if (names.emplace(lesson.Name).second) player.SetPlayedFTUEs(names);
}

void HaveAllFTUEs(UserProgress& player) {
  std::set<std::string> names = player.PlayedFTUEs();
  for (const ClassInfo* lesson : Types::ClassesBelow(typeid(FTUEBehaviour))) {
    if (lesson->Create) names.emplace(lesson->Name);
  }
  player.SetPlayedFTUEs(names);
}

}  // namespace Quorvel
