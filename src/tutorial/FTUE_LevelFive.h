#pragma once

#include "tutorial/GameFTUEBehaviour.h"

namespace Quorvel {

// The first wildcard is free: it comes when no card fits.
class FTUE_LevelFive : public GameFTUEBehaviour {
  COMPONENT_BODY(FTUE_LevelFive)
 public:
  static constexpr int UnlocksAtLevel = 5;  // unless the configuration says otherwise
  std::optional<int> RunOnLevelNumber() const override;
  Routine Run() override;

 private:
  Tutorial::PopupData draw_, match_;
};

}  // namespace Quorvel
