#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/GoodTypes.h"

// Players who invite others, and what both get for it: the rules, and who came.
namespace Quorvel {

// What an invited player has reached, as bits.
enum class ReferralState {
  all = -1,
  none = 0,
  installed = 1,
  completedLevel = 2,
  installedOrCompletedLevel = installed | completedLevel
};
constexpr ReferralState operator|(ReferralState a, ReferralState b) {
  return static_cast<ReferralState>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool Includes(ReferralState state, ReferralState wanted) {
  return (static_cast<int>(state) & static_cast<int>(wanted)) == static_cast<int>(wanted);
}

using ReferralReward = OrderedMap<GoodTypes, int>;
inline int GoldOf(const ReferralReward& reward) {
  const int* gold = reward.Find(GoodTypes::Gold);
  return gold ? *gold : 0;
}

struct ReferralSystem {
  // For the one who was invited.
  struct ReferredState {
    std::optional<int> minLevel;  // the level index that he must have passed; none: at once
    ReferralReward reward;
  };
  // For the one who invited: so many players in that state.
  struct ReferrerReward {
    ReferralState requiredState{};
    int requiredAmount = 0;
    ReferralReward reward;
  };
  int maxLevelToBeReferred = 0;  // the last level index at which somebody can still say who invited him
  OrderedMap<ReferralState, ReferredState> referredStates;
  std::vector<ReferrerReward> referrerRewards;
  OrderedMap<ReferralState, ReferralReward> referrerEndlessRewards;  // for each further player
};

// The player's own record at the servers.
struct ReferralData {
  struct Referrer {
    std::string id, cognitoId;
    std::string userName;  // escaped
  };
  struct Referee {
    std::string id, cognitoId;
    ReferralState state{};
  };
  std::string id;  // his code
  std::optional<Referrer> referrer;
  std::vector<Referee> referees;
};

}  // namespace Quorvel
