#pragma once

#include "ui/map/BasePage.h"

namespace Quorvel {

// The menu's pages. The second one slides over the map and back; the map keeps its place and stays awake. It
// is in view again as soon as a lesson begins, or a popup opens that isn't the page's own.
class MenuPages : public Component {
  COMPONENT_BODY(MenuPages)
 public:
  void ShowPage();
  void ShowMap();

 protected:
  void OnWake() override;
  void OnEnabled() override { ShowMapAtOnce(); }  // a level may have begun in the middle of a slide

 private:
  void ShowMapAtOnce();
  bool LeavePage();
  float Width() const;
  void Slide(float to);
  Routine SlideTo(float to);

  Handle<BasePage> map_, page_;
  RoutineHandle slide_;
  Subscription backKey_, popupShown_, lessonStarted_;
};

}  // namespace Quorvel
