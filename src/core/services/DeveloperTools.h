#pragma once

#include "core/services/Service.h"
#include "core/types/AdTypes.h"

namespace Quorvel {

// What the developers' tools tell and do for everybody else. Nobody provides them in the program that players
// get: whoever asks for them there finds none.
class IDeveloperTools {
 public:
  virtual ~IDeveloperTools() = default;
  virtual bool IsConsoleVisible() const = 0;
  virtual void SetConsoleVisible(bool isVisible) = 0;
  virtual bool SkipsAutoSync() const = 0;  // the player's data stay on this device
  virtual bool AreLevelToolsOn() const = 0;
  virtual std::optional<AdNetworkType> ChosenAds()
      const = 0;  // in place of the game's own, from its start on
};

}  // namespace Quorvel
