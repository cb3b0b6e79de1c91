#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// How the player stands in the list of worlds.
struct WorldState {
  int Current = 0;  // index of the player's world; one behind the last is the crown run
  bool IsInCrownRun = false;
  int Completed = 0, Total = 0;  // in that world: levels, or the points of the crown run
  bool CountsStars = false;      // or stars
};

// One world in the overview: its picture, and whether it is done, open or still locked.
class WorldThumbnail : public Component {
  COMPONENT_BODY(WorldThumbnail)
 public:
  static constexpr const char* worldCompleteAnimTrigger = "Complete";
  static constexpr const char* worldUnlockAnimTigger = "Unlock";

  static std::string NameOf(int world);  // by its number until its texts have come

  // The place behind the last world has no name of its own to load.
  void UpdateContent(int world, const WorldState& player, bool isLast, const std::string& addressableName,
                     const std::string& title, bool isGolden);
  void LoadAsset();
  void UnloadAsset();
  // As they were before the player went on: the next world and the finished one.
  void ShowLocked();
  void ShowUnfinished() { tick_->SetActive(false); }

  // A copy flies to the middle, plays what happened to the world, and comes back or stays.
  Routine ShowComplete(Handle<SceneObject> center, std::function<void()> onWayBack);
  Routine ShowOpen(Handle<SceneObject> center, std::function<void()> whenOpen);

 protected:
  void OnWake() override;

 private:
  Handle<WorldThumbnail> FlyingCopy(SceneObject& center);
  void Show(bool isLocked);
  void ShowPicture(const std::string& address);  // in place of the other one

  Handle<UiImage> thumbnailImage_, goldenBorder_, fillBar_;
  Handle<SceneObject> content_, lock_, tick_, progress_, crown_, spinner_;
  Handle<Label> headerText_, worldNumberText_, progressText_, crownText_;
  Handle<Animator> transitionsAnimator_;
  std::string lockedArt_, unlockedArt_, currentArt_;
  bool isLast_ = false;
};

}  // namespace Quorvel
