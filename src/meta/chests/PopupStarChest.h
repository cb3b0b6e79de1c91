#pragma once

#include "engine/text/Label.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

struct StarChestData : PopupBaseData {
  int missingStars = 0;
};

// How many stars the star chest still wants.
class PopupStarChest : public PopupOf<StarChestData> {
  COMPONENT_BODY(PopupStarChest)
 public:
  static constexpr const char* CollectMoreStarsLocTag = "pu_starchest_collect";
  static constexpr const char* CrownRunLocTag = "pu_starchest_CrownRun";

 private:
  void Fill(const StarChestData& data) override;
  Handle<Label> messageTextField_;
};

}  // namespace Quorvel
