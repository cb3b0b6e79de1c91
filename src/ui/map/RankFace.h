#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

// A player's place in a competition and its time, on a button of the map.
class RankFace : public Component {
  COMPONENT_BODY(RankFace)
 public:
  static constexpr const char* EventEndedLocTag = "clubchest_eventEnded";
  // The rank counts from 0. Without an end it is over.
  void Show(std::optional<int> rank, std::optional<DateTime> end);

 private:
  Handle<Label> rankText_;
  Handle<Countdown> durationText_;
  Handle<UiImage> rankedPanelImage_, unrankedPanelImage_;
};

}  // namespace Quorvel
