#pragma once

#include "commands/Ref.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// The stars of a world that is completed with stars, between its picture and that of the next one. The stars
// of the last level stand out for a while.
class LevellessMeter : public Component {
  COMPONENT_BODY(LevellessMeter)
 public:
  void UpdateLastStars(int value) { lastAddedStars_ = value; }
  void Draw(bool isInCrownRun);
  void SetLevellessWorlds(bool isInCrownRun);
  void RemoveNewProgressGap();
  // Counts from a full meter of a finished world to that of the next one.
  Routine EmptyForNextWorld(int completedNeed);

 private:
  struct Worlds {
    std::string Current, Next, AfterNext;
  };
  static Worlds FindWorlds(bool isInCrownRun);
  void ShowCount(float stars, int need);
  void LoadPicture(Handle<UiImage> image, std::string_view world);

  Handle<Label> starsCounter_;
  Handle<UiImage> fillMeter_, fillMeterNew_;  // without and with the stars of the last level
  Handle<UiImage> prevWorldSmall_, nextWorldSmall_, crownRunPreview_;
  int lastAddedStars_ = 0;
};

}  // namespace Quorvel
