#pragma once

#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/Tournaments.h"

namespace Quorvel {

// The section "userInterface": what the shop lists, and a few values of clubs and prompts.
struct UserInterface {
  struct Product {
    std::string bundleId;
    int spriteId = 0;
    std::string flag;  // a badge on the item
  };
  struct GemProduct : Product {
    std::string locaTag;
  };
  struct Shop {
    int tier = 0;  // above 0 marks the player as one who pays
    std::vector<Product> products;
  };
  struct GemShop {
    int maxDistanceToEndgame = 0;
    std::vector<GemProduct> products;
  };
  struct Club {
    int createClubCosts = 0, updateClubCosts = 0;
    int requestFreePlaysMaximum = 0;
    int requestFreePlaysHelpGold = 0;
    int contributeToWeeklyStat = 0;
  };
  struct RateMe {
    bool allowed = false, liteAllowed = false;
    int minLevelIndex = 0;
  };
  struct Tournaments {
    OrderedMap<SharedLeagues, int> sharedLeagues;
  };

  Shop shop;
  GemShop gemShop;
  Club club;
  RateMe rateMe;
  Tournaments tournaments;
};

}  // namespace Quorvel
