#pragma once

#include "meta/events/streak/WinStreakPopups.h"

namespace Quorvel {

class WinStreakCloud;
class WinStreakProgressMarker;

// The floating figure on its way up: a column of clouds, one for each win, and a bar with all rungs below.
// After a win it rises before the player's eyes, after a loss it has sunk.
class PopupWinStreakFlyHighStatus : public PopupWinStreakStatusBase {
  COMPONENT_BODY(PopupWinStreakFlyHighStatus)
 public:
  static constexpr float DistanceBetweenClouds = 250;
  static constexpr double CloudsMovementAnimTime = 3, BunnyAnimWaitingTime = 1;
  void SetData(const PopupData& popupData) override;
  void OnCloseButtonClicked() override;

  float ColumnHeight() const;  // below 0 by one distance for each win

 protected:
  void OnWake() override;

 private:
  void UpdatePosition(const WinStreak& event);
  void ShowMarkers(const WinStreak& event, int streak);
  void MoveColumn(float height);
  Routine Climb(std::size_t cloud, float to);

  Handle<Animator> bunnyAnimator_;
  Handle<UiRect> cloudsParent_;
  std::vector<Handle<WinStreakCloud>> clouds_;  // the first win's at the bottom
  std::vector<Handle<UiRect>> parallax_;        // sinks with the column, the nearest one first
  std::vector<glm::vec2> parallaxHeights_;      // of each: at the start and at the end of the way
  Handle<UiImage> progress_;
  TemplateRef progressPoint_, progressRewardPoint_;
  std::vector<Handle<SceneObject>> progressPoints_;
  float restHeight_ = 0;
};

}  // namespace Quorvel
